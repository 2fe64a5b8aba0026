import { createHash } from 'node:crypto';
import {
  globSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { deserialize, serialize } from 'node:v8';
import { minute } from '../core/clock.ts';

const root = fileURLToPath(new URL('../..', import.meta.url));
const folder = join(root, '.cache', 'demo-world');
const sources = ['local-backend/**/*.*', 'src/core/**/*.ts', 'src/**/*.records.ts'];
/** The world is dated back from the moment it was made: an old one has no story of this morning. */
const maxAge = 10 * minute;
const patience = 2 * minute;

/** Changes with everything that goes into the world. */
function fingerprint(): string {
  const hash = createHash('sha256');
  hash.update(`${new Date().toDateString()} ${process.env.TZ} ${process.env.DEMO_PASSWORD}`);
  for (const name of globSync(sources, { cwd: root }).sort()) {
    if (!/\.(?:test|md)\b/.test(name)) hash.update(name).update(readFileSync(join(root, name)));
  }
  return hash.digest('hex').slice(0, 24);
}

const ageOf = (path: string) =>
  Date.now() - (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0);

/** The lock holds its owner's process id, so that a run that was interrupted keeps nobody waiting. */
function takeLock(lock: string): boolean {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    if (isAbandoned(lock)) rmSync(lock, { force: true });
    return false;
  }
}

function isAbandoned(lock: string): boolean {
  try {
    // Signal 0 only asks whether the process is there.
    process.kill(Number(readFileSync(lock, 'utf8')), 0);
    return ageOf(lock) > patience;
  } catch {
    return true;
  }
}

/** Tests and journeys run in many processes: the first makes the world, and the others read it. */
export async function madeOnce<T>(make: () => Promise<T>): Promise<T> {
  mkdirSync(folder, { recursive: true });
  const file = join(folder, fingerprint());
  const lock = `${file}.lock`;
  while (ageOf(file) > maxAge) {
    if (takeLock(lock)) {
      try {
        if (ageOf(file) > maxAge) store(file, await make());
      } finally {
        rmSync(lock, { force: true });
      }
    } else await pause(50);
  }
  return deserialize(readFileSync(file));
}

function store(file: string, world: unknown): void {
  // Renamed when complete: others read it without the lock.
  writeFileSync(`${file}.${process.pid}`, serialize(world));
  renameSync(`${file}.${process.pid}`, file);
  for (const name of globSync('*', { cwd: folder })) {
    if (ageOf(join(folder, name)) > 2 * maxAge) rmSync(join(folder, name), { force: true });
  }
}
