/*
 * Gives storage tests a browser database and a phone that live in memory. The database helpers
 * open their own connection by name, past the code under test, and need `openBrowserDatabase`
 * first. `openDevice` keeps files and secrets in two Maps that its plugins, the iOS `fetch` and
 * the returned object share, so a test can look at or alter what the plugins see.
 */
import { IDBFactory, IDBKeyRange } from 'fake-indexeddb';
import { vi } from 'vitest';
import { openShell } from '#core/native/shell.fixtures.ts';

/** An empty browser database, shared by all "tabs" of a test. */
export function openBrowserDatabase(): void {
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.stubGlobal('IDBKeyRange', IDBKeyRange);
}

const settled = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error!);
  });

/** Reads a store as somebody would who has the device in their hands. */
export async function readStore<T>(database: string, store: string): Promise<T[]> {
  // Without a version this opens the database as it stands, so no upgrade is forced on it.
  const connection = await settled(indexedDB.open(database));
  const rows = await settled(connection.transaction(store).objectStore(store).getAll());
  // A connection left open could block a later upgrade or deletion.
  connection.close();
  return rows as T[];
}

export async function writeRow(database: string, store: string, row: object): Promise<void> {
  const connection = await settled(indexedDB.open(database));
  await settled(connection.transaction(store, 'readwrite').objectStore(store).put(row));
  connection.close();
}

type Place = { path: string };

/** A phone with its files and its protected storage; on iOS the web view serves the files too. */
export function openDevice(platform: 'ios' | 'android') {
  const stored = new Map<string, string>();
  const secrets = new Map<string, string>();
  const folder = '/var/mobile/Documents';
  const missing = () => Object.assign(new Error('missing'), { code: 'OS-PLUG-FILE-0008' });
  const find = (path: string) => {
    const text = stored.get(path);
    if (text === undefined) throw missing();
    return text;
  };
  // Bytes, not characters: "è" has length 1 but counts 2.
  const sizeOf = (text: string) => Buffer.byteLength(text);
  const plugins = {
    readdir({ path }: Place) {
      // The slash keeps `ab/x` out of a listing of `a`. Folders exist only through their files, so
      // an empty one is reported as missing.
      const names = [...stored.keys()].filter((name) => name.startsWith(`${path}/`));
      if (names.length === 0) throw missing();
      const toFile = (name: string) => ({
        name: name.slice(path.length + 1),
        type: 'file',
        size: sizeOf(find(name)),
      });
      return { files: names.map(toFile) };
    },
    readFile: ({ path }: Place) => ({ data: find(path) }),
    writeFile: ({ path, data }: Place & { data: string }) => void stored.set(path, data),
    deleteFile({ path }: Place) {
      // Throws for an unknown path, which `Map.delete` alone would pass over.
      find(path);
      stored.delete(path);
    },
    stat: ({ path }: Place) => ({ type: 'file', size: sizeOf(find(path)) }),
    getUri: ({ path }: Place) => ({ uri: `file://${folder}/${path}` }),
  };
  const secureStore = {
    get: ({ key }: { key: string }) => ({ value: secrets.get(key) ?? null }),
    set: ({ key, value }: { key: string; value: string }) => void secrets.set(key, value),
    remove: ({ key }: { key: string }) => void secrets.delete(key),
  };
  const shell = openShell(platform, { Filesystem: plugins, VeskSecureSessionStore: secureStore });
  if (platform === 'ios') {
    vi.stubGlobal('location', new URL('capacitor://localhost/Home'));
    vi.stubGlobal('fetch', async (address: string, { headers }: { headers: { Range: string } }) => {
      const text = find(address.slice(`capacitor://localhost/_capacitor_file_${folder}/`.length));
      const size = sizeOf(text);
      // Answers 206 only to a range that spans the whole file: five bytes need exactly
      // `bytes=0-4`, and another range gets 416. The caller must therefore know the size
      // beforehand.
      const isWhole = headers.Range === `bytes=0-${size - 1}`;
      return new Response(text, {
        status: isWhole ? 206 : 416,
        headers: {
          'Content-Range': `bytes 0-${size - 1}/${size}`,
          'Content-Length': String(size),
        },
      });
    });
  }
  return { files: stored, secrets, plugins, secureStore, calls: shell.calls };
}
