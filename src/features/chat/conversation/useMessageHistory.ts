import { useMemo, useState } from 'react';
import { isRefusedRead } from '#core/data/refusals.ts';
import { type ConversationScope, historyPageSize } from '../sync/chat.records.ts';
import type { ChatWindowRuntime } from '../sync/chatWindow.records.ts';
import { cursorOf, historyOf, messagesOf, withLatest, withPage } from './history.records.ts';

/** The latest window of the conversation, and the older pages that were loaded before it. */
export function useMessageHistory(runtime: ChatWindowRuntime, chat: ConversationScope) {
  const { snapshot, chatService, accountId } = runtime;
  const [held, setHistory] = useState(() => historyOf(snapshot));
  let history = held;
  if (snapshot && snapshot !== held.latest) {
    history = withLatest(held, snapshot);
    setHistory(history);
  }
  const { status, hasMore } = history;

  async function loadOlder(): Promise<void> {
    const before = cursorOf(history);
    if (!hasMore || !before || status === 'busy') return;
    setHistory((now) => ({ ...now, status: 'busy' }));
    try {
      const page = await chatService.getMessages(
        { ...chat, before, limit: historyPageSize },
        { expectedAccountId: accountId },
      );
      setHistory((now) => withPage(now, before, page));
    } catch (error) {
      setHistory((now) =>
        isRefusedRead(error)
          ? { ...now, older: [], hasMore: false, status: 'denied' }
          : { ...now, status: 'error' },
      );
    }
  }

  return {
    messages: useMemo(() => messagesOf(history), [history]),
    hasMore,
    status,
    loadOlder,
    /** No re-read reaches the older pages: a hidden message has to be taken out of them. */
    forget: (messageId: string) =>
      setHistory((now) => ({ ...now, older: now.older.filter(({ id }) => id !== messageId) })),
  };
}
export type MessageHistory = ReturnType<typeof useMessageHistory>;
