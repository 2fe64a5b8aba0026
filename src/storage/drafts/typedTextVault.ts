/*
 * Keeps the words typed on a page, and the files waiting with them, sealed with the account's key
 * in the storage that also holds its drafts. A piece is found by its page and its part: "text" is
 * the JSON of all forms, any other part is a file under its own name. `writeTyped` comes before
 * `writeTypedFiles`, which does nothing for an account without a key.
 */
import { seal, toBytes, unseal } from '../crypto.ts';
import {
  POST_DRAFT_LIMITS,
  type PostDraftStorageAdapter,
  type TypedTextVault,
  typedName,
  typedPlace,
} from './draft.records.ts';
import type { DraftSlots } from './draftSlots.ts';

/** Of one page. What is over it was never typed by hand. */
export const typedTextLimit = 512 * 1024;
/** As much as the pictures of one draft: beside it, there is still room for others. */
const { images: mostFiles, imageBytes: fileLimit, totalBytes: filesLimit } = POST_DRAFT_LIMITS;

function withRoom(files: ReadonlyMap<string, Blob>): ReadonlyMap<string, Blob> {
  let room = filesLimit;
  // Goes through the files in order and passes over one that does not fit, so a smaller one after
  // it still can. With 24 MiB in all and 10 MiB each, files of 9, 9, 8 and 5 MiB leave the third
  // out: 6 MiB remain after two, and the last takes 5.
  const fitting = [...files].filter(([, { size }]) => {
    const fits = size <= Math.min(fileLimit, room);
    if (fits) room -= size;
    return fits;
  });
  return new Map(fitting.slice(0, mostFiles));
}

/** The side of the private vault that knows nothing of posts. */
export function createTypedTextVault(
  adapter: PostDraftStorageAdapter,
  { beside, list }: DraftSlots,
): TypedTextVault {
  /** Null for what is gone or cannot be opened. */
  const read = (accountId: string, page: string, part: string, limit: number) =>
    beside(accountId, false, async (partition, owner) => {
      const found = owner && (await adapter.readRecord(typedPlace(partition), page, part));
      const name = typedName(partition, { page, part });
      // Only a failure to open becomes null; an error of the adapter while reading the record
      // still reaches the caller.
      return found && unseal(owner.key, found, name, limit).catch(() => null);
    });

  async function keepOnly(partition: string, page: string, isKept: (part: string) => boolean) {
    const parts = (await adapter.listTyped(partition)).filter((one) => one.page === page);
    for (const at of parts) if (!isKept(at.part)) await adapter.writeTyped(partition, at, null);
    // Tells the caller which of the wanted parts are stored already.
    return new Set(parts.map(({ part }) => part).filter(isKept));
  }

  const listTyped = (accountId: string) =>
    beside(accountId, false, async (partition) => {
      const parts = await adapter.listTyped(partition);
      return [...new Set(parts.map(({ page }) => page))];
    });

  return {
    listTyped,

    async readTyped(accountId, page) {
      const text = await read(accountId, page, 'text', typedTextLimit);
      // Text that opens but is not valid JSON is treated like text that is gone.
      try {
        return text && JSON.parse(new TextDecoder().decode(text));
      } catch {
        return null;
      }
    },

    writeTyped: (accountId, page, texts) =>
      beside(accountId, texts !== null, async (partition, owner) => {
        const at = { page, part: 'text' };
        if (texts === null || !owner) {
          // First, since the page may be ending.
          await adapter.writeTyped(partition, at, null);
          await keepOnly(partition, page, () => false);
          return;
        }
        const text = toBytes(JSON.stringify(texts));
        const envelope = await seal(owner.key, text, typedName(partition, at));
        await adapter.writeTyped(partition, at, { keyId: owner.id, envelope });
      }),

    readTypedFile: (accountId, page, name) => read(accountId, page, name, fileLimit),

    writeTypedFiles: (accountId, page, files) =>
      // Without a key the account has signed out, and nothing of it may come back.
      beside(accountId, false, async (partition, owner) => {
        if (!owner) return;
        const fitting = withRoom(files);
        // The text lies under the same page as the files, so without this exception storing files
        // would delete it.
        const isKept = (part: string) => part === 'text' || fitting.has(part);
        const stored = await keepOnly(partition, page, isKept);
        for (const [part, file] of fitting) {
          // Contents are not compared: a name that is there counts as the same file. Within one
          // page a name must therefore not be used again for another file.
          if (stored.has(part)) continue;
          const at = { page, part };
          const bytes = new Uint8Array(await file.arrayBuffer());
          const envelope = await seal(owner.key, bytes, typedName(partition, at));
          await adapter.writeTyped(partition, at, { keyId: owner.id, envelope });
        }
      }),

    hasUnsent: async (accountId) =>
      (await list(accountId)).some(({ state }) => state !== 'committed') ||
      (await listTyped(accountId)).length > 0,
  };
}
