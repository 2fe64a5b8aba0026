import { globSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Channel } from './channel.ts';
import type { Procedure } from './procedure.ts';
import type { Task } from './tools.ts';

const root = fileURLToPath(new URL('..', import.meta.url));
const load = createRequire(import.meta.url);

/** What each file that fits the pattern exports by default, in the order of the names. */
export function scan<T>(pattern: string): T[] {
  const files = globSync(pattern, { cwd: root }).filter((name) => !name.includes('.test.'));
  return files.sort().map((name) => {
    const { default: part } = load(join(root, name)) as { default?: T };
    if (!part) throw new Error(`local-backend/${name} has no default export`);
    return part;
  });
}

function byName<T extends { name: string }>(parts: T[]): ReadonlyMap<string, T> {
  const map = new Map(parts.map((part) => [part.name, part]));
  const twice = parts.find((part) => map.get(part.name) !== part);
  if (twice) throw new Error(`two files of the local backend define ${twice.name}`);
  return map;
}

/** Everything that features put into their folders. */
export const findParts = () => ({
  procedures: byName(scan<Procedure>('procedures/*/*.ts')),
  functions: byName(scan<Procedure>('functions/*.ts')),
  channels: scan<Channel>('channels/*.ts'),
  tasks: scan<Task>('tasks/*.ts'),
});
