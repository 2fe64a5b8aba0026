import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { ConversationSummary } from '../sync/chat.records.ts';
import type { ChatSurroundings } from '../sync/chatWindow.records.ts';
import { findArrived } from './arrived.controller.ts';
import { lastWaiting, onOutboxesChange } from './outbox.controller.ts';
import { waitingText } from './outbox.records.ts';

type Runtime = Pick<ChatSurroundings, 'accountId' | 'scope' | 'chatService'>;

/**
 * By conversation, what its row says of the message that has yet to go out. Whether one has arrived all
 * the same is asked whenever the list was read: an answer to it must not stay behind it.
 */
export function useUnsentMessages(
  { accountId, scope, chatService }: Runtime,
  conversations: readonly ConversationSummary[],
  openId: string | null,
): ReadonlyMap<string, string> {
  const { context_type, context_id } = scope;
  const written = useSyncExternalStore(onOutboxesChange, () => {
    if (!context_type || !context_id) return '[]';
    const rows = [...lastWaiting(accountId, { context_type, context_id })];
    return JSON.stringify(
      rows.map(([id, waiting]) => [
        id,
        `${waiting.state === 'waiting' ? 'In attesa' : 'Non inviato'}: ${waitingText(waiting)}`,
      ]),
    );
  });
  // Until then a row keeps its last message, which may be the very one that seems unsent.
  const [isAsked, setAsked] = useState(false);
  useEffect(() => {
    if (!context_type || !context_id || written === '[]' || conversations.length === 0) return;
    const closed = conversations.filter(({ id }) => id !== openId);
    const asked = findArrived(chatService, accountId, { context_type, context_id }, closed);
    void asked.then(() => setAsked(true));
  }, [chatService, accountId, context_type, context_id, conversations, openId, written]);
  return useMemo(
    () => new Map(isAsked ? (JSON.parse(written) as [string, string][]) : []),
    [isAsked, written],
  );
}
