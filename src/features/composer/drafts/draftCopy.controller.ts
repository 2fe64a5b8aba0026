import { createSoon } from '#core/page/soon.ts';
import type { PostDraftVault, PostDraftVaultKey } from '#storage/drafts/draft.records.ts';
import { type PostDraftState, toStoredDraft } from './draftState.records.ts';
import { draftHasContent } from './postDraft.records.ts';

interface DraftCopyOptions {
  draft: PostDraftState;
  storage: { vault: PostDraftVault; key: PostDraftVaultKey };
  /** Gives the draft another request id: under a deleted one nothing is ever stored again. */
  renew(): void;
}

/** Pictures are encrypted anew with every copy. */
const pictureRestMs = 1500;

const lockOf = (requestId: string) => `quillorant-post ${requestId}`;

/** Another tab is writing it: nobody set it aside. */
export async function isBeingWritten(requestId: string): Promise<boolean> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.some(({ name }) => name === lockOf(requestId));
}

/**
 * Keeps what is being written where saved drafts lie. When the application is ended it comes back as one;
 * until then other tabs do not see it.
 */
export function createDraftCopy({ draft, storage: { vault, key }, renew }: DraftCopyOptions) {
  let copied: string | null = null;
  let release = () => {};

  function claim(requestId: string): void {
    if (copied === requestId) return;
    release();
    copied = requestId;
    const { promise, resolve } = Promise.withResolvers<void>();
    release = resolve;
    navigator.locks?.request(lockOf(requestId), () => promise).catch(() => {});
  }

  const copy = createSoon(
    async () => {
      const { requestId, command, lease, parked, storageLoading, durableSummary } = draft;
      if (command || lease || parked || storageLoading || durableSummary) return;
      if (draftHasContent(draft)) {
        claim(requestId);
        await vault.write(key, toStoredDraft(draft));
      } else if (copied === requestId && (await vault.remove(key, requestId))) {
        if (draft.requestId === requestId) renew();
      }
    },
    () => (draft.images.length > 0 ? pictureRestMs : 0),
  );

  return Object.freeze({
    schedule: copy.schedule,
    claim,
    /** It was set aside, sent or thrown away. */
    letGo(): void {
      release();
      copied = null;
    },
  });
}
