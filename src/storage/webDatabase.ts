import { codeError } from '#core/data/errors.ts';

interface DatabaseShape<S extends string> {
  name: string;
  /** Each store's key path, and its indexes with theirs. */
  stores: Record<S, { keyPath: string; indexes?: Record<string, string | string[]> }>;
  /** How long to wait for the browser to open it; for ever when not given. */
  openWithinMs?: number;
  /** Codes of a database that does not open, and of a transaction that failed. */
  unavailable: string;
  failed: string;
}

type Ask = <T>(request: IDBRequest<T>) => Promise<T>;

interface Database<S extends string> {
  /**
   * One transaction: all that the steps write, or nothing. They may wait for its own requests
   * only, asked with `ask`: any other wait lets the browser commit before they are done.
   */
  run<T>(
    mode: IDBTransactionMode,
    names: readonly S[],
    steps: (stores: Record<S, IDBObjectStore>, ask: Ask) => Promise<T>,
  ): Promise<T>;
  close(): void;
}

/** Time during which the page itself was busy does not count: the answer may be there, still unheard. */
function afterIdle(ms: number, task: () => void): void {
  const step = 100;
  setTimeout(() => (ms > step ? afterIdle(ms - step, task) : task()), Math.min(ms, step));
}

function connect<S extends string>(shape: DatabaseShape<S>): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    let isLate = false;
    const fail = () => {
      isLate = true;
      reject(codeError(shape.unavailable));
    };
    const request = indexedDB.open(shape.name, 1);
    if (shape.openWithinMs) afterIdle(shape.openWithinMs, fail);
    request.onerror = fail;
    request.onblocked = fail;
    request.onupgradeneeded = () => {
      for (const name of Object.keys(shape.stores) as S[]) {
        const { keyPath, indexes = {} } = shape.stores[name];
        const store = request.result.createObjectStore(name, { keyPath });
        for (const [index, path] of Object.entries(indexes)) store.createIndex(index, path);
      }
    };
    request.onsuccess = () => {
      if (isLate) request.result.close();
      else resolve(request.result);
    };
  });
}

export async function openDatabase<S extends string>(
  shape: DatabaseShape<S>,
): Promise<Database<S>> {
  if (!globalThis.indexedDB || !globalThis.crypto?.subtle) throw codeError(shape.unavailable);
  let connection: Promise<IDBDatabase> | null = null;

  const open = async () => {
    const database = await connect(shape);
    // A phone's browser drops connections in the background: the next transaction opens a new one.
    database.onclose = forget;
    database.onversionchange = () => {
      forget();
      database.close();
    };
    return database;
  };
  function forget() {
    connection = null;
  }
  const current = () => {
    connection ??= open().catch((error: unknown) => {
      forget();
      throw error;
    });
    return connection;
  };
  const begin = (database: IDBDatabase, names: readonly S[], mode: IDBTransactionMode) => {
    try {
      return database.transaction(names, mode);
    } catch {
      forget();
      throw codeError(shape.failed);
    }
  };

  await current();
  return Object.freeze<Database<S>>({
    async run(mode, names, steps) {
      const transaction = begin(await current(), names, mode);
      const committed = new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(codeError(shape.failed));
      });
      committed.catch(() => {});
      const ask: Ask = (request) =>
        new Promise((resolve, reject) => {
          request.onsuccess = () => resolve(request.result);
          request.onerror = () => reject(codeError(shape.failed));
        });
      const stores = Object.fromEntries(names.map((name) => [name, transaction.objectStore(name)]));
      let answer;
      try {
        answer = await steps(stores as Record<S, IDBObjectStore>, ask);
      } catch (error) {
        abort(transaction);
        throw error;
      }
      await committed;
      return answer;
    },
    close() {
      connection?.then((database) => database.close()).catch(() => {});
    },
  });
}

/** A transaction that a failed request has ended already refuses to be ended again. */
function abort(transaction: IDBTransaction): void {
  try {
    transaction.abort();
  } catch {}
}

/** Deletes what an index finds, without reading it. */
export async function deleteWhere(
  store: IDBObjectStore,
  index: string,
  value: IDBValidKey,
  ask: Ask,
): Promise<void> {
  for (const key of await ask(store.index(index).getAllKeys(value))) store.delete(key);
}

/** Two tabs may both miss a row and make one: the first stays, and both get it. */
export function putFirst<S extends string, R>(
  database: Database<S>,
  name: S,
  key: IDBValidKey,
  made: R,
): Promise<R> {
  return database.run('readwrite', [name], async ({ [name]: store }, ask) => {
    const first = await ask<R | undefined>(store.get(key));
    if (!first) store.put(made);
    return first ?? made;
  });
}
