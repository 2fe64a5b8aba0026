import { mkdirSync, openAsBlob, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Files by the digest of their bytes: the same picture twice takes its place once. */
export interface Files {
  write(digest: string, bytes: Uint8Array): void;
  read(digest: string): Promise<Blob | null>;
  remove(digest: string): void;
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
    read: (digest) => openAsBlob(pathOf(digest)).catch(() => null),
    remove: (digest) => rmSync(pathOf(digest), { force: true }),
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
  };
}
