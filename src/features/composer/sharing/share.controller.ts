/*
 * Takes a share from the list of conversations to the confirmed message. `load` and `select`
 * prepare it; `send` reserves an attempt in a registry shared with other dialogs, and `dispatch`
 * claims it, verifies the conversation if needed, sends, and then confirms or discards it. Each of
 * these steps passes through `run`, which publishes the phase before and after. Text and last
 * command live in `keptForms`, the pending attempt in the registry, and `show` joins them into one
 * snapshot.
 */
import { codeError } from '#core/data/errors.ts';
import { characterCount } from '#core/data/guards.ts';
import { keptForms } from '#core/data/keptForms.ts';
import { hasStatus, isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { type ChatSendCommand, maxMessageLength } from '#features/chat/sync/chatCalls.records.ts';
import type { ChatService, ChatSyncService } from '#features/chat/sync/services.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { isPostGone } from '../comments/comments.adapter.ts';
import { idleShare, type SharePhase, takesSharedPosts, toShareRow } from './share.records.ts';
import type { PostShareAttempt, PostShareRegistry } from './shareRegistry.controller.ts';

export interface ShareOptions {
  scope: PostScope;
  postId: string;
  chatService: Pick<ChatService, 'sendMessage'>;
  chatSyncService: Pick<ChatSyncService, 'getContextConversations' | 'getConversationBootstrap'>;
  postService: PostService;
  attempts: PostShareRegistry;
  onConfirmed?(): void;
}

/** One opening of the share dialog. No operation rejects. */
export function createPostShareController(options: ShareOptions) {
  const { scope, postId, chatService, chatSyncService, attempts } = options;
  const actor = { context_type: scope.contextType, context_id: scope.contextId };
  const key = postScopeKey(scope, postId);
  const formKey = `share ${key}`;
  const view = createSnapshot(idleShare);
  let { conversations, selectedId } = idleShare;
  let isAlive = true;
  let isBusy = false;

  // `assertCurrent` throws once the dialog is disposed. `verify` calls it after its read, so a
  // first message is not sent for a dialog that was closed during the check.
  const guard = {
    expectedAccountId: scope.accountId,
    assertCurrent() {
      if (!isAlive) throw codeError('SHARE_LIFETIME_RETIRED');
    },
  };
  // Confirmed is final: from then on `load`, `select`, `send` and `retry` do nothing.
  const isFree = () => isAlive && !isBusy && view.getSnapshot().phase !== 'confirmed';
  const canChange = () => isFree() && !attempts.get(key);

  /** Both outlive the dialog and the application: the text, and the last message made of it. */
  const written = () => (keptForms.get(formKey)?.text?.typed ?? '') as string;
  const lastSent = () => keptForms.get(formKey)?.sent?.typed as ChatSendCommand | undefined;

  /** Whatever was made of an earlier text is forgotten. */
  function setContent(typed: string): void {
    // While an attempt is pending its message is fixed, so typing is ignored instead of leaving a
    // kept text that differs from it.
    if (attempts.get(key)) return;
    if (typed) keptForms.set(formKey, { text: { typed, over: '' } });
    else keptForms.close(formKey);
  }

  function show(phase: SharePhase): void {
    const attempt = attempts.get(key);
    // A pending attempt overrules the choice made here, so a second dialog of the same post shows
    // the conversation of the first.
    if (attempt) selectedId = attempt.command.conversation_id;
    // With an attempt pending, `ready` is published as `uncertain`. That is how a newly opened
    // dialog offers the retry once its list is loaded.
    view.publish({
      phase: attempt && phase === 'ready' ? 'uncertain' : phase,
      conversations,
      selectedId,
      content: attempt?.command.content ?? written(),
      busy: isBusy || Boolean(attempt?.lease),
      pending: attempt !== null,
      canSend: !attempt && selectedId !== null && (phase === 'ready' || phase === 'error'),
    });
  }

  /** One step at a time; it answers with the phase that follows it. */
  async function run(phase: SharePhase, step: () => Promise<SharePhase>): Promise<void> {
    // Set before anything is awaited, so a second call in the same turn already finds the
    // controller busy.
    isBusy = true;
    show(phase);
    // A step has to turn its failures into a phase. If it rejected, `isBusy` would stay true and
    // the dialog would accept nothing more.
    const next = await step();
    isBusy = false;
    if (!isAlive) return;
    show(next);
    if (next === 'confirmed') options.onConfirmed?.();
  }

  async function verify(conversation_id: string): Promise<void> {
    const chat = await chatSyncService.getConversationBootstrap(
      { ...actor, conversation_id },
      guard,
    );
    guard.assertCurrent();
    if (!takesSharedPosts(chat, scope, conversation_id)) {
      throw codeError('SHARE_CONVERSATION_UNAVAILABLE');
    }
  }

  async function dispatch(attempt: PostShareAttempt): Promise<SharePhase> {
    // Each call brings a lease of its own. When the attempt cannot be claimed, as when another
    // dialog is just sending it, this one reports `uncertain` and sends nothing.
    const lease = {};
    if (!attempts.claim(key, attempt, lease)) return 'uncertain';
    try {
      // One that has arrived is found by its id, even if the conversation takes no posts by now.
      if (!attempt.dispatched) await verify(attempt.command.conversation_id);
      // Set before the send and not after it: if the answer is lost, the attempt must already
      // count as one that may have arrived.
      attempt.dispatched = true;
      // Not called off with the dialog: whichever is open by then hears how it ended.
      const { expectedAccountId } = guard;
      await withWriteTimeout(() => chatService.sendMessage(attempt.command, { expectedAccountId }));
      attempts.confirm(key, attempt);
      keptForms.close(formKey);
      return 'confirmed';
    } catch (error) {
      // A refusal means that nothing was written, so the attempt counts as unsent and can be
      // discarded. After a 503 the flag stays true, the discard is declined and the share remains
      // `uncertain`.
      if (isRefusedWrite(error)) attempt.dispatched = false;
      if (!attempts.discardUnsent(key, attempt)) return 'uncertain';
      // Writing the same text back drops the kept command, so the next send gets a new id. This
      // has to follow the discard, because `setContent` does nothing while an attempt is there.
      setContent(written());
      // The conversation and the post are refused alike.
      const isMissing = hasStatus(404, 410)(error);
      const isGone = isMissing && (await isPostGone(options.postService, scope, postId));
      return isGone ? 'post_gone' : 'selection_error';
    } finally {
      // Also runs when the send failed. A lease left behind would show the attempt as busy in
      // every dialog of this post.
      attempts.release(key, attempt, lease);
    }
  }

  // `setContent` publishes nothing itself: its text reaches the snapshot through this
  // subscription, as does text kept by another dialog. While an attempt is pending, the snapshot
  // shows the attempt's message and is left alone.
  const stopReading = keptForms.subscribe(() => {
    const isOther = written() !== view.getSnapshot().content;
    if (isAlive && isOther && !attempts.get(key)) view.patch({ content: written() });
  });
  // Follows what other dialogs do with the attempt. While this one is busy, its own `run`
  // publishes the result. An attempt that was pending and has gone was either confirmed or
  // dropped, and the outcome tells which.
  const leave = attempts.subscribe(key, (outcome) => {
    if (!isFree()) return;
    if (attempts.get(key)) show('uncertain');
    else if (view.getSnapshot().pending) {
      show(outcome === 'confirmed' ? 'confirmed' : 'selection_error');
    }
  });

  return Object.freeze({
    subscribe: view.subscribe,
    getSnapshot: view.getSnapshot,
    async load(): Promise<void> {
      if (!isFree()) return;
      await run('loading', async () => {
        try {
          const command = { ...actor, include_archived: false };
          const inventory = await chatSyncService.getContextConversations(command, guard);
          conversations = inventory.conversations.map(toShareRow);
          // A pending share that was confirmed meanwhile must not stand ready to be sent again.
          const hasEnded = !attempts.get(key) && view.getSnapshot().pending;
          if (hasEnded) ({ selectedId } = idleShare);
          return 'ready';
        } catch (error) {
          // `inventory_error` comes with a retry in the list, `forbidden` does not, since the
          // acting context itself was turned down.
          return hasStatus(401, 403)(error) ? 'forbidden' : 'inventory_error';
        }
      });
    },
    async select(id: string): Promise<void> {
      if (!canChange() || !conversations.some((row) => row.id === id)) return;
      // Set before the check, so the row is marked at once. If the check fails the mark stays, but
      // the phase keeps `canSend` false.
      selectedId = id;
      await run('checking', () =>
        verify(id).then(
          () => 'ready',
          () => 'selection_error',
        ),
      );
    },
    setContent,
    async send(): Promise<void> {
      if (!canChange() || !view.getSnapshot().canSend || !selectedId) return;
      if (isTooLong(written(), maxMessageLength, characterCount)) return;
      const [conversation_id, content, last] = [selectedId, written().trim(), lastSent()];
      // The application may have ended before the answer to the same message: it must not be there twice.
      const isSame = last?.conversation_id === conversation_id && last.content === content;
      // A reused id must stand for the same message, so another conversation or text gets a new
      // one.
      const client_id = isSame ? last.client_id : crypto.randomUUID();
      const command = { ...actor, conversation_id, content, shared_post_id: postId, client_id };
      // Kept before the send, so that the id survives if the application ends while the answer is
      // awaited. The spread keeps the typed text beside it.
      keptForms.set(formKey, { ...keptForms.get(formKey), sent: { typed: command, over: null } });
      await run('sending', async () => {
        try {
          return await dispatch(attempts.reserve(key, command, isSame));
        } catch {
          return 'error';
        }
      });
    },
    async retry(): Promise<void> {
      const attempt = attempts.get(key);
      // Repeats the reserved command with its `client_id`, not what was chosen or typed since.
      if (attempt && isFree()) await run('sending', () => dispatch(attempt));
    },
    // Leaves the attempt in the registry. A message already on its way is not stopped, and its
    // outcome is still recorded there.
    dispose(): void {
      isAlive = false;
      leave();
      stopReading();
      view.clear();
    },
  });
}

export type PostShareController = ReturnType<typeof createPostShareController>;
