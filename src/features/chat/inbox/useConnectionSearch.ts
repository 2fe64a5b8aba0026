/*
 * Pages through the accepted connections that match a search, and opens the conversation with the
 * one chosen. Each page is checked against the actor, search and cursor that asked for it before
 * it joins the list. Opening goes through a held command, whose state overrides the list's phase
 * until it settles. The caller hears of the conversation id only once the receipt has been
 * validated and canAct still agrees.
 */
import { assertWhile } from '#core/data/currency.ts';
import { checkReply } from '#core/data/exact.ts';
import { isDefinitiveError, isPassing } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { type LongList, useLongList } from '#core/hooks/useLongList.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';
import { validateChatOpenReceipt } from '#features/chat/open/chatOpen.controller.ts';
import { type ChatService, requireReadyScope } from '#features/chat/sync/services.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import {
  connectionPage,
  connectionPageSize,
  type ConnectionRow,
} from './connectionSearch.records.ts';
import { conversationKey } from './inbox.records.ts';

interface SearchOptions {
  networkService: Pick<NetworkService, 'getContextNetwork'>;
  chatService: Pick<ChatService, 'openContextConversation'>;
  accountId: string;
  scope: ScopeRef;
  /** Asked before a conversation is opened, and again before the page goes there. */
  canAct(): boolean;
  onOpened(conversationId: string): void;
}

export interface ConnectionSearch {
  phase: 'idle' | 'loading' | 'ready' | 'error' | 'opening';
  items: readonly ConnectionRow[];
  more: LongList['more'];
  /** Whose conversation is being opened. */
  busyKey: string | null;
  onOpen(connection: ConnectionRow): void;
  /** Once it has failed, it is asked again. */
  busy: boolean;
  onRetry(): void;
}

/** Finds somebody to write to among the accepted connections. */
export function useConnectionSearch(options: SearchOptions, search: string): ConnectionSearch {
  const { networkService, chatService, accountId: expectedAccountId, scope, canAct } = options;
  // A function rather than a value, so the scope is checked when a request goes out and again when
  // its reply is checked, not while rendering.
  const actor = () =>
    requireReadyScope(scope, 'READY_CONNECTION_SEARCH_REQUIRED', expectedAccountId);
  // Account, scope and search all belong to the key, so changing one of them starts another list.
  // The opening command below uses the same key as a string.
  const queryKey = ['chat-connections', contextScopeKey(expectedAccountId, scope), search];
  const { query, pages, hasFailed, busy, more } = useLongList({
    queryKey,
    enabled: search !== '',
    async queryFn({ pageParam: cursor, signal }) {
      const question = { search, limit: connectionPageSize, cursor, include_summary: false };
      const reply: unknown = await networkService.getContextNetwork(
        { ...actor(), view: 'accepted', ...question },
        { expectedAccountId, assertCurrent: () => signal.throwIfAborted() },
      );
      return checkReply(
        connectionPage(actor(), search, cursor),
        reply,
        'INVALID_CONNECTION_SEARCH',
      );
    },
    initialPageParam: undefined as string | undefined,
    // The next cursor is read only when has_more is set; null ends the list.
    getNextPageParam: ({ pagination }) => (pagination.has_more ? pagination.next_cursor : null),
    isPassing,
    gcTime: 0,
  });
  const opening = useHeldCommand({
    key: JSON.stringify(queryKey),
    async send({ other, conversation_id }: ConnectionRow, isCurrent) {
      const { context_type: target_context_type, context_id: target_context_id } = other;
      const reply = await chatService.openContextConversation(
        { ...actor(), target_context_type, target_context_id },
        { expectedAccountId, assertCurrent: assertWhile(isCurrent, 'CHAT_OPEN_RETIRED') },
      );
      // A row that already carries a conversation id must get that same id back. Without one, the
      // id in the reply is accepted if the rest of the receipt fits.
      return validateChatOpenReceipt(reply, actor(), other, conversation_id ?? undefined);
    },
    // Two people have one conversation, however often it is opened.
    isRefusal: () => true,
    onSettled(outcome) {
      // The conversation exists by now, but the page may no longer be in a state to go there. In
      // that case nothing is said and no toast appears.
      if (outcome.end === 'done') {
        if (canAct()) options.onOpened(outcome.reply);
        return;
      }
      toast.error('Impossibile aprire la chat. Riprova.', { id: 'connection-chat' });
      // The connection may have ended meanwhile.
      if ('error' in outcome && isDefinitiveError(outcome.error)) void query.refetch();
    },
  });

  // The order decides. An opening hides the ready list, and pages already loaded win over a
  // failure, so a later page that fails leaves the phase at 'ready'.
  function phaseNow(): ConnectionSearch['phase'] {
    if (!search) return 'idle';
    if (opening.held) return 'opening';
    if (pages) return 'ready';
    return hasFailed ? 'error' : 'loading';
  }
  const phase = phaseNow();
  // Pages can overlap when connections change between two reads. The Map below keeps one row for
  // each key, at its first place but with its latest content: A, B followed by B2, C becomes A,
  // B2, C.
  const rows = pages?.flatMap(({ items }) => items) ?? [];
  return {
    phase,
    items: [...new Map(rows.map((row) => [conversationKey(row.other), row])).values()],
    more,
    busyKey: opening.held && conversationKey(opening.held.other),
    onOpen(connection) {
      // In every phase but 'ready' a click is ignored, which also stops a second opening while one
      // is held.
      if (phase === 'ready' && canAct()) void opening.give(connection);
    },
    busy,
    onRetry: () => void query.refetch(),
  };
}
