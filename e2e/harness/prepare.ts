import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import * as fs from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { serialize } from 'node:v8';
import { demoWorld } from '#local/seed/demo.ts';

const root = join(import.meta.dirname, '../..');
const cache = join(root, '.cache/journeys');
const sources = ['{src,public}/**/*', 'index.html', 'vite.config.ts', 'scripts/build-*.ts'];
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

/** Each state of the sources has a folder of its own, so no run changes the files under another. */
async function buildClient(scratch: string): Promise<string> {
  const folder = join(cache, digestOfSources());
  if (!fs.existsSync(folder)) {
    const fresh = join(scratch, 'client');
    const vite = join(root, 'node_modules/vite/bin/vite.js');
    // Another run may be building too: it has a folder of its own.
    const quietly = ['--logLevel', 'error', '--bypass-lock'];
    const build = [vite, 'build', '--mode', 'loopback', ...quietly, '--outDir', fresh];
    await promisify(execFile)(process.execPath, build, { cwd: root });
    if (!fs.existsSync(folder)) fs.renameSync(fresh, folder);
  }
  fs.utimesSync(folder, new Date(), new Date());
  return folder;
}

function removeUnusedBuilds(): void {
  for (const name of fs.readdirSync(cache)) {
    const path = join(cache, name);
    const usedAt = fs.statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    if (usedAt < Date.now() - hour) fs.rmSync(path, { recursive: true, force: true });
  }
}

/** Once for a run: builds the client and seeds the demo world, and tells the workers where. */
export default async function prepare(): Promise<() => void> {
  fs.mkdirSync(cache, { recursive: true });
  removeUnusedBuilds();
  const scratch = fs.mkdtempSync(join(cache, 'run-'));
  const [client, demo] = await Promise.all([buildClient(scratch), demoWorld()]);
  process.env.JOURNEY_CLIENT = client;
  process.env.JOURNEY_DEMO = join(scratch, 'demo');
  fs.writeFileSync(process.env.JOURNEY_DEMO, serialize(demo));
  return () => fs.rmSync(scratch, { recursive: true, force: true });
}
