export interface PostDraftVaultKey {
  accountId: string;
  contextType: 'worker' | 'company';
  contextId: string;
  surface: 'home-create' | 'company-create';
}

export interface StoredPostDraft {
  requestId: string;
  content: string;
  metadata: Record<string, unknown>;
  images: readonly { file: File | Blob; request_id: string }[];
  /** The publish command whose outcome is not known. */
  command: Record<string, unknown> | null;
}

/** Private drafts of posts, one for each acting context and composer. */
export interface PostDraftVault {
  peek(key: PostDraftVaultKey): Promise<{ requestId: string; uncertain: boolean } | null>;
  write(key: PostDraftVaultKey, draft: StoredPostDraft, assertCurrent?: () => void): Promise<true>;
  read(key: PostDraftVaultKey, assertCurrent?: () => void): Promise<StoredPostDraft | null>;
  markRejected(key: PostDraftVaultKey, requestId: string): Promise<boolean>;
  remove(
    key: PostDraftVaultKey,
    requestId: string,
    options?: { confirmed?: boolean },
  ): Promise<boolean>;
  purgeAccount(accountId: string): Promise<void>;
}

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
