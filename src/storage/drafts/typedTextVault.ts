import { seal, toBytes, unseal } from '../crypto.ts';
import {
  type PostDraftStorageAdapter,
  type TypedTextVault,
  typedName,
  typedPlace,
} from './draft.records.ts';
import type { DraftSlots } from './draftSlots.ts';

/** Of one page. What is over it was never typed by hand. */
export const typedTextLimit = 512 * 1024;

/** The side of the private vault that knows nothing of posts. */
export function createTypedTextVault(
  adapter: PostDraftStorageAdapter,
  { beside, list }: DraftSlots,
): TypedTextVault {
  return {
    listTyped: (accountId) => beside(accountId, false, (partition) => adapter.listTyped(partition)),

    readTyped: (accountId, page) =>
      beside(accountId, false, async (partition, owner) => {
        const found = owner && (await adapter.readRecord(typedPlace(partition), page, 'text'));
        if (!found) return null;
        try {
          const name = typedName(partition, page);
          const text = await unseal(owner.key, found, name, typedTextLimit);
          return JSON.parse(new TextDecoder().decode(text));
        } catch {
          return null;
        }
      }),

    writeTyped: (accountId, page, texts) =>
      beside(accountId, texts !== null, async (partition, owner) => {
        const name = typedName(partition, page);
        const text = owner && texts !== null && toBytes(JSON.stringify(texts));
        const envelope = text ? await seal(owner!.key, text, name) : null;
        await adapter.writeTyped(partition, page, envelope);
      }),

    hasDrafts: async (accountId) =>
      (await list(accountId)).some(({ state }) => state !== 'committed'),
  };
}
