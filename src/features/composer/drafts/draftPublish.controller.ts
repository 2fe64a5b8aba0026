import { codeError, errorCode, isPostMentionUnavailableError } from '#core/data/errors.ts';
import { isUuidString } from '#core/data/guards.ts';
import { hasStatus, isConflict, refusedWrite } from '#core/data/refusals.ts';
import { isSameContext } from '#core/routing/paths.ts';
import type {
  CreatePostCommand,
  PostReceipt,
  PostWorkflow,
  UpdateOptions,
  UpdatePostCommand,
} from '../workflow/postWorkflow.records.ts';
import { type PostDraftCommand, toStoredDraft } from './draftState.records.ts';
import { freezeDraftValue, sameDraftValue } from './draftValues.records.ts';
import type { BindingLife, HeldDraft } from './heldDraft.controller.ts';

const notSent = 'Salvataggio locale non riuscito: nessun invio è partito. La bozza resta aperta.';
/** The draft was saved, sent or deleted elsewhere, under the id that this one has too. */
const takenElsewhere = () =>
  codeError('POST_DRAFT_ELSEWHERE', {
    message:
      'Questa bozza è cambiata in un’altra scheda. Il tuo testo è ancora qui: premi di nuovo per pubblicarlo come nuovo post.',
  });

interface Attempt {
  /** Its pictures may have been sent. */
  hasBegun: boolean;
  /** The post itself may have been published. */
  hasLeft: boolean;
  isKept: boolean;
}

const noCommand = { command: null, commandState: null } as const;
const isBadCommand = hasStatus(400, 413);
/** After signing in again the same command may well succeed. */
const isDeadEnd = refusedWrite({ except: [401] });

/**
 * The workflow whose `create` and `update` publish this draft. The command is kept, on the device
 * too, from before the post leaves until its outcome is known, so that a retry can never make a second
 * one. Until then only pictures were sent, and the draft stays free.
 */
export function createDraftWorkflow(
  held: HeldDraft,
  life: BindingLife,
  workflow: PostWorkflow,
): PostWorkflow {
  const { draft, owner, storage, change } = held;

  function isForThisDraft(command: PostDraftCommand): boolean {
    const given: Partial<CreatePostCommand & UpdatePostCommand> = command;
    const { original } = draft;
    return (
      given.request_id === (original ? undefined : draft.requestId) &&
      given.post_id === original?.id &&
      given.expected_revision === original?.revision &&
      given.expected_account_id === owner.expected_account_id &&
      isSameContext(given, owner)
    );
  }

  function obstacle(operation: 'create' | 'update', command: PostDraftCommand): string | null {
    if (!life.isWritable()) return 'POST_DRAFT_BINDING_RETIRED';
    if (operation !== draft.selection.operation) return 'POST_DRAFT_OPERATION_MISMATCH';
    if (draft.flight) return 'POST_DRAFT_CREATE_BUSY';
    if (draft.lease?.binding !== life) return 'POST_DRAFT_LEASE_REQUIRED';
    if (!isForThisDraft(command)) return 'POST_DRAFT_COMMAND_SCOPE_MISMATCH';
    const isChanged = draft.command && !sameDraftValue(draft.command, command);
    if (isChanged) return 'POST_DRAFT_COMMAND_IMMUTABLE';
    return draft.conflict ? 'POST_DRAFT_UPDATE_CONFLICT' : null;
  }

  function isAcknowledged({ success, post, already_applied }: PostReceipt): boolean {
    const { original } = draft;
    if (success !== true || !isUuidString(post?.id)) return false;
    return (
      !original ||
      (post.id === original.id &&
        post.revision === original.revision + 1 &&
        post.author_context_type === owner.context_type &&
        post.author_context_id === owner.context_id &&
        typeof already_applied === 'boolean')
    );
  }

  /**
   * Keeps the draft on the device, with the command that is about to leave. False where there is no room
   * for it, because the device is full or holds the draft of another tab: the post goes out all the same.
   */
  async function keep(
    command: PostDraftCommand | null,
    assertCurrent: () => void,
  ): Promise<boolean> {
    if (!storage) return false;
    const { requestId, wasUncertain } = draft;
    const { vault, key } = storage;
    try {
      held.copy?.claim(requestId);
      const isKept = await vault.write(key, toStoredDraft({ ...draft, command }), assertCurrent);
      if (!isKept && !wasUncertain) throw takenElsewhere();
      return isKept;
    } catch (error) {
      assertCurrent();
      if (errorCode(error) === 'POST_DRAFT_ELSEWHERE') throw error;
      const isRefused = errorCode(error) === 'POST_DRAFT_STORAGE_FAILED' && !wasUncertain;
      const stored = isRefused && (await vault.peek(key).catch(() => null));
      if (stored && stored.requestId === requestId) throw takenElsewhere();
      return false;
    }
  }

  const markRejected = async (requestId: string) =>
    !storage || storage.vault.markRejected(storage.key, requestId).catch(() => false);

  const markDone = async (requestId: string) =>
    !storage ||
    storage.vault.remove(storage.key, requestId, { confirmed: true }).catch(() => false);

  /** Frees the draft where nothing can have been published, and locks it everywhere else. */
  async function settleFailure(
    error: unknown,
    { hasBegun, hasLeft, isKept }: Attempt,
  ): Promise<void> {
    const { requestId, command, original, wasUncertain } = draft;
    if (errorCode(error) === 'POST_DRAFT_ELSEWHERE') {
      Object.assign(draft, noCommand);
      held.renew();
      return;
    }
    if (!hasLeft && !wasUncertain) {
      // The vault may have taken it just before: left pending, it would refuse every changed text.
      await markRejected(requestId);
      Object.assign(draft, noCommand, !hasBegun && { storageError: notSent });
      return;
    }
    if (!wasUncertain && original && isConflict(error)) {
      const metadata = Object.freeze({ ...draft.metadata, pollConsent: null });
      Object.assign(draft, noCommand, { conflict: true, metadata });
      return;
    }
    const isRefused =
      isBadCommand(error) || (command?.mentions?.length && isPostMentionUnavailableError(error));
    if (!wasUncertain && isRefused && ((await markRejected(requestId)) || !isKept)) {
      Object.assign(draft, noCommand);
      return;
    }
    const wasRefused = life.isWritable() && isDeadEnd(error);
    Object.assign(draft, { commandState: 'uncertain', wasUncertain: true, wasRefused });
  }

  async function publish(
    operation: 'create' | 'update',
    given: PostDraftCommand,
    options: UpdateOptions = {},
  ): Promise<PostReceipt> {
    const code = obstacle(operation, given);
    if (code) throw codeError(code);
    const command = draft.command ?? freezeDraftValue(given);
    const { requestId } = draft;
    change({
      command,
      commandState: 'pending',
      flight: life,
      wasRefused: false,
      storageError: null,
    });

    // Once begun it goes on behind a hidden page: stopped there, nobody would know how it ended.
    function assertCurrent(): void {
      if (!life.isHeld()) throw codeError('POST_DRAFT_BINDING_RETIRED');
      options.assertCurrent?.();
    }

    const attempt: Attempt = { hasBegun: false, hasLeft: false, isKept: false };
    async function beforeSend(): Promise<void> {
      attempt.isKept = await keep(command, assertCurrent);
      assertCurrent();
      attempt.hasLeft = true;
    }

    try {
      assertCurrent();
      await keep(draft.wasUncertain ? command : null, assertCurrent);
      assertCurrent();
      attempt.hasBegun = true;
      const careful = { ...options, assertCurrent, beforeSend };
      const receipt = await ('request_id' in command
        ? workflow.create(command, careful)
        : workflow.update(command, careful));
      assertCurrent();
      if (draft.command !== command) throw codeError('POST_DRAFT_COMMAND_RETIRED');
      if (!isAcknowledged(receipt)) throw codeError('POST_DRAFT_ACK_UNCERTAIN');
      draft.durableCleared = (await markDone(requestId)) || !attempt.isKept;
      assertCurrent();
      Object.assign(draft, { confirmedId: receipt.post.id, commandState: 'confirmed' });
      return receipt;
    } catch (error) {
      if (life.isHeld() && draft.command === command) await settleFailure(error, attempt);
      throw error;
    } finally {
      change({ flight: null });
    }
  }

  return Object.freeze<PostWorkflow>({
    ...workflow,
    create: (command, options) => publish('create', command, options),
    update: (command, options) => publish('update', command, options),
  });
}
