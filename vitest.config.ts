import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { buildDefinitions } from './scripts/build-settings.ts';

const common = {
  setupFiles: ['tests/setup.ts'],
  isolate: false,
  restoreMocks: true,
  testTimeout: 20_000,
  // The first hook of a run may have to seed the demo world.
  hookTimeout: 60_000,
  expect: { poll: { timeout: 8000 } },
};

export default defineConfig({
  plugins: [react()],
  define: buildDefinitions('test'),
  test: {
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
    ],
  },
});
