/*
 * Keeps sealed post drafts in IndexedDB, split over three stores. `keys` has one row per partition
 * with its key, id and heads, `records` holds the envelopes, and `sizes` the byte count of each
 * draft part. Every change runs in one readwrite transaction, so heads, parts and sizes move
 * together or not at all. Typed texts lie in `records` as well but get no row in `sizes`, so the
 * quota check in `commitDraft` does not count them.
 */
import type { PartitionKey } from '#storage/cache/cache.records.ts';
import { createKey, type Sealed } from '../crypto.ts';
import { deleteWhere, openDatabase, putFirst } from '../webDatabase.ts';
import {
  assertPostDraftQuota,
  draftsUnavailable,
  type PostDraftHeads,
  type PostDraftStorageAdapter,
  partName,
  typedName,
  typedPartsOf,
  withHead,
} from './draft.records.ts';

type KeyRecord = PartitionKey & PostDraftHeads & { partition: string };
interface SizeRow {
  name: string;
  partition: string;
  bytes: number;
}

/** Keys with the heads, the parts, and the parts' sizes apart: counting them reads no image. */
export async function createWebPostDraftAdapter(
  createRequestId: () => string,
): Promise<PostDraftStorageAdapter> {
  // `records` and `sizes` share names and the partition index, so one name finds a part in both,
  // and a whole partition can be listed or deleted without its key row.
  const ofPartition = { keyPath: 'name', indexes: { partition: 'partition' } };
  const code = draftsUnavailable().code;
  const database = await openDatabase({
    name: 'quillorant-private-post-drafts',
    stores: { keys: { keyPath: 'partition' }, records: ofPartition, sizes: ofPartition },
    unavailable: code,
    failed: code,
  });

  return Object.freeze<PostDraftStorageAdapter>({
    async key(partition, create) {
      const known = await database.run(
        'readonly',
        ['keys', 'records'],
        async ({ keys, records }, ask) => {
          const found = await ask<KeyRecord | undefined>(keys.get(partition));
          if (found) return found;
          // With three names of which two are typed texts, 3 > 2 throws; with two names that are
          // both typed texts, a new key may be made.
          const names = (await ask(records.index('partition').getAllKeys(partition))) as string[];
          // Key and drafts go together: parts alone mean that something else went wrong. Typed texts that an
          // interrupted sign-out left behind are no drafts: whoever takes up old texts clears them.
          if (names.length > typedPartsOf(partition, names).length) throw draftsUnavailable();
          return undefined;
        },
      );
      if (known || !create) return known ?? null;
      // The key is made between two transactions, because an IndexedDB transaction ends by itself
      // while anything but its own requests is awaited. Another tab can therefore store a row
      // between the lookup and this write.
      const made = { partition, id: createRequestId(), key: await createKey(), heads: {} };
      return putFirst<'keys' | 'records' | 'sizes', KeyRecord>(database, 'keys', partition, made);
    },
    readRecord: (at, revision, part) =>
      database.run('readonly', ['records'], async ({ records }, ask) => {
        const name = partName(at, revision, part);
        const record = await ask<{ envelope: Sealed } | undefined>(records.get(name));
        return record?.envelope ?? null;
      }),
    commitHead: (at, change) =>
      database.run('readwrite', ['keys'], async ({ keys }, ask) => {
        // The heads are read and put back within the same transaction, so no other commit can slip
        // in between. Without a next row nothing is written and the caller gets false.
        const next = withHead(await ask<KeyRecord | undefined>(keys.get(at.partition)), at, change);
        if (next) keys.put(next);
        return next !== null;
      }),
    commitDraft: (at, change, { revision, parts }, assertCurrent) =>
      database.run(
        'readwrite',
        ['keys', 'records', 'sizes'],
        async ({ keys, records, sizes }, ask) => {
          const { partition, slot } = at;
          const next = withHead(await ask<KeyRecord | undefined>(keys.get(partition)), at, change);
          if (!next) return false;
          const rows = await ask<SizeRow[]>(sizes.index('partition').getAll(partition));
          // Asked after the last read and before the first write: a throw here leaves the stored
          // draft as it was.
          assertCurrent();
          // The closing dot matters: without it, slot `1` would also match the parts of slot `10`.
          const isOld = ({ name }: SizeRow) => name.startsWith(`${partition}.${slot}.`);
          const added = parts.map(({ part, envelope }) => ({
            envelope,
            row: { name: partName(at, revision!, part), partition, bytes: envelope.cipher.length },
          }));
          // Parts about to be replaced do not count. With 5 bytes in other slots, 3 old and 4 new
          // ones, the quota sees 5 and 4.
          const kept = rows.filter((row) => !isOld(row));
          assertPostDraftQuota([...kept, ...added.map(({ row }) => row)].map(({ bytes }) => bytes));
          // Deleting comes before putting: a part written again under the same name would
          // otherwise be removed right after it was stored.
          for (const { name } of rows.filter(isOld)) {
            records.delete(name);
            sizes.delete(name);
          }
          for (const { row, envelope } of added) {
            records.put({ name: row.name, partition, envelope });
            sizes.put(row);
          }
          keys.put(next);
          return true;
        },
      ),
    listTyped: (partition) =>
      database.run('readonly', ['records'], async ({ records }, ask) => {
        const names = await ask(records.index('partition').getAllKeys(partition));
        return typedPartsOf(partition, names as string[]);
      }),
    writeTyped: (partition, at, writing) =>
      database.run('readwrite', ['keys', 'records'], async ({ keys, records }, ask) => {
        const name = typedName(partition, at);
        // Removing needs no key row, so leftovers can be cleared after the key is gone.
        if (!writing) return void records.delete(name);
        // Another tab may have signed out since it was encrypted.
        const owner = await ask<KeyRecord | undefined>(keys.get(partition));
        if (owner?.id !== writing.keyId) throw draftsUnavailable();
        records.put({ name, partition, envelope: writing.envelope });
      }),
    purge: (partition) =>
      database.run('readwrite', ['keys', 'records', 'sizes'], async (stores, ask) => {
        // Key, records and sizes go in one transaction, typed texts included, as they carry the
        // same partition.
        stores.keys.delete(partition);
        await deleteWhere(stores.records, 'partition', partition, ask);
        await deleteWhere(stores.sizes, 'partition', partition, ask);
      }),
  });
}
