import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import type { Weather } from './e2e/harness/index.ts';
import { browserFlags, findBrowser, lightestFirst } from './e2e/harness/browser.ts';

const filters = process.argv.slice(process.argv.indexOf('test') + 1);
const named = ['usual', 'sparing'].filter((project) =>
  filters.some((word) => word === project || word === `--project=${project}`),
);
const isWholeSuite = filters.every((word) => word.startsWith('--') || named.includes(word));
// Workers read this file again without the command line, but they inherit the environment.
process.env.JOURNEY_FILES ??= filters.some((word) => /\.try\b/.test(word)) ? 'try' : 'test';
// Of the whole suite only some run against the sparing backend too; of a file, all when it is asked for.
process.env.SPARING_JOURNEYS ??= isWholeSuite ? 'chosen' : 'all';
const chosen = process.env.SPARING_JOURNEYS === 'chosen' && { grep: /@sparing/ };
// Each project needs a client of its own, which takes a while to build: only those that run are there.
process.env.JOURNEY_PROJECTS ??= String(
  named.length > 0 ? named : isWholeSuite ? ['usual', 'sparing'] : ['usual'],
);
const projects = [{ name: 'usual' }, { name: 'sparing', use: { sparing: true }, ...chosen }];

export default defineConfig<Weather>({
  testDir: 'e2e',
  testMatch: `**/*.${process.env.JOURNEY_FILES}.ts`,
  globalSetup: './e2e/harness/prepare.ts',
  // Node loads these itself: the backend finds its files by scanning, which the runner's loader breaks.
  build: { external: ['**/local-backend/**', '**/src/**'] },
  fullyParallel: true,
  // Whoever runs one feature's journeys is likely to share the machine.
  workers: isWholeSuite ? Math.ceil(availableParallelism() / 2) : 2,
  // A journey that flickers has found a fault, in the application or in itself.
  retries: 0,
  forbidOnly: isWholeSuite,
  // These end what hangs. On a busy machine everything takes several times as long.
  timeout: 240_000,
  expect: { timeout: 30_000 },
  reportSlowTests: null,
  reporter: 'list',
  projects: projects.filter(({ name }) => process.env.JOURNEY_PROJECTS!.includes(name)),
  use: {
    launchOptions: { executablePath: findBrowser(lightestFirst), args: browserFlags },
    actionTimeout: 40_000,
    navigationTimeout: 60_000,
    screenshot: 'only-on-failure',
    // Every journey is recorded in case it fails: a film and DOM snapshots would slow them all.
    trace: { mode: 'retain-on-failure', screenshots: false, snapshots: false, sources: false },
  },
});
