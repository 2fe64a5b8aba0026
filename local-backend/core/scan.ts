/*
 * Finds the parts of the backend by their place in the folders and loads the default export of
 * each. `findParts` gathers them by kind; procedures and functions become maps by name, the rest
 * stay lists in file order. Listing and loading are separate steps, so that `scanFiles` can name
 * files without running them.
 */
import { globSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Channel } from './channel.ts';
import type { PlainPage } from './plainPage.ts';
import type { Procedure } from './procedure.ts';
import type { Task } from './tools.ts';

const root = fileURLToPath(new URL('..', import.meta.url));
/**
 * Loads synchronously, so a scan gives its parts without a promise.
 */
const load = createRequire(import.meta.url);
const isForTests = /\.(?:test|fixtures)\./;

/** The files that fit the pattern, in the order of the names, and how to load their default export. */
export function scanFiles<T>(pattern: string): [file: string, load: () => T][] {
  const files = globSync(pattern, { cwd: root }).filter((name) => !isForTests.test(name));
  return files.sort().map((name) => [name, () => defaultOf<T>(name)]);
}

function defaultOf<T>(name: string): T {
  const { default: part } = load(join(root, name)) as { default?: T };
  if (!part) throw new Error(`local-backend/${name} has no default export`);
  return part;
}

const scan = <T>(pattern: string): T[] => scanFiles<T>(pattern).map(([, part]) => part());

function byName<T extends { name: string }>(parts: T[]): ReadonlyMap<string, T> {
  const map = new Map(parts.map((part) => [part.name, part]));
  // The map keeps the last part of a name, so an earlier one with the same name is not the one
  // found there.
  const twice = parts.find((part) => map.get(part.name) !== part);
  if (twice) throw new Error(`two files of the local backend define ${twice.name}`);
  return map;
}

/** Everything that features put into their folders. */
export const findParts = () => ({
  procedures: byName(scan<Procedure>('procedures/*/*.ts')),
  functions: byName(scan<Procedure>('functions/*.ts')),
  pages: scan<PlainPage>('pages/*.ts'),
  channels: scan<Channel>('channels/*.ts'),
  tasks: scan<Task>('tasks/*.ts'),
});
