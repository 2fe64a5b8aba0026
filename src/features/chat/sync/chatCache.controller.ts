import { notifyManager, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { codeError } from '#core/data/errors.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { type ChatSnapshot, echoesActor, emptyConversationState } from './chat.records.ts';

type KeyPart = string | null | undefined;
const keyOf = (root: string, ...parts: KeyPart[]) => [root, ...parts.map((part) => part || 'none')];

export const chatQueryKeys = {
  conversations: (type: KeyPart, id: KeyPart) => keyOf('user-conversations', type, id),
  messages: (conversationId: KeyPart, type: KeyPart, id: KeyPart) =>
    keyOf('messages', conversationId, type, id),
  state: (conversationId: KeyPart, type: KeyPart, id: KeyPart) =>
    keyOf('conversation-state', conversationId, type, id),
};

const keyLengths = new Map<unknown, number>([
  ['user-conversations', 3],
  ['messages', 4],
  ['conversation-state', 4],
]);

export const isChatScopeQueryKey = (key: QueryKey, scope?: ProfileTarget) =>
  keyLengths.get(key[0]) === key.length &&
  (!scope || (key.at(-2) === scope.context_type && key.at(-1) === scope.context_id));

/**
 * Nobody observes these entries, so the cache would drop them from under an open page. And a failed
 * command stays locked until it sees another object: equal ones must not be reused.
 */
export function prepareChatQueries(queryClient: QueryClient): void {
  for (const root of keyLengths.keys()) {
    queryClient.setQueryDefaults([root], { gcTime: Infinity, structuralSharing: false });
  }
}

function resetQueries(queryClient: QueryClient, isMeant: (key: QueryKey) => boolean): void {
  const queries = queryClient.getQueryCache().findAll({ predicate: (q) => isMeant(q.queryKey) });
  notifyManager.batch(() => {
    for (const { queryKey } of queries) {
      const isState = queryKey[0] === 'conversation-state';
      queryClient.setQueryData(queryKey, isState ? emptyConversationState() : []);
    }
  });
}

/** Without a scope, those of every context. */
export const clearChatQueries = (queryClient: QueryClient, scope?: ProfileTarget) =>
  resetQueries(queryClient, (key) => isChatScopeQueryKey(key, scope));

const hasOwnIds = (records: readonly { id: string }[]) =>
  new Set(records.map(({ id }) => id).filter(Boolean)).size === records.length;

export function validateChatSnapshot(snapshot: ChatSnapshot, scope: ProfileTarget): void {
  const { conversations, open_conversation: open } = snapshot;
  const isWhole =
    echoesActor(snapshot, scope) &&
    snapshot.inventory_complete === true &&
    hasOwnIds(conversations);
  const isOpenSound =
    open === null ||
    (echoesActor(open, scope) &&
      open.messages_window === 'latest' &&
      (!open.hasMore || Boolean(open.nextCursor)) &&
      hasOwnIds(open.messages) &&
      open.messages.every((message) => message.conversation_id === open.id));
  if (!isWhole || !isOpenSound) throw codeError('INVALID_CHAT_SNAPSHOT');
}

/**
 * In one batch, so that no screen sees the list of one read with the conversation of another.
 * `preserveUnopened` says that nothing has changed since the others were read.
 */
export function writeChatSnapshot(
  queryClient: QueryClient,
  scope: ProfileTarget,
  snapshot: ChatSnapshot,
  { preserveUnopened = false } = {},
): ChatSnapshot {
  validateChatSnapshot(snapshot, scope);
  const { context_type: type, context_id: id } = scope;
  const { conversations, open_conversation: open } = snapshot;
  const kept = new Set<unknown>(preserveUnopened ? conversations.map((chat) => chat.id) : []);
  notifyManager.batch(() => {
    resetQueries(queryClient, (key) => isChatScopeQueryKey(key, scope) && !kept.has(key[1]));
    queryClient.setQueryData(chatQueryKeys.conversations(type, id), conversations);
    if (!open) return;
    const state = { ...open, snapshot_invalidated: false };
    queryClient.setQueryData(chatQueryKeys.messages(open.id, type, id), open.messages);
    queryClient.setQueryData(chatQueryKeys.state(open.id, type, id), state);
  });
  return snapshot;
}
