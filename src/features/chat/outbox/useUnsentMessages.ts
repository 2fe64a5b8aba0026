import { useEffect, useMemo, useSyncExternalStore } from 'react';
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
  useEffect(() => {
    if (!context_type || !context_id || written === '[]') return;
    void findArrived(chatService, accountId, { context_type, context_id }, conversations);
  }, [chatService, accountId, context_type, context_id, conversations, written]);
  return useMemo(() => new Map(JSON.parse(written) as [string, string][]), [written]);
}
