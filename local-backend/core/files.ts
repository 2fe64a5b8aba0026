import {
  existsSync,
  mkdirSync,
  openAsBlob,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

/** Where a file stands: the beginning of its digest. */
export const shelves = Array.from({ length: 256 }, (_, index) =>
  index.toString(16).padStart(2, '0'),
);

/** Files by the digest of their bytes: the same picture twice takes its place once. */
export interface Files {
  write(digest: string, bytes: Uint8Array): void;
  /** The same without holding anybody up, for a command that is still to come. */
  writeAhead(digest: string, bytes: Uint8Array): Promise<void>;
  has(digest: string): boolean;
  /** A folder for what is still coming in. */
  incoming(): string;
  read(digest: string): Promise<Blob | null>;
  remove(digest: string): void;
  /** The digests of a shelf's files. What was only half written is removed. */
  list(shelf: string): string[];
}

export function openFolder(folder: string): Files {
  const pathOf = (digest: string) => join(folder, digest.slice(0, 2), digest);
  const incoming = join(folder, 'incoming');
  // A kill leaves what was only half there.
  rmSync(incoming, { recursive: true, force: true });
  mkdirSync(incoming, { recursive: true, mode: 0o700 });
  return {
    write(digest, bytes) {
      const path = pathOf(digest);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(`${path}.part`, bytes);
      renameSync(`${path}.part`, path);
    },
    async writeAhead(digest, bytes) {
      const path = pathOf(digest);
      const half = join(incoming, crypto.randomUUID());
      await mkdir(dirname(path), { recursive: true });
      await writeFile(half, bytes);
      await rename(half, path);
    },
    has: (digest) => existsSync(pathOf(digest)),
    incoming: () => incoming,
    async read(digest) {
      try {
        return await openAsBlob(pathOf(digest));
      } catch {
        return null;
      }
    },
    remove: (digest) => rmSync(pathOf(digest), { force: true }),
    list(shelf) {
      const place = join(folder, shelf);
      if (!existsSync(place)) return [];
      const names = readdirSync(place);
      const halves = names.filter((name) => name.endsWith('.part'));
      for (const half of halves) rmSync(join(place, half), { force: true });
      return names.filter((name) => !halves.includes(name));
    },
  };
}

/** In memory, for tests; copies share the bytes. */
export function holdFiles(held: Map<string, Uint8Array>): Files {
  return {
    write: (digest, bytes) => void held.set(digest, bytes),
    writeAhead: async (digest, bytes) => void held.set(digest, bytes),
    has: (digest) => held.has(digest),
    incoming: tmpdir,
    async read(digest) {
      const bytes = held.get(digest);
      return bytes ? new Blob([new Uint8Array(bytes)]) : null;
    },
    remove: (digest) => void held.delete(digest),
    list: (shelf) => [...held.keys()].filter((digest) => digest.startsWith(shelf)),
  };
}
