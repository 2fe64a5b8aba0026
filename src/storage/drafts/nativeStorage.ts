import { exact, mapOf, text, uuid } from '#core/data/exact.ts';
import { secureStore } from '#core/native/secureStore.ts';
import { fromBase64, importKey, randomBytes, toBase64 } from '../crypto.ts';
import { openNativeFolder } from '../nativeFolder.ts';
import {
  assertPostDraftQuota,
  draftsUnavailable,
  type PostDraftPlace,
  type PostDraftStorageAdapter,
  partName,
  typedName,
  typedPartsOf,
  withHead,
} from './draft.records.ts';

const sealed = exact({ iv: text(), cipher: text() });
/** The key in base64: the device's protected storage keeps texts only. */
const keyRecord = exact({ id: uuid, key: text(), heads: mapOf(sealed) });
type KeyRecord = { id: string; key: string; heads: Record<string, { iv: string; cipher: string }> };

const nameOfKey = (partition: string) => ({ key: `private_post_drafts:${partition}` });

async function readKey(partition: string): Promise<KeyRecord | null> {
  const { value } = await secureStore.get(nameOfKey(partition));
  if (!value) return null;
  const stored: unknown = JSON.parse(value);
  if (!keyRecord(stored)) throw draftsUnavailable();
  return stored;
}
const writeKey = (partition: string, record: KeyRecord) =>
  secureStore.set({ ...nameOfKey(partition), value: JSON.stringify(record) });

/**
 * One file for each part; the heads rest beside the key. A draft changes in the moment in which its
 * head does: what an interrupted change left behind is named by no head, and the next one clears it.
 */
export function createNativePostDraftAdapter(
  createRequestId: () => string,
): PostDraftStorageAdapter {
  const folder = openNativeFolder('quillorant-private-post-drafts', 15 * 1024 * 1024);
  const clear = async (prefix: string, isKept = (_name: string) => false) => {
    for (const { name } of await folder.list(prefix)) if (!isKept(name)) await folder.remove(name);
  };
  const clearSlot = (at: PostDraftPlace, keep: string | null) =>
    clear(`${at.partition}.${at.slot}.`, (name) => keep !== null && name.includes(`.${keep}.`));

  return Object.freeze<PostDraftStorageAdapter>({
    async key(partition, create) {
      let record = await readKey(partition);
      if (!record) {
        if (!create) return null;
        // A purge was interrupted: without their key, the files it left can never be read.
        await clear(`${partition}.`);
        record = { id: createRequestId(), key: toBase64(randomBytes(32)), heads: {} };
        await writeKey(partition, record);
      }
      return { ...record, key: await importKey(fromBase64(record.key)) };
    },
    async readRecord(at, revision, part) {
      const found = await folder.read(partName(at, revision, part));
      return sealed(found) ? found : null;
    },
    async commitHead(at, change) {
      const next = withHead(await readKey(at.partition), at, change);
      if (next) await writeKey(at.partition, next);
      return next !== null;
    },
    async commitDraft(at, change, { revision, parts, keep }, assertCurrent) {
      const next = withHead(await readKey(at.partition), at, change);
      if (!next) return false;
      await clearSlot(at, keep);
      const files = parts.map(({ part, envelope }) => ({
        name: partName(at, revision!, part),
        text: JSON.stringify(envelope),
      }));
      const kept = await folder.list(`${at.partition}.`);
      assertPostDraftQuota([
        ...kept.map(({ size }) => size),
        ...files.map(({ text }) => text.length),
      ]);
      for (const { name, text } of files) {
        assertCurrent();
        await folder.write(name, text);
      }
      assertCurrent();
      await writeKey(at.partition, next);
      await clearSlot(at, revision).catch(() => {});
      return true;
    },
    async listTyped(partition) {
      const found = await folder.list(`${partition}.`);
      return typedPartsOf(
        partition,
        found.map(({ name }) => name),
      );
    },
    // A phone shows one page, whose vault lets no purge come between the key and this.
    async writeTyped(partition, at, writing) {
      const name = typedName(partition, at);
      if (writing) await folder.write(name, JSON.stringify(writing.envelope));
      else await folder.remove(name);
    },
    async purge(partition) {
      await secureStore.remove(nameOfKey(partition));
      await clear(`${partition}.`);
    },
  });
}
