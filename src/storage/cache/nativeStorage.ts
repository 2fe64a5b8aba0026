/*
 * Stores each partition as JSON files in one folder, with its 32-byte key in the device's secure
 * storage. Whatever is read back is checked for its shape first, because a file may be cut short.
 * Writing and removing both start from listEntries, which takes a sound index as it is and
 * otherwise rebuilds the list from the records. The index is read, altered and written back in
 * separate steps, so changes to one partition must not overlap.
 */
import { codeError } from '#core/data/errors.ts';
import { count, exact, hash, having, list, oneOf, text } from '#core/data/exact.ts';
import { secureStore } from '#core/native/secureStore.ts';
import { fromBase64, importKey, randomBytes, randomId, toBase64 } from '../crypto.ts';
import { openNativeFolder } from '../nativeFolder.ts';
import {
  type PresentationIndexEntry,
  type PresentationRecord,
  type PresentationStorageAdapter,
  presentationCacheLimits,
} from './cache.records.ts';

/**
 * Drives both the checks and toEntry, so a field added here makes older indexes and records
 * without it fail their check.
 */
const entryFields = {
  key: hash,
  id: text(1, 256),
  partition: hash,
  domain: text(1),
  storedAt: count,
  expiresAt: count,
  bytes: count,
};
const storedIndex = exact({
  version: oneOf(1),
  entries: list(exact(entryFields), presentationCacheLimits.maxEntries),
});
const storedRecord = having(entryFields);
const storedKey = having({ version: oneOf(1), id: text(1), key: text(1) });

const entryNames = Object.keys(entryFields) as (keyof PresentationIndexEntry)[];
/**
 * Copies the listed fields only, which keeps a record's content out of the index.
 */
const toEntry = (record: PresentationIndexEntry) =>
  Object.fromEntries(entryNames.map((name) => [name, record[name]])) as PresentationIndexEntry;

const nameOfKey = (partition: string) => ({ key: `presentation_cache:${partition}` });
/**
 * Partition P with key K gives P.K.json, and its index is P.index.json; listing and purging find
 * both by the prefix P followed by a dot.
 */
const fileOf = (partition: string, key: string) => `${partition}.${key}.json`;

/**
 * Records as files of the application, their keys in the device's protected storage. An index
 * file spares reading every record; it is written before a new record and after a deletion, so
 * that a shell killed in between leaves no file that nobody counts.
 */
export function createNativePresentationAdapters(): PresentationStorageAdapter {
  const folder = openNativeFolder('quillorant-presentation-cache', 12 * 1024 * 1024);
  const writeIndex = (partition: string, entries: PresentationIndexEntry[]) =>
    folder.write(fileOf(partition, 'index'), JSON.stringify({ version: 1, entries }));

  async function listEntries(partition: string): Promise<PresentationIndexEntry[]> {
    const index = await folder.read(fileOf(partition, 'index'));
    if (storedIndex(index)) return index.entries;
    const entries: PresentationIndexEntry[] = [];
    for (const { name } of await folder.list(`${partition}.`)) {
      const record = await folder.read(name);
      // The name must agree with the key inside, or a later read by that key would look in another
      // file. A damaged index matches the prefix too and is removed here like any unsound record.
      const isSound = storedRecord(record) && name === fileOf(partition, record.key);
      if (isSound) entries.push(toEntry(record));
      else await folder.remove(name);
    }
    // The rebuilt list is not saved here; the next write or removal stores it.
    return entries;
  }
  const entriesBut = async (partition: string, key: string) =>
    (await listEntries(partition)).filter((entry) => entry.key !== key);

  return Object.freeze<PresentationStorageAdapter>({
    async key(partition, create) {
      const { value } = await secureStore.get(nameOfKey(partition));
      if (value) {
        const stored: unknown = JSON.parse(value);
        const raw = storedKey(stored) && fromBase64(stored.key);
        // Throws even when create is set: a new key in place of a damaged one could not open the
        // records already stored.
        if (!raw || raw.length !== 32) throw codeError('PRESENTATION_KEY_INVALID');
        return { id: stored.id, key: await importKey(raw) };
      }
      if (!create) return null;
      const [id, raw] = [randomId(), randomBytes(32)];
      const text = JSON.stringify({ version: 1, id, key: toBase64(raw) });
      // Stored before it is returned, so nothing gets encrypted with a key that the next start
      // would lack.
      await secureStore.set({ ...nameOfKey(partition), value: text });
      return { id, key: await importKey(raw) };
    },
    async read(partition, key) {
      const record = await folder.read(fileOf(partition, key));
      return storedRecord(record) ? (record as PresentationRecord) : null;
    },
    // One page works here, one step at a time: neither key nor record can change under it.
    async write(record) {
      const { partition, key } = record;
      // Dropping the old entry first keeps one per key: replacing a record of 300 bytes by one of
      // 500 counts 500, not 800.
      await writeIndex(partition, [...(await entriesBut(partition, key)), toEntry(record)]);
      await folder.write(fileOf(partition, key), JSON.stringify(record));
      return true;
    },
    async remove(partition, key) {
      await folder.remove(fileOf(partition, key));
      // The file is gone by now, so even a list rebuilt from the files cannot bring the entry
      // back.
      await writeIndex(partition, await entriesBut(partition, key));
    },
    list: listEntries,
    async purge(partition) {
      // The key goes first, since the files cannot be decrypted without it. If that fails, the
      // files are still deleted and the error reaches the caller afterwards.
      try {
        await secureStore.remove(nameOfKey(partition));
      } finally {
        // Without their key, files that cannot be listed now are as good as gone.
        const left = await folder.list(`${partition}.`).catch(() => []);
        for (const { name } of left) await folder.remove(name);
      }
    },
    close() {},
  });
}
