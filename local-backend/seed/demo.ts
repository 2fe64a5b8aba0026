import { writeFileSync } from 'node:fs';
import { openBackend } from '../backend.ts';
import { holdFiles } from '../core/files.ts';
import { sowMissing } from './sow.ts';
import { madeOnce } from './worldCache.ts';

interface Demo {
  database: Uint8Array;
  files: ReadonlyMap<string, Uint8Array>;
}

/** Kept beside the modules, which tests reset: one process reads the demo world once. */
const held = globalThis as { quillorantDemo?: Promise<Demo> };

async function fillDemo(): Promise<Demo> {
  const files = new Map<string, Uint8Array>();
  const backend = openBackend({ database: new Uint8Array(), files: holdFiles(files) });
  await sowMissing(backend, (name, cause) => {
    throw new Error(`The seed ${name} failed: ${String(cause)}`, { cause });
  });
  backend.db.run('DELETE FROM core_reply');
  // Every test copies these bytes.
  backend.db.run('VACUUM');
  const database = backend.db.copy();
  backend.close();
  return { database, files };
}

/** The demo world, dated back from today. Give its bytes to as many backends as you like. */
export function demoWorld(): Promise<Demo> {
  held.quillorantDemo ??= madeOnce(fillDemo);
  return held.quillorantDemo;
}

/** A backend of its own over a fresh copy of the demo world, in memory or in a file at `path`. */
export async function openDemoCopy(path?: string) {
  const { database, files } = await demoWorld();
  if (path) writeFileSync(path, database);
  const stored = new Map(files);
  return { ...openBackend({ database: path ?? database, files: holdFiles(stored) }), stored };
}
