import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { buildDefinitions } from './scripts/build-settings.ts';

const common = {
  setupFiles: ['tests/setup.ts'],
  isolate: false,
  restoreMocks: true,
  testTimeout: 20_000,
};

export default defineConfig({
  plugins: [react()],
  define: buildDefinitions('test'),
  test: {
    reporters: ['default', './tests/reporter.ts'],
    projects: [
      {
        extends: true,
        test: {
          ...common,
          name: 'client',
          environment: 'jsdom',
          include: ['src/**/*.test.{ts,tsx}'],
          environmentOptions: { jsdom: { url: 'https://quillorant.test/' } },
        },
      },
      {
        extends: true,
        test: {
          ...common,
          name: 'backend',
          environment: 'node',
          include: ['local-backend/**/*.test.ts', 'tools/**/*.test.ts', 'scripts/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          environment: 'node',
          include: ['e2e/**/*.test.ts'],
          maxWorkers: 4,
          // Real browsers on a busy machine: one lost second is no fault of the application.
          retry: 1,
          expect: { poll: { timeout: 10_000 } },
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
