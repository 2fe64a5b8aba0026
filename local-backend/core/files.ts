import {
  existsSync,
  mkdirSync,
  openAsBlob,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';

/** Where a file stands: the beginning of its digest. */
export const shelves = Array.from({ length: 256 }, (_, index) =>
  index.toString(16).padStart(2, '0'),
);

/** Files by the digest of their bytes: the same picture twice takes its place once. */
export interface Files {
  write(digest: string, bytes: Uint8Array): void;
  read(digest: string): Promise<Blob | null>;
  remove(digest: string): void;
  /** The digests of a shelf's files. What was only half written is removed. */
  list(shelf: string): string[];
}

export function openFolder(folder: string): Files {
  const pathOf = (digest: string) => join(folder, digest.slice(0, 2), digest);
  return {
    write(digest, bytes) {
      const path = pathOf(digest);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(`${path}.part`, bytes);
      renameSync(`${path}.part`, path);
    },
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
    async read(digest) {
      const bytes = held.get(digest);
      return bytes ? new Blob([new Uint8Array(bytes)]) : null;
    },
    remove: (digest) => void held.delete(digest),
    list: (shelf) => [...held.keys()].filter((digest) => digest.startsWith(shelf)),
  };
}
