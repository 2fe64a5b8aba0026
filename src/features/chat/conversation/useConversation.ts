import { useEffect, useEffectEvent, useMemo, useState, useSyncExternalStore } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible, onComeback } from '#core/page/windowEvents.ts';
import type { ChatWindowRuntime } from '../sync/chatWindow.records.ts';
import { requireReadyScope } from '../sync/services.records.ts';
import {
  type CommandState,
  type ConversationCommands,
  conditionsOf,
  createConversationCommands,
  isReminder,
} from './conversation.controller.ts';
import { useMessageHistory } from './useMessageHistory.ts';

function onAttentionChange(listener: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('visibilitychange', listener, { signal });
  window.addEventListener('focus', listener, { signal });
  window.addEventListener('blur', listener, { signal });
  return () => listening.abort();
}

/** Whether the element that gets the returned ref is on screen as a whole. */
function useSentinel() {
  const [isSeen, setSeen] = useState(false);
  const [watch] = useState(() => (element: HTMLElement | null) => {
    if (!element || typeof IntersectionObserver === 'undefined') return;
    const observer = new IntersectionObserver(
      (entries) => setSeen(entries.at(-1)!.intersectionRatio >= 0.99),
      { threshold: [0, 0.99, 1] },
    );
    observer.observe(element);
    return () => {
      observer.disconnect();
      setSeen(false);
    };
  });
  return [isSeen, watch] as const;
}

/** One open conversation: its messages, its commands, and what may be done right now. */
export function useConversation(runtime: ChatWindowRuntime, onBack: () => void) {
  const { accountId, conversationId, snapshot } = runtime;
  const [chat] = useState(() => ({
    ...requireReadyScope(
      { ...runtime.scope, isReady: true },
      'INVALID_CHAT_WINDOW_RUNTIME',
      accountId,
      conversationId,
    ),
    conversation_id: conversationId,
  }));
  const history = useMessageHistory(runtime, chat);
  const surroundings = { runtime, isHistoryDenied: history.status === 'denied' };
  const calls = useStable({ current: () => surroundings, onHidden: history.forget, onBack });
  const [state, commands] = useController<CommandState, ConversationCommands>(
    () => createConversationCommands(runtime, { chat, ...calls }),
    conversationId,
  );
  const conditions = conditionsOf(surroundings, state);
  const { live, verified, locked } = conditions;

  const visible = useSyncExternalStore(onAttentionChange, isDocumentVisible);
  const focused = useSyncExternalStore(onAttentionChange, () => document.hasFocus());
  const [atIncoming, sentinel] = useSentinel();
  useEffect(() => {
    commands.receipts.update({ snapshot, ready: live, visible, focused, atIncoming });
  }, [commands, snapshot, live, visible, focused, atIncoming]);
  useEffect(() => {
    if (verified) commands.preference.reconcile(snapshot);
  }, [commands, snapshot, verified]);

  // A message that is read here has arrived, whatever became of its reply.
  const { waiting } = state.send;
  useEffect(() => {
    if (waiting.length > 0) commands.sender.settle(history.messages);
  }, [commands, history.messages, waiting]);

  useNetworkBack(state.receiptsFailed, commands.retryReceipts);

  const isWatched = live && visible;
  const arrive = useEffectEvent(() => {
    if (isReminder(runtime)) void commands.forgetReminder();
  });
  // Only on coming to it: marked from another device meanwhile, it stays marked.
  useEffect(() => {
    if (isWatched) arrive();
  }, [isWatched]);

  // What failed while the page was hidden or offline goes out again by itself, under the same id.
  const isConnected = isWatched && !runtime.isReconnecting;
  useEffect(() => {
    if (!isConnected) return;
    function catchUp(): void {
      void commands.sender.resume();
      commands.retryReceipts();
    }
    catchUp();
    return onComeback((what) => what === 'network' && catchUp());
  }, [commands, isConnected]);

  const canAct = isWatched && !locked;
  const { isCurrent } = useStable({ isCurrent: () => canAct && runtime.isInteractive() });
  const binding = useMemo(() => ({ chat, accountId, isCurrent }), [chat, accountId, isCurrent]);
  const scope = useMemo(
    () => ({ accountId, contextType: chat.context_type, contextId: chat.context_id }),
    [accountId, chat],
  );
  return {
    ...conditions,
    runtime,
    binding,
    scope,
    state,
    commands,
    history,
    sentinel,
    canAct,
    /** The next message may answer one while the last is on its way. */
    canAnswer: canAct || (isWatched && state.send.held !== null),
    /** Live, on a page that is visible. */
    isWatched,
  };
}
export type Conversation = ReturnType<typeof useConversation>;
