import type { PostDraftVault, PostDraftVaultKey, StoredPostDraft } from './draft.records.ts';

/** Keeps drafts as long as the page lives. */
export async function createDefaultPostDraftVault(_options: {
  projectId: string;
  createRequestId: () => string;
}): Promise<PostDraftVault> {
  const accounts = new Map<string, Map<string, StoredPostDraft>>();
  const slotOf = (key: PostDraftVaultKey) => [key.contextType, key.contextId, key.surface].join();
  const find = (key: PostDraftVaultKey) => accounts.get(key.accountId)?.get(slotOf(key)) ?? null;
  const store = (key: PostDraftVaultKey, draft: StoredPostDraft) => {
    const drafts = accounts.get(key.accountId) ?? new Map<string, StoredPostDraft>();
    accounts.set(key.accountId, drafts.set(slotOf(key), draft));
  };
  return Object.freeze<PostDraftVault>({
    async peek(key) {
      const draft = find(key);
      return draft && { requestId: draft.requestId, uncertain: draft.command !== null };
    },
    async write(key, draft, assertCurrent) {
      assertCurrent?.();
      store(key, draft);
      return true;
    },
    async read(key, assertCurrent) {
      assertCurrent?.();
      return find(key);
    },
    async markRejected(key, requestId) {
      const draft = find(key);
      if (draft?.requestId !== requestId || !draft.command) return false;
      store(key, { ...draft, command: null });
      return true;
    },
    async remove(key, requestId) {
      const draft = find(key);
      if (draft && draft.requestId !== requestId) return false;
      accounts.get(key.accountId)?.delete(slotOf(key));
      return true;
    },
    async purgeAccount(accountId) {
      accounts.delete(accountId);
    },
  });
}
