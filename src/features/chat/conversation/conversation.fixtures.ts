/*
 * Sample chat, binding and message builder for tests; messageOf repeats the id as content, and
 * `rest` overrides the defaults.
 */
import type { ChatMessage } from '../sync/chat.records.ts';

export const chat = { context_type: 'worker', context_id: 'w1', conversation_id: 'v1' } as const;
export const binding = { chat, accountId: 'a1', isCurrent: () => true };

export const messageOf = (id: string, rest: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  conversation_id: 'v1',
  content: id,
  created_date: '2026-03-03T10:00:00Z',
  is_mine: false,
  author_context_type: 'worker',
  author_context_id: 'w2',
  ...rest,
});
