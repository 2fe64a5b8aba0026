import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import * as fs from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { serialize } from 'node:v8';
import type { FullConfig } from '@playwright/test';
import { demoWorld } from '#local/seed/demo.ts';
import { hostedEnvironment } from './hosted.ts';
import type { Weather } from './world.ts';

const root = join(import.meta.dirname, '../..');
const cache = join(root, '.cache/journeys');
const sources = [
  '{src,public}/**/*',
  'index.html',
  'vite.config.ts',
  'scripts/build-*.ts',
  'local-backend/core/{contentPolicy,project}.ts',
  'e2e/harness/hosted.ts',
];
const hour = 3_600_000;

function digestOfSources(): string {
  const digest = createHash('sha256');
  for (const name of fs.globSync(['package-lock.json', ...sources], { cwd: root }).sort()) {
    const path = join(root, name);
    if (/\.(?:test|fixtures)\./.test(name) || !fs.statSync(path).isFile()) continue;
    digest.update(name).update(fs.readFileSync(path));
  }
  return digest.digest('hex').slice(0, 16);
}

const builds = {
  local: { mode: 'loopback', env: process.env },
  // Whatever else is set on this machine stays out of it.
  hosted: { mode: 'production', env: { PATH: process.env.PATH, ...hostedEnvironment } },
};
type Build = keyof typeof builds;

async function buildClient(name: Build, folder: string, scratch: string): Promise<void> {
  const built = join(folder, name);
  if (fs.existsSync(built)) return;
  const fresh = join(scratch, name);
  const { mode, env } = builds[name];
  const vite = join(root, 'node_modules/vite/bin/vite.js');
  // Another run may be building too: it has a folder of its own.
  const quietly = ['--logLevel', 'error', '--bypass-lock'];
  const build = [vite, 'build', '--mode', mode, ...quietly, '--outDir', fresh];
  await promisify(execFile)(process.execPath, build, { cwd: root, env });
  if (!fs.existsSync(built)) fs.renameSync(fresh, built);
}

function removeUnusedBuilds(): void {
  for (const name of fs.readdirSync(cache)) {
    const path = join(cache, name);
    const usedAt = fs.statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    if (usedAt < Date.now() - hour) fs.rmSync(path, { recursive: true, force: true });
  }
}

/** Once for a run: builds the clients and seeds the demo world, and tells the workers where. */
export default async function prepare(config?: FullConfig<Weather>): Promise<() => void> {
  fs.mkdirSync(cache, { recursive: true });
  removeUnusedBuilds();
  const scratch = fs.mkdtempSync(join(cache, 'run-'));
  // Each state of the sources has a folder of its own, so no run changes the files under another.
  const clients = join(cache, digestOfSources());
  fs.mkdirSync(clients, { recursive: true });
  fs.utimesSync(clients, new Date(), new Date());
  const needed = config?.projects.map(({ use }): Build => (use.sparing ? 'hosted' : 'local'));
  const [demo] = await Promise.all([
    demoWorld(),
    ...(needed ?? ['local']).map((name) => buildClient(name, clients, scratch)),
  ]);
  process.env.JOURNEY_CLIENTS = clients;
  process.env.JOURNEY_DEMO = join(scratch, 'demo');
  fs.writeFileSync(process.env.JOURNEY_DEMO, serialize(demo));
  return () => fs.rmSync(scratch, { recursive: true, force: true });
}
