import type { ChatMessage, ChatMessagePage } from '../sync/chat.records.ts';

export interface MessageWindow
  extends Pick<ChatMessagePage, 'messages' | 'hasMore' | 'nextCursor'> {
  can_message?: boolean | null | undefined;
}

export interface History {
  latest: MessageWindow | null;
  /** What lies before the latest window, oldest first. */
  older: readonly ChatMessage[];
  hasMore: boolean;
  status: 'idle' | 'busy' | 'error' | 'denied';
}

export const historyOf = (latest: MessageWindow | null): History => ({
  latest,
  older: [],
  hasMore: latest?.hasMore ?? false,
  status: 'idle',
});

export const messagesOf = ({ older, latest }: History) => [...older, ...(latest?.messages ?? [])];
export const cursorOf = ({ older, latest }: History) => older[0]?.id ?? latest?.nextCursor;

/**
 * Older pages stay while the new window begins with a message that was shown, and take over what has
 * slid out of it. Otherwise messages could be missing between the two. Once the other has gone they are
 * read again: whoever erases their account takes what they wrote along.
 */
export function withLatest(history: History, latest: MessageWindow): History {
  const isReading = history.older.length > 0 || history.status === 'busy';
  const shown = messagesOf(history);
  const joint = shown.findIndex(({ id }) => id === latest.messages[0]?.id);
  const hasEnded = history.latest?.can_message === true && latest.can_message === false;
  if (!isReading || joint < 0 || !latest.hasMore || hasEnded) return historyOf(latest);
  return { ...history, latest, older: shown.slice(0, joint) };
}

/** Adds the page that was asked for with `cursor`. A broken page would repeat messages or never end. */
export function withPage(history: History, cursor: string, page: MessageWindow): History {
  if (cursorOf(history) !== cursor) return { ...history, status: 'idle' };
  const shown = new Set(messagesOf(history).map(({ id }) => id));
  const repeats = page.messages.some(({ id }) => shown.has(id));
  const first = page.messages[0];
  const continues = !page.hasMore || (first !== undefined && page.nextCursor === first.id);
  if (repeats || !continues) return { ...history, status: 'error' };
  const older = [...page.messages, ...history.older];
  return { ...history, older, hasMore: page.hasMore, status: 'idle' };
}
