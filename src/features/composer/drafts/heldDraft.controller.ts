import { createListeners } from '#core/data/listeners.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { PostDraftVault, PostDraftVaultKey } from '#storage/drafts/draft.records.ts';
import { createDraftCopy } from './draftCopy.controller.ts';
import { createEditCopy } from './editCopy.controller.ts';
import {
  applyAudienceDefault,
  blankDraft,
  type PostDraftState,
  snapshotOf,
} from './draftState.records.ts';
import type { ComposerImage } from './postDraft.records.ts';

export interface DraftDependencies {
  createRequestId(): string;
  revokeObjectURL(address: string): void;
  createObjectURL?(file: Blob): string;
  isForeground(): boolean;
  /** Without it drafts stay in memory. */
  vault?: PostDraftVault | null;
}

/**
 * A draft with its subscribers, its previews and its place in the vault. It outlives bindings. One that
 * changes the audience alone has nothing to do with what somebody wrote for the same post.
 */
export function holdDraft(
  draft: PostDraftState,
  owner: Acting,
  tools: DraftDependencies,
  { audienceOnly = false } = {},
) {
  const listeners = createListeners<void>('post draft');
  let snapshot = snapshotOf(draft);
  const { surface } = draft.selection;
  const key: PostDraftVaultKey | null =
    surface === 'edit'
      ? null
      : {
          accountId: owner.expected_account_id,
          contextType: owner.context_type,
          contextId: owner.context_id,
          surface,
        };

  function rebuild(): void {
    snapshot = snapshotOf(draft);
  }

  function change(changes: Partial<PostDraftState> = {}): void {
    Object.assign(draft, changes);
    rebuild();
    listeners.tell();
  }

  /** A new picture that comes back from the device. */
  function toImage(file: Blob, request_id: string): ComposerImage {
    const previewUrl = (tools.createObjectURL ?? URL.createObjectURL)(file);
    return { file, request_id, id: request_id, previewUrl };
  }

  function revokePreviews(images: readonly ComposerImage[], kept: readonly ComposerImage[] = []) {
    for (const { previewUrl, existing } of images) {
      const isKept = existing || kept.some((image) => image.previewUrl === previewUrl);
      if (!isKept && previewUrl?.startsWith('blob:')) tools.revokeObjectURL(previewUrl);
    }
  }

  /** Empties it for the next post, which gets a request id of its own. */
  function reset(): void {
    copy?.letGo();
    edits?.stop();
    revokePreviews(draft.images);
    Object.assign(draft, blankDraft(tools.createRequestId()));
    applyAudienceDefault(draft);
    change();
  }

  /** Makes it a post of its own, when another tab has sent or changed the draft that it came from. */
  function renew(): void {
    const images = draft.images.map((image) => {
      const request_id = tools.createRequestId();
      return image.file ? { ...image, request_id, id: request_id } : image;
    });
    change({ requestId: tools.createRequestId(), images: Object.freeze(images) });
  }

  /** Null for edit drafts, which are never stored. */
  const storage = tools.vault && key ? { vault: tools.vault, key } : null;
  const copy = storage && createDraftCopy({ draft, storage, renew });
  const isEdited = surface === 'edit' && !audienceOnly;
  const edits = isEdited ? createEditCopy({ draft, owner, toImage, onTaken: change }) : null;

  return Object.freeze({
    draft,
    owner,
    tools,
    storage,
    copy,
    edits,
    subscribe: listeners.subscribe,
    getSnapshot: () => snapshot,
    rebuild,
    change,
    toImage,
    revokePreviews,
    reset,
    renew,
  });
}

export type HeldDraft = ReturnType<typeof holdDraft>;

/** What a binding's operations ask of the session after every wait. */
export interface BindingLife {
  /** The draft is still the session's. */
  isHeld(): boolean;
  isCurrent(): boolean;
  /** Current, and not read-only. */
  isWritable(): boolean;
  /** Writable, and the person is there. */
  isInteractive(): boolean;
}
