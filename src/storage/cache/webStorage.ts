/*
 * Keeps encrypted records and one key per partition in two IndexedDB stores. A caller obtains the
 * key first, and write stores a record only while the key that sealed it is still the partition's
 * own. Because purge drops key and records in one transaction, a write that comes after it stores
 * nothing. The adapter's methods share one database connection and a map of key lookups under way.
 */
import { createKey, randomId } from '../crypto.ts';
import { deleteWhere, openDatabase, putFirst } from '../webDatabase.ts';
import {
  type PartitionKey,
  presentationDatabase,
  type PresentationIndexEntry,
  type PresentationRecord,
  type PresentationStorageAdapter,
} from './cache.records.ts';

/**
 * The order must match the key path of the 'entries' index, since list takes the members by
 * position.
 */
type EntryKey = [
  partition: string,
  storedAt: number,
  expiresAt: number,
  bytes: number,
  domain: string,
  id: string,
];

/** Records and keys in the browser's own database; a key object never shows its secret. */
export async function createWebPresentationAdapters(): Promise<PresentationStorageAdapter> {
  const database = await openDatabase({
    name: presentationDatabase,
    stores: {
      records: {
        keyPath: 'key',
        indexes: {
          partition: 'partition',
          // All that eviction asks of a record: listing them reads no ciphertext.
          entries: ['partition', 'storedAt', 'expiresAt', 'bytes', 'domain', 'id'],
        },
      },
      keys: { keyPath: 'partition' },
    },
    openWithinMs: 1500,
    unavailable: 'PRESENTATION_STORAGE_UNAVAILABLE',
    failed: 'PRESENTATION_STORAGE_FAILED',
  });
  type KeyRecord = PartitionKey & { partition: string };

  // Holds lookups in progress only. Once one settles it is dropped, so the next call reads afresh
  // and notices a key made or purged meanwhile.
  const finding = new Map<string, Promise<KeyRecord | undefined>>();
  /** A page asks for all its pictures at once, and they have one key. */
  function findKey(partition: string): Promise<KeyRecord | undefined> {
    const found =
      finding.get(partition) ??
      database
        .run('readonly', ['keys'], ({ keys }, ask) =>
          ask<KeyRecord | undefined>(keys.get(partition)),
        )
        .finally(() => finding.delete(partition));
    finding.set(partition, found);
    return found;
  }

  return Object.freeze<PresentationStorageAdapter>({
    async key(partition, create) {
      const known = await findKey(partition);
      if (known || !create) return known ?? null;
      const made = { partition, id: randomId(), key: await createKey() };
      return putFirst<'keys' | 'records', KeyRecord>(database, 'keys', partition, made);
    },
    read: (_partition, key) =>
      database.run('readonly', ['records'], async ({ records }, ask) => {
        const record = await ask<PresentationRecord | undefined>(records.get(key));
        return record ?? null;
      }),
    write: (record) =>
      database.run('readwrite', ['records', 'keys'], async ({ records, keys }, ask) => {
        // Reading the owner and putting the record share one transaction, so no purge can slip
        // between them. After a purge the owner is undefined, or a new key with another id, and
        // the result is false.
        const owner = await ask<KeyRecord | undefined>(keys.get(record.partition));
        if (owner?.id !== record.keyId) return false;
        records.put(record);
        return true;
      }),
    remove: (_partition, key, id) =>
      database.run('readwrite', ['records'], async ({ records }, ask) => {
        const record = await ask<PresentationRecord | undefined>(records.get(key));
        // With an id, a newer record that has since taken the same key stays; without one,
        // whatever lies there goes.
        if (record && (!id || record.id === id)) records.delete(key);
      }),
    list: (partition) =>
      database.run('readonly', ['records'], async ({ records }, ask) => {
        // Browsers in which an earlier client made the database lack this index for good.
        if (!records.indexNames.contains('entries')) {
          // Whole records also serve as entries, at the price of loading their ciphertexts. They
          // come in a different order from the cursor's below.
          return ask<PresentationRecord[]>(records.index('partition').getAll(partition));
        }
        const entries: PresentationIndexEntry[] = [];
        // IndexedDB sorts arrays after numbers, and a shorter array before a longer one that it
        // begins. So these bounds enclose every [partition, storedAt, ...] and no other partition.
        const range = IDBKeyRange.bound([partition], [partition, []]);
        const request = records.index('entries').openKeyCursor(range);
        // The same request yields again after each continue(), and null ends the loop.
        for (let at = await ask(request); at; at = await ask(request)) {
          const [, storedAt, expiresAt, bytes, domain, id] = at.key as EntryKey;
          const key = at.primaryKey as string;
          entries.push({ key, id, partition, domain, storedAt, expiresAt, bytes });
          at.continue();
        }
        return entries;
      }),
    purge: (partition) =>
      database.run('readwrite', ['records', 'keys'], async ({ records, keys }, ask) => {
        keys.delete(partition);
        await deleteWhere(records, 'partition', partition, ask);
      }),
    close: database.close,
  });
}
