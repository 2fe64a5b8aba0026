import { useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { createLatest } from '#core/data/currency.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { type ChatMessage, type ConversationScope, historyPageSize } from '../sync/chat.records.ts';
import type { ChatWindowRuntime } from '../sync/chatWindow.records.ts';
import {
  cursorOf,
  type History,
  historyOf,
  messagesOf,
  withLatest,
  withPage,
} from './history.records.ts';

/** The latest window of the conversation, and the older pages that were loaded before it. */
export function useMessageHistory(runtime: ChatWindowRuntime, chat: ConversationScope) {
  const { snapshot, chatService, accountId } = runtime;
  const [held, setHistory] = useState(() => historyOf(snapshot));
  let history = held;
  if (snapshot && snapshot !== held.latest) {
    history = withLatest(held, snapshot);
    setHistory(history);
  }
  const { now } = useStable({ now: () => history });
  const loading = useRef<Promise<void> | null>(null);
  const isShown = useIsShown();
  const [searches] = useState(() => createLatest());

  async function readBefore(before: string): Promise<(history: History) => History> {
    const command = { ...chat, before, limit: historyPageSize };
    try {
      const page = await chatService.getMessages(command, { expectedAccountId: accountId });
      return (held) => withPage(held, before, page);
    } catch (error) {
      return (held) =>
        isRefusedRead(error)
          ? { ...held, older: [], hasMore: false, status: 'denied' }
          : { ...held, status: 'error' };
    }
  }

  async function load(before: string): Promise<void> {
    setHistory((held) => ({ ...held, status: 'busy' }));
    const change = await readBefore(before);
    loading.current = null;
    // At once, since whoever reads on asks next for what lies before this page.
    flushSync(() => setHistory(change));
  }

  async function loadOlder(): Promise<void> {
    const before = cursorOf(now());
    if (now().hasMore && before) await (loading.current ??= load(before));
  }

  /** Loads older pages until one holds such a message, and gives the newest of them. */
  async function find(
    isWanted: (message: ChatMessage) => boolean,
  ): Promise<ChatMessage | 'absent' | 'failed' | 'given up'> {
    const isWaiting = searches.begin();
    for (;;) {
      const found = messagesOf(now()).findLast(isWanted);
      if (found) return found;
      if (!now().hasMore || !cursorOf(now())) return 'absent';
      // oxlint-disable-next-line no-await-in-loop
      await loadOlder();
      if (!isWaiting() || !isShown.current) return 'given up';
      if (now().status === 'error') return 'failed';
    }
  }

  return {
    messages: useMemo(() => messagesOf(history), [history]),
    hasMore: history.hasMore,
    status: history.status,
    loadOlder,
    find,
    giveUp: searches.retire,
    /** No re-read reaches the older pages: a hidden message has to be taken out of them. */
    forget: (messageId: string) =>
      setHistory((held) => ({ ...held, older: held.older.filter(({ id }) => id !== messageId) })),
  };
}
export type MessageHistory = ReturnType<typeof useMessageHistory>;
