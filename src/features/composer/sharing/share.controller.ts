import { codeError } from '#core/data/errors.ts';
import { characterCount } from '#core/data/guards.ts';
import { hasStatus, isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { maxMessageLength } from '#features/chat/sync/chatCalls.records.ts';
import type { ChatService, ChatSyncService } from '#features/chat/sync/services.records.ts';
import { idleShare, type SharePhase, takesSharedPosts, toShareRow } from './share.records.ts';
import type { PostShareAttempt, PostShareRegistry } from './shareRegistry.controller.ts';

export interface ShareOptions {
  scope: PostScope;
  postId: string;
  chatService: Pick<ChatService, 'sendMessage'>;
  chatSyncService: Pick<ChatSyncService, 'getContextConversations' | 'getConversationBootstrap'>;
  attempts: PostShareRegistry;
  onConfirmed?(): void;
}

/** One opening of the share dialog. No operation rejects. */
export function createPostShareController(options: ShareOptions) {
  const { scope, postId, chatService, chatSyncService, attempts } = options;
  const actor = { context_type: scope.contextType, context_id: scope.contextId };
  const key = postScopeKey(scope, postId);
  const view = createSnapshot(idleShare);
  let { conversations, selectedId, content } = idleShare;
  let isAlive = true;
  let isBusy = false;

  const guard = {
    expectedAccountId: scope.accountId,
    assertCurrent() {
      if (!isAlive) throw codeError('SHARE_LIFETIME_RETIRED');
    },
  };
  const isFree = () => isAlive && !isBusy && view.getSnapshot().phase !== 'confirmed';
  const canChange = () => isFree() && !attempts.get(key);

  function show(phase: SharePhase): void {
    const attempt = attempts.get(key);
    if (attempt) ({ conversation_id: selectedId, content } = attempt.command);
    view.publish({
      phase: attempt && phase === 'ready' ? 'uncertain' : phase,
      conversations,
      selectedId,
      content,
      busy: isBusy || Boolean(attempt?.lease),
      pending: attempt !== null,
      canSend: !attempt && selectedId !== null && (phase === 'ready' || phase === 'error'),
    });
  }

  /** One step at a time; it answers with the phase that follows it. */
  async function run(phase: SharePhase, step: () => Promise<SharePhase>): Promise<void> {
    isBusy = true;
    show(phase);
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
    const lease = {};
    if (!attempts.claim(key, attempt, lease)) return 'uncertain';
    try {
      // One that has arrived is found by its id, even if the conversation takes no posts by now.
      if (!attempt.dispatched) await verify(attempt.command.conversation_id);
      attempt.dispatched = true;
      // Not called off with the dialog: whichever is open by then hears how it ended.
      const { expectedAccountId } = guard;
      await withWriteTimeout(() => chatService.sendMessage(attempt.command, { expectedAccountId }));
      attempts.confirm(key, attempt);
      return 'confirmed';
    } catch (error) {
      if (isRefusedWrite(error)) attempt.dispatched = false;
      return attempts.discardUnsent(key, attempt) ? 'selection_error' : 'uncertain';
    } finally {
      attempts.release(key, attempt, lease);
    }
  }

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
          if (hasEnded) ({ selectedId, content } = idleShare);
          return 'ready';
        } catch (error) {
          return hasStatus(401, 403)(error) ? 'forbidden' : 'inventory_error';
        }
      });
    },
    async select(id: string): Promise<void> {
      if (!canChange() || !conversations.some((row) => row.id === id)) return;
      selectedId = id;
      await run('checking', () =>
        verify(id).then(
          () => 'ready',
          () => 'selection_error',
        ),
      );
    },
    setContent(text: string): void {
      if (attempts.get(key)) return;
      content = text;
      view.patch({ content });
    },
    async send(): Promise<void> {
      if (!canChange() || !view.getSnapshot().canSend || !selectedId) return;
      if (isTooLong(content, maxMessageLength, characterCount)) return;
      const command = {
        ...actor,
        conversation_id: selectedId,
        content: content.trim(),
        shared_post_id: postId,
        client_id: crypto.randomUUID(),
      };
      await run('sending', async () => {
        try {
          return await dispatch(attempts.reserve(key, command));
        } catch {
          return 'error';
        }
      });
    },
    async retry(): Promise<void> {
      const attempt = attempts.get(key);
      if (attempt && isFree()) await run('sending', () => dispatch(attempt));
    },
    dispose(): void {
      isAlive = false;
      leave();
      view.clear();
    },
  });
}

export type PostShareController = ReturnType<typeof createPostShareController>;
