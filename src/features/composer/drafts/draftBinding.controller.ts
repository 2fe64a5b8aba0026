import { isPlainDataObject } from '#core/data/guards.ts';
import { filterValidMentions } from '#features/posts/adapter/mentions.records.ts';
import { type Audience, isAudience, type PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { createDraftWorkflow } from './draftPublish.controller.ts';
import {
  applyAudienceDefault,
  type DraftView,
  isBeingSent,
  type PostDraftLease,
  type PostDraftState,
} from './draftState.records.ts';
import { createDraftStorage } from './draftStorage.controller.ts';
import { freezeDraftValue } from './draftValues.records.ts';
import type { BindingLife, HeldDraft } from './heldDraft.controller.ts';
import {
  type ComposerImage,
  draftHasContent,
  emptyDraftSnapshot,
  type PostDraftMetadata,
} from './postDraft.records.ts';

/** A value, or how to get it from the present one. */
export type Next<T> = T | ((current: T) => T);

export const nextValue = <T>(next: Next<T>, current: T): T =>
  typeof next === 'function' ? (next as (current: T) => T)(current) : next;

/** What the session lends to one binding. */
interface BindingTies extends Pick<BindingLife, 'isHeld' | 'isCurrent'> {
  workflow: PostWorkflow;
  /** The application is in front and its session is not being checked. */
  isAttended(): boolean;
  /** False when another binding has taken over already. */
  detach(): boolean;
  /** Ends an edit draft, which has no next post. */
  dropDraft(): void;
}

const unconfirmedLocally =
  'Post pubblicato. La conferma locale non è riuscita: riprendi per verificarla con lo stesso identificativo.';

/** One screen's access to the draft. Once another screen binds, it sees nothing and changes nothing. */
export function createDraftBinding(held: HeldDraft, ties: BindingTies) {
  const { draft, change } = held;
  const leases = new Map<DraftView, PostDraftLease>();
  let isReadOnly = false;
  const life: BindingLife = {
    isHeld: ties.isHeld,
    isCurrent: ties.isCurrent,
    isWritable: () => ties.isCurrent() && !isReadOnly,
    isInteractive: () => life.isWritable() && ties.isAttended(),
  };

  const isInUse = () =>
    life.isInteractive() &&
    !(draft.storageLoading || draft.durableSummary || draft.parked || draft.exitPending);
  const isPublishing = () => isBeingSent(draft);
  const canEdit = () => isInUse() && !isPublishing() && !draft.command;
  const canPublish = (view: DraftView) => isInUse() && view === (draft.open ? 'modal' : 'inline');
  const holdsLease = (view: DraftView) => leases.get(view) === draft.lease;

  function edit(changes: Partial<PostDraftState>): true {
    Object.assign(draft, freezeDraftValue(changes));
    draft.audienceStarted ||= draftHasContent(draft) || draft.metadata.privacyOrigin === 'explicit';
    held.copy?.schedule();
    held.edits?.schedule();
    change();
    return true;
  }

  function setContent(next: Next<string>): boolean {
    const content = canEdit() && nextValue(next, draft.content);
    if (typeof content !== 'string') return false;
    const mentions = filterValidMentions(draft.metadata.mentions ?? [], content);
    return edit({ content, metadata: { ...draft.metadata, mentions } });
  }

  function setImages(next: Next<readonly ComposerImage[]>): boolean {
    const images = canEdit() && nextValue(next, draft.images);
    if (!Array.isArray(images)) return false;
    held.revokePreviews(draft.images, images);
    return edit({ images });
  }

  function setMetadata(next: Next<PostDraftMetadata>): boolean {
    const metadata = canEdit() && nextValue(next, draft.metadata);
    return isPlainDataObject(metadata) && edit({ metadata });
  }

  function setOpen(next: Next<boolean>): boolean {
    if (!life.isInteractive() || isPublishing()) return false;
    const open = nextValue(next, draft.open);
    if (typeof open !== 'boolean' || (open && draft.parked)) return false;
    change({ open });
    return true;
  }

  /** Tells no subscriber, so a screen may call it while it renders. */
  function prepareAudienceDefault(audience: Audience): boolean {
    if (!life.isInteractive() || draft.original || !isAudience(audience)) return false;
    const before = draft.metadata;
    draft.defaultAudience = audience;
    applyAudienceDefault(draft);
    if (draft.metadata !== before) held.rebuild();
    return true;
  }

  function begin(view: DraftView): boolean {
    if (!canPublish(view) || isPublishing()) return false;
    const lease = { binding: life, view };
    leases.set(view, lease);
    change({ lease, saved: false });
    return true;
  }

  function saved(post: { id: string }): boolean {
    const isConfirmed = draft.commandState === 'confirmed' && post.id === draft.confirmedId;
    if (!life.isHeld() || draft.lease?.binding !== life || !isConfirmed) return false;
    draft.saved = true;
    return true;
  }

  function end(view: DraftView): boolean {
    if (!holdsLease(view)) return false;
    draft.lease = null;
    if (!life.isHeld()) return false;
    const isConfirmed = draft.commandState === 'confirmed';
    if (!isConfirmed || !draft.saved) {
      // The post exists: whatever a later attempt hears, the command must not be dropped.
      change({ wasUncertain: draft.wasUncertain || isConfirmed });
    } else if (!draft.durableCleared) {
      change({ parked: true, open: false, wasUncertain: true, storageError: unconfirmedLocally });
    } else if (draft.original) ties.dropDraft();
    else held.reset();
    return true;
  }

  return Object.freeze({
    id: draft.id,
    workflow: createDraftWorkflow(held, life, ties.workflow),
    subscribe: held.subscribe,
    getSnapshot: () => (life.isCurrent() ? held.getSnapshot() : emptyDraftSnapshot),
    detach: ties.detach,
    /** The draft stays on screen, but can no longer change. */
    retireInteraction(): boolean {
      if (!life.isCurrent()) return false;
      isReadOnly = true;
      return true;
    },
    canInteract: life.isInteractive,
    canEdit,
    setContent,
    setImages,
    setMetadata,
    setOpen,
    prepareAudienceDefault,
    ...createDraftStorage(held, life),
    // One publish: `begin`, the workflow's call, `saved` if it succeeded, and always `end`.
    canPublish,
    isPublishing,
    /** Also when the page was hidden meanwhile, and another binding shows the draft. */
    canComplete: (view: DraftView) => life.isHeld() && holdsLease(view),
    begin,
    saved,
    end,
  });
}

export type PostDraftBinding = ReturnType<typeof createDraftBinding>;
