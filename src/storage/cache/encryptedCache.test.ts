/*
 * Runs the presentation cache from lease to database, with the database set up before each test.
 * openTab loads the modules afresh, so two calls behave like two pages that share stored data but
 * no module state. Tests put their own operations over the adapter's to make a purge, a departure
 * or a failure happen at a chosen moment. Many then read the stored rows directly, because a lease
 * answers null both for a missing copy and for one it may not show.
 */
import { serialize } from 'node:v8';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PresentationEvent } from '#core/identity/screenRuntime.ts';
import { openBrowserDatabase, readStore, writeRow } from '../storage.fixtures.ts';
import type {
  PresentationCacheLimits,
  PresentationRecord,
  PresentationScope,
  PresentationStorageAdapter,
} from './cache.records.ts';

/**
 * Must equal presentationDatabase, or the direct reads below look into another database than the
 * cache writes to.
 */
const name = 'quillorant-presentation-cache';
const account = { provider: 'supabase', projectId: 'ref', accountId: 'giulia' };
const worker: PresentationScope = {
  ...account,
  contextType: 'worker',
  contextId: 'officina',
  formatVersion: 1,
};
const hour = 3_600_000;
const home = { domain: 'home', key: 'all' };
/**
 * Only the eight signature bytes matter to detectImageType, but it needs at least 12 to answer at
 * all.
 */
const png = () => {
  const bytes = new Uint8Array(64);
  bytes.set([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  return bytes;
};

type Change = (adapter: PresentationStorageAdapter) => Partial<PresentationStorageAdapter>;

/** A page of its own over the same database; `change` puts operations in place of the adapter's. */
async function openTab(change: Change = () => ({}), limits?: Partial<PresentationCacheLimits>) {
  // Without this the second tab would share the first one's set of open leases, and a purge across
  // tabs would prove nothing.
  vi.resetModules();
  const { createPresentationCache } = await import('./encryptedCache.ts');
  const { createWebPresentationAdapters } = await import('./webStorage.ts');
  const storage = await createWebPresentationAdapters();
  // The changes are spread last, so they replace the adapter's operations, while change itself
  // receives the real ones to call.
  const store = createPresentationCache({ adapter: { ...storage, ...change(storage) }, limits });
  let isCurrent = true;
  const bind = (scope = worker) => store.bind(scope, { isCurrent: () => isCurrent });
  // The flag is shared by all leases bound in this tab, so leave() makes every one of them stale
  // at once.
  return { store, bind, lease: bind(), leave: () => void (isCurrent = false) };
}

const records = () => readStore<PresentationRecord>(name, 'records');

beforeEach(openBrowserDatabase);

it('gives back what was stored, and leaves nothing readable in the database', async () => {
  const { lease } = await openTab();
  // The undefined member is there to show that such a value does not stop the write.
  const value = { posts: [{ text: 'Cerco un falegname a Bergamo', gone: undefined }] };
  expect(await lease.write({ ...home, value })).toBe(true);
  expect(await lease.putMedia({ key: 'fotografia', bytes: png(), mimeType: 'image/png' })).toBe(
    true,
  );

  // A second tab has nothing in memory from the first, so what it reads must come from the
  // database.
  const { lease: later } = await openTab();
  expect(await later.read(home)).toMatchObject({
    value: { posts: [{ text: 'Cerco un falegname a Bergamo' }] },
    presentationOnly: true,
  });
  expect(await later.getMedia({ key: 'fotografia' })).toMatchObject({
    bytes: png(),
    mimeType: 'image/png',
  });

  const [stored] = await records();
  // Ciphertexts are searched decoded as well, since text that was merely base64-encoded would not
  // show in the serialized rows.
  const onDisk = [
    serialize(await records()),
    ...(await records()).map(({ ciphertext }) => Buffer.from(ciphertext, 'base64')),
  ];
  for (const secret of ['falegname', 'giulia', 'officina', 'fotografia']) {
    // Serialized strings may take one or two bytes per character, so both forms are searched.
    for (const encoding of ['utf8', 'utf16le'] as const) {
      const bytes = Buffer.from(secret, encoding);
      expect(onDisk.some((part) => part.includes(bytes))).toBe(false);
    }
  }
  expect(stored!.ciphertext).not.toContain(btoa('falegname').slice(0, 8));
  // A key that is not extractable can rest in the database and be used there, but script cannot
  // export its raw bytes.
  const [owner] = await readStore<{ key: CryptoKey }>(name, 'keys');
  expect(owner!.key.extractable).toBe(false);
});

it('lets images go before snapshots, the oldest of each first', async () => {
  const { lease } = await openTab(undefined, { maxEntries: 4 });
  // Only Date is faked: the time stamps follow the test, while timers that the database may rely
  // on keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const put = async (key: string) => {
    // Each copy gets a later time than the one before, so which is oldest is never a tie.
    vi.advanceTimersByTime(1000);
    await (key.startsWith('foto')
      ? lease.putMedia({ key, bytes: png(), mimeType: 'image/png' })
      : lease.write({ domain: 'home', key, value: key }));
  };
  const kept = async () => {
    const found = [];
    for (const key of ['a', 'b', 'c', 'd', 'e']) {
      if (await lease.read({ domain: 'home', key })) found.push(key);
    }
    for (const key of ['foto1', 'foto2', 'foto3']) {
      if (await lease.getMedia({ key })) found.push(key);
    }
    return found.join(' ');
  };
  // The second b replaces the first, so four entries stand and nothing has to go.
  for (const key of ['a', 'foto1', 'foto2', 'b', 'b']) await put(key);
  expect(await kept()).toBe('a b foto1 foto2');
  await put('foto3');
  // The fifth entry pushes out foto1, although a is older, because images go first.
  expect(await kept()).toBe('a b foto2 foto3');
  for (const key of ['c', 'd', 'e']) await put(key);
  // Writing c and d removes the last two images; e finds none left and takes a, the oldest
  // snapshot.
  expect(await kept()).toBe('b c d e');
  // After 25 hours all four are past the default day. They are not read again, so it is the write
  // of a that clears them.
  vi.advanceTimersByTime(25 * hour);
  await put('a');
  expect(await records()).toHaveLength(1);
});

it('makes room by size, and refuses what never fits', async () => {
  const { lease } = await openTab(undefined, { maxAccountBytes: 2000 });
  const write = (key: string, length: number) =>
    lease.write({ domain: 'home', key, value: 'x'.repeat(length) });
  expect(await write('a', 300)).toBe(true);
  expect(await write('b', 300)).toBe(true);
  expect(await write('c', 300)).toBe(true);
  // Two records take 1872 of the 2000 bytes; a third would make 2808, so a was removed to let c
  // in.
  expect((await records()).map(({ bytes }) => bytes)).toEqual([936, 936]);
  expect(await write('d', 1200)).toBe(false);
});

// Expiry, size and key id are bound to the ciphertext, so changing one of them in the row spoils
// the record even though the ciphertext is untouched.
it.each<[string, (record: PresentationRecord) => object]>([
  ['a later expiry', (record) => ({ ...record, expiresAt: record.expiresAt + 1 })],
  ['another size', (record) => ({ ...record, bytes: 1 })],
  ['a damaged ciphertext', (record) => ({ ...record, ciphertext: record.iv })],
  ['no text at all', (record) => ({ ...record, ciphertext: null })],
  ['a foreign key', (record) => ({ ...record, keyId: 'x' })],
  ['a time that is still to come', (record) => ({ ...record, storedAt: Date.now() + 2 * hour })],
])('drops a record with %s', async (_what, change) => {
  const { lease } = await openTab();
  await lease.write({ ...home, value: 1 });
  // Written past the cache, straight into the row, as no lease would store such a record.
  await writeRow(name, 'records', change((await records())[0]!));
  expect(await lease.read(home)).toBeNull();
  // The failed read has also deleted the row, which leaves the place free for the next write.
  expect(await records()).toEqual([]);
  expect(await lease.write({ ...home, value: 2 })).toBe(true);
  expect(await lease.read(home)).toMatchObject({ value: 2 });
});

it('keeps each domain as long as it may be kept', async () => {
  const { lease, bind } = await openTab();
  const day = 24 * hour;
  const write = (domain: string, ttlMs: number) =>
    lease.write({ domain, key: 'worker', value: 1, ttlMs });
  // Two days are too long for home, while profile-owner may keep a copy for exactly seven days and
  // not a millisecond more.
  expect(await write('home', 2 * day)).toBe(false);
  expect(await write('profile-owner', 7 * day + 1)).toBe(false);
  expect(await write('profile-owner', 7 * day)).toBe(true);
  expect(await write('elsewhere', 1)).toBe(false);

  const startup = { domain: 'startup', key: 'index' };
  const value = { version: 1, lastContext: { type: 'worker', id: 'w1' }, displayName: '' };
  // An account scope must carry the account id as its context id, here 'giulia'.
  const own = bind({ ...worker, contextType: 'account', contextId: 'giulia' });
  // The start-up index belongs to the account, so a worker lease is refused even with a sound
  // value.
  expect(await lease.write({ ...startup, value })).toBe(false);
  expect(await own.write({ ...startup, value })).toBe(true);
  expect(await own.write({ ...startup, value: { ...value, more: 1 } })).toBe(false);
  expect(await own.read(home)).toBeNull();
  expect(await own.read(startup)).toMatchObject({ value });
});

it('refuses unsafe keys, mislabelled images and a scope that is not sound', async () => {
  const { lease, bind } = await openTab();
  // The address is found in capitals too, and 2049 characters are one over the limit for a key.
  for (const key of ['HTTPS://a.it', 'x'.repeat(2049), '']) {
    expect(await lease.write({ domain: 'home', key, value: 1 })).toBe(false);
  }
  expect(await lease.putMedia({ key: 'a', bytes: png(), mimeType: 'image/jpeg' })).toBe(false);
  // The context id is still 'officina', which differs from the account id, so bind throws.
  expect(() => bind({ ...worker, contextType: 'account' })).toThrow('INVALID_PRESENTATION');
  // 300 is above the built-in 256 entries, and the store cannot be created with it.
  await expect(openTab(undefined, { maxEntries: 300 })).rejects.toThrow('INVALID_PRESENTATION');
});

it('a purge in one tab ends the leases of another, and undoes what it is writing', async () => {
  // Does nothing for the first write; it is replaced later, so that the purge falls just before
  // the second record is stored.
  const meanwhile = { purge: async () => {} };
  const writing = await openTab(({ write }) => ({
    async write(record) {
      await meanwhile.purge();
      return write(record);
    },
  }));
  await writing.lease.write({ ...home, value: 'before' });
  const events: PresentationEvent[] = [];
  writing.lease.subscribe((event) => events.push(event));

  const signingOut = await openTab();
  meanwhile.purge = () => signingOut.store.purgeAccount(account);
  // The purge deleted the key under which the record was sealed, so storing it now would leave a
  // copy nobody can open.
  expect(await writing.lease.write({ ...home, value: 'too late' })).toBe(false);
  expect(await records()).toEqual([]);
  expect(await readStore(name, 'keys')).toEqual([]);
  // The news from the other tab arrives on its own time, so the test waits for it.
  await vi.waitFor(() => expect(events).toEqual([{ type: 'purged', domain: null, key: null }]));
  expect(await writing.lease.write({ ...home, value: 'never' })).toBe(false);

  // The purge also ended the lease of the tab that asked for it. Only a newly bound one can store
  // again.
  expect(await signingOut.lease.read(home)).toBeNull();
  expect(await signingOut.bind().write({ ...home, value: 'signed in again' })).toBe(true);
});

it('a write whose owner left meanwhile takes its record back', async () => {
  const tab = await openTab(({ write }) => ({
    async write(record) {
      const isWritten = await write(record);
      // The owner leaves after the record is stored but before the lease looks again, which is the
      // moment the last isLive check in write covers.
      tab.leave();
      return isWritten;
    },
  }));
  expect(await tab.lease.write({ ...home, value: 1 })).toBe(false);
  expect(await records()).toEqual([]);
});

it('a full disk loses the new copy only', async () => {
  let isFull = false;
  const { lease } = await openTab(({ write }) => ({
    async write(record) {
      // The failure comes at the last step, and the old record has not been touched by then.
      if (isFull) throw new DOMException('full', 'QuotaExceededError');
      return write(record);
    },
  }));
  await lease.write({ ...home, value: 'old' });
  isFull = true;
  expect(await lease.write({ ...home, value: 'new' })).toBe(false);
  expect(await lease.read(home)).toMatchObject({ value: 'old' });
});

it('answers in the order of asking, though reads run side by side', async () => {
  const { lease } = await openTab();
  const value = async () => ((await lease.read(home)) as { value?: unknown } | null)?.value;
  // All eight are asked for at once. The first read finds nothing, the two between the writes both
  // see 1, and the last comes after the removal.
  const answers = await Promise.all([
    value(),
    lease.write({ ...home, value: 1 }),
    value(),
    value(),
    lease.write({ ...home, value: 2 }),
    value(),
    lease.remove(home),
    value(),
  ]);
  expect(answers).toEqual([undefined, true, 1, 1, true, 2, true, undefined]);
});

it('tells the leases that know a copy of its change', async () => {
  const { lease, bind } = await openTab();
  // Both have the same scope as lease; they differ only in whether they have read the copy.
  const [reader, stranger] = [bind(), bind()];
  const heard: string[] = [];
  // Registered first, so the test also shows that a listener that throws does not keep the next
  // from being called.
  reader.subscribe(() => {
    throw new Error('a listener of its own');
  });
  reader.subscribe(({ type, key }) => {
    heard.push(`reader ${type} ${key}`);
    // Closing again from within the closing event must not bring a second event.
    if (type === 'retired') reader.close();
  });
  stranger.subscribe(({ type, key }) => heard.push(`stranger ${type} ${key}`));
  // Finds nothing, yet marks the place as used, so the reader hears of the write and the stranger
  // does not. A removal is told to both.
  await reader.read(home);
  await lease.write({ ...home, value: 1 });
  expect(await lease.remove(home)).toBe(true);
  reader.close();
  expect(heard).toEqual([
    'reader written all',
    'reader removed all',
    'stranger removed all',
    'reader retired null',
  ]);
  expect(await reader.read(home)).toBeNull();
});

it('a copy that cannot be removed goes with all others; a failed purge locks the account', async () => {
  let isStuck = true;
  const fail = async () => {
    throw new Error('PRESENTATION_STORAGE_FAILED');
  };
  const { lease, bind, store } = await openTab(({ purge }) => ({
    remove: fail,
    // While stuck, the purge that follows the failed removal fails as well, and the account is
    // locked.
    purge: (partition) => (isStuck ? fail() : purge(partition)),
  }));
  await lease.write({ ...home, value: 1 });
  expect(await lease.remove(home)).toBe(false);
  // A new lease does not get round the lock: the copy is still stored, but it is not shown.
  expect(await bind().read(home)).toBeNull();
  await expect(store.purgeAccount(account)).rejects.toThrow('PRESENTATION_STORAGE_FAILED');
  expect(await bind().write({ ...home, value: 2 })).toBe(false);
  isStuck = false;
  // A purge that succeeds lifts the lock, and the account can store again.
  await store.purgeAccount(account);
  expect(await records()).toEqual([]);
  expect(await bind().write({ ...home, value: 2 })).toBe(true);
});

it('keeps copies in a database that an earlier client made', async () => {
  const opening = indexedDB.open(name, 1);
  await new Promise((resolve) => {
    opening.onsuccess = resolve;
    opening.onupgradeneeded = () => {
      // Stores, key paths and index are laid out by hand as they would already stand on a device.
      const records = opening.result.createObjectStore('records', { keyPath: 'key' });
      records.createIndex('partition', 'partition');
      opening.result.createObjectStore('keys', { keyPath: 'partition' });
    };
  });
  // An open connection would hold up a version upgrade of the same database.
  opening.result.close();
  const { lease } = await openTab(undefined, { maxEntries: 2 });
  for (const key of ['a', 'b', 'c']) {
    expect(await lease.write({ domain: 'home', key, value: { key } })).toBe(true);
  }
  // With room for two, c pushes out the oldest, so listing and removing work on the earlier layout
  // too.
  expect(await records()).toHaveLength(2);
});

it('works without a database: nothing is kept, nothing fails', async () => {
  // Stands for a browser without IndexedDB. The store is still handed out, so callers need no case
  // of their own.
  vi.stubGlobal('indexedDB', undefined);
  const { loadPresentationCache } = await import('./presentationCache.ts');
  const store = await loadPresentationCache({ projectId: 'ref' });
  expect(store.supported).toBe(false);
  const lease = store.bind(worker, { isCurrent: () => true });
  expect(await lease.write({ ...home, value: 1 })).toBe(false);
  expect(await lease.read(home)).toBeNull();
  await store.purgeAccount(account);

  // With a database back in place the same loader gives a supported store, so the earlier answer
  // was not kept.
  openBrowserDatabase();
  expect(await loadPresentationCache({ projectId: 'ref' })).toMatchObject({ supported: true });
  expect(await loadPresentationCache({ projectId: '' })).toMatchObject({ supported: false });
});
