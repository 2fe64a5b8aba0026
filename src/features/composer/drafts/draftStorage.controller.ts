/*
 * Sets a create draft aside in the vault, brings it back and deletes it, always working on the one
 * mutable draft of the `HeldDraft`. An inspection first tells whether the vault holds a draft; a
 * request to exit then closes the composer or asks for a choice, which saves, discards or
 * continues. `storageLoading` is the lock around vault work, and `storageError` carries what went
 * wrong to the screen. A binding can end during any wait, so `life` is asked again before the
 * draft is changed afterwards.
 */
import { codeError, errorCode } from '#core/data/errors.ts';
import { isBeingWritten } from './draftCopy.controller.ts';
import {
  isBeingSent,
  isDiscardable,
  isDraftBusy,
  type PostDraftState,
  toStoredDraft,
} from './draftState.records.ts';
import { freezeDraftValue } from './draftValues.records.ts';
import type { BindingLife, HeldDraft } from './heldDraft.controller.ts';
import { draftHasContent } from './postDraft.records.ts';

export type ExitChoice = 'save' | 'discard' | 'continue';

const failures = {
  inspect: 'Impossibile verificare le bozze salvate. Riprova per evitare di duplicare un invio.',
  taken:
    'Un’altra scheda ha già salvato una bozza, e c’è posto per una sola. La bozza resta aperta: pubblicala o continua a scrivere.',
  exit: 'Salvataggio locale non riuscito. La bozza resta aperta: riprova o continua a scrivere.',
  resume: 'Impossibile riprendere la bozza salvata. Nessun contenuto è stato eliminato.',
  discard: 'Impossibile eliminare la bozza salvata. Riprova.',
};

/** Locks the draft until the vault has said whether it holds one: writing over it could publish twice. */
export function inspectStoredDraft({ draft, storage, change }: HeldDraft): void {
  if (!storage) return;
  // Assigned without telling subscribers, so a caller whose draft is already on screen must call
  // `change()` afterwards.
  Object.assign(draft, { storageInspected: true, storageLoading: true, storageError: null });
  const peek = async () => {
    const found = await storage.vault.peek(storage.key);
    // A draft still being written under its request id counts as none, unless its publish is
    // uncertain: that one is always reported.
    return found && !found.uncertain && (await isBeingWritten(found.requestId)) ? null : found;
  };
  void peek().then(
    (found) => change({ durableSummary: found, parked: found !== null, storageLoading: false }),
    () => change({ storageError: failures.inspect }),
  );
}

/** Setting a create draft aside, taking it up again and deleting it. */
export function createDraftStorage(held: HeldDraft, life: BindingLife) {
  const { draft, storage, change } = held;
  const isOffered = () => draft.selection.operation === 'create' && life.isInteractive();
  const isIdle = () => isOffered() && !isDraftBusy(draft);

  function assertInteractive(): void {
    if (!life.isInteractive()) throw codeError('POST_DRAFT_BINDING_RETIRED');
  }

  /** One operation of the vault at a time. False when it failed, or the binding ended meanwhile. */
  async function whileLocked(failure: string, work: () => Promise<void>): Promise<boolean> {
    change({ storageLoading: true, storageError: null });
    try {
      await work();
      // False here does not mean undone: the work may have finished while the binding ended.
      return life.isInteractive();
    } catch (error) {
      const isTaken = errorCode(error) === 'POST_DRAFT_SLOT_TAKEN';
      // Set directly because the `change` in `finally` publishes it together with the released
      // lock.
      draft.storageError = isTaken ? failures.taken : failure;
      return false;
    } finally {
      change({ storageLoading: false });
    }
  }

  /** A refused command is still pending in the vault, which keeps those unless told otherwise. */
  const removeStored = async (requestId: string) =>
    !storage || storage.vault.remove(storage.key, requestId, { confirmed: draft.wasRefused });

  /** False when another tab has brought the draft's publish to its end, so that nothing is left of it. */
  async function store(): Promise<boolean> {
    if (!storage) return true;
    const { vault, key } = storage;
    try {
      if (await vault.write(key, toStoredDraft(draft), assertInteractive)) return true;
      // With a command, a new request id would make a second post of the same publish, so the
      // draft is not renewed.
      if (draft.command) return false;
      held.renew();
      // Converted again, since `renew` has just replaced the request ids of the draft and its new
      // pictures.
      return await vault.write(key, toStoredDraft(draft), assertInteractive);
    } catch (error) {
      // A failing peek becomes null, so the error of the write itself is the one that is thrown.
      const stored = await vault.peek(key).catch(() => null);
      const isTaken = stored !== null && stored.requestId !== draft.requestId;
      throw isTaken ? codeError('POST_DRAFT_SLOT_TAKEN') : error;
    }
  }

  function requestExit(): 'unavailable' | 'blocked' | 'prompt' | 'closed' {
    if (!isOffered()) return 'unavailable';
    if (isBeingSent(draft)) {
      // It goes on behind any page, and the draft comes back should it fail.
      change({ open: false });
      return 'closed';
    }
    if (draft.storageLoading) return 'blocked';
    // A pending command or a draft found in the vault counts as content too, so even an empty text
    // can prompt.
    if (draftHasContent(draft)) {
      change({ exitPending: true });
      return 'prompt';
    }
    // An editor of polls left open would hold up the next post, whose composer may not show it.
    const metadata = Object.freeze({ ...draft.metadata, pollEditing: false });
    change({ exitPending: false, open: false, metadata });
    return 'closed';
  }

  async function resolveExit(choice: ExitChoice): Promise<boolean> {
    if (!isIdle() || !draft.exitPending) return false;
    if (choice === 'continue') {
      change({ exitPending: false });
      return true;
    }
    if (choice === 'save') {
      return whileLocked(failures.exit, async () => {
        const isStored = await store();
        if (!life.isInteractive()) return;
        held.copy?.letGo();
        if (isStored) change({ exitPending: false, parked: true, open: false });
        else held.reset();
      });
    }
    if (choice !== 'discard' || !isDiscardable(draft)) return false;
    let isAnotherStored = false;
    const isDone = await whileLocked(failures.exit, async () => {
      isAnotherStored = !(await removeStored(draft.requestId));
      if (life.isInteractive()) held.reset();
    });
    // Only after `whileLocked` has returned: its `finally` would otherwise lift the lock that the
    // new inspection sets.
    if (isDone && isAnotherStored) {
      inspectStoredDraft(held);
      change();
    }
    return isDone;
  }

  async function restore(): Promise<void> {
    const stored = await storage?.vault.read(storage.key, assertInteractive);
    if (!stored || !life.isInteractive()) throw codeError('POST_DRAFT_RESTORE_FAILED');
    const { requestId, content, metadata, command } = stored;
    const files = stored.images.map(({ file, request_id }) => ({ file, request_id }));
    const images = [];
    try {
      // Each picture gets a preview address, so if the third fails, the first two are revoked
      // before the error goes on.
      for (const { file, request_id } of files) images.push(held.toImage(file, request_id));
    } catch (error) {
      held.revokePreviews(images);
      throw error;
    }
    // Built completely before the draft is touched, so a failure up to here leaves it as it was. A
    // stored command returns as 'uncertain'; without one, `commandState` is null.
    const restored = freezeDraftValue<Partial<PostDraftState>>({
      requestId,
      content,
      metadata,
      images,
      audienceStarted: true,
      command: command && { ...command, ...held.owner, images: files },
      commandState: command && 'uncertain',
      wasUncertain: command !== null,
      durableSummary: null,
    });
    Object.assign(draft, restored);
    held.copy?.claim(requestId);
  }

  async function resumeDraft(open = true): Promise<boolean> {
    if (!isIdle()) return false;
    // Without a summary the draft is still in memory, as after a save in this session, and is
    // reopened without reading the vault.
    if (draft.durableSummary && !(await whileLocked(failures.resume, restore))) return false;
    change({ parked: false, exitPending: false, open });
    return true;
  }

  async function discardParkedDraft(): Promise<boolean> {
    if (!isIdle() || !draft.parked || !isDiscardable(draft)) return false;
    return whileLocked(failures.discard, async () => {
      // The summary's id goes first: a draft found by inspection has its own id, while the one in
      // memory may have another.
      const isRemoved = await removeStored(draft.durableSummary?.requestId ?? draft.requestId);
      // Thrown so that `reset` is not reached and the draft stays parked, with the discard failure
      // shown.
      if (!isRemoved) throw codeError('POST_DRAFT_STORAGE_CHANGED');
      if (life.isInteractive()) held.reset();
    });
  }

  function retryStoredDraft(): boolean {
    if (!life.isInteractive() || !draft.storageError || draft.command) return false;
    inspectStoredDraft(held);
    change();
    return true;
  }

  return { requestExit, resolveExit, resumeDraft, discardParkedDraft, retryStoredDraft };
}
