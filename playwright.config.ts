import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { browserFlags, findBrowser, lightestFirst } from './e2e/harness/browser.ts';

const filters = process.argv.slice(process.argv.indexOf('test') + 1);
const isWholeSuite = filters.every((word) => word.startsWith('--'));
// Workers read this file again without the command line, but they inherit the environment.
process.env.JOURNEY_FILES ??= filters.some((word) => /\.try\b/.test(word)) ? 'try' : 'test';

export default defineConfig({
  testDir: 'e2e',
  testMatch: `**/*.${process.env.JOURNEY_FILES}.ts`,
  globalSetup: './e2e/harness/prepare.ts',
  // Node loads these itself: the backend finds its files by scanning, which the runner's loader breaks.
  build: { external: ['**/local-backend/**', '**/src/**'] },
  fullyParallel: true,
  // Whoever runs one feature's journeys is likely to share the machine.
  workers: isWholeSuite ? Math.ceil(availableParallelism() * 0.75) : 2,
  // A journey that flickers has found a fault, in the application or in itself.
  retries: 0,
  forbidOnly: isWholeSuite,
  timeout: 120_000,
  expect: { timeout: 15_000 },
  reportSlowTests: null,
  reporter: [['list'], ['./e2e/harness/summary.ts']],
  use: {
    launchOptions: { executablePath: findBrowser(lightestFirst), args: browserFlags },
    actionTimeout: 20_000,
    navigationTimeout: 30_000,
    screenshot: 'only-on-failure',
    // Every journey is recorded in case it fails: a film and DOM snapshots would slow them all.
    trace: { mode: 'retain-on-failure', screenshots: false, snapshots: false, sources: false },
  },
});
