/*
 * Searches the accepted connections page by page and opens a conversation with one of them,
 * publishing each step as a snapshot. Searches, further pages and openings share one latest
 * marker, so starting any of them makes the reply to an earlier one be ignored. A reply is checked
 * against its question before it reaches the state, and a failure becomes a phase and a false
 * result.
 */
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { checkReply } from '#core/data/exact.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { validateChatOpenReceipt } from '#features/chat/open/chatOpen.controller.ts';
import { type ChatService, requireReadyScope } from '#features/chat/sync/services.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import {
  connectionPage,
  connectionPageSize,
  connectionQuery,
  type ConnectionRow,
} from './connectionSearch.records.ts';
import { conversationKey } from './inbox.records.ts';

export interface ConnectionSearchState {
  /**
   * Both loadMore and open require 'ready', so after 'error' only a new search leads on.
   */
  phase: 'idle' | 'loading' | 'ready' | 'error' | 'opening';
  items: readonly ConnectionRow[];
  hasMore: boolean;
  /** The next page did not come; what was found before stays. */
  moreFailed?: boolean;
  /** Whose conversation is being opened. */
  busyKey?: string | null;
}

interface SearchOptions {
  networkService: Pick<NetworkService, 'getContextNetwork'>;
  chatService: Pick<ChatService, 'openContextConversation'>;
  accountId: string;
  scope: ScopeRef;
  /** Asked before a conversation is opened, and again before the page goes there. */
  canAct(): boolean;
  onOpened(conversationId: string): void;
}

const nothing = { items: [], hasMore: false } as const;

/** Finds somebody to write to among the accepted connections. No operation rejects. */
export function createChatConnectionSearch(options: SearchOptions) {
  const { networkService, chatService, accountId: expectedAccountId, canAct, onOpened } = options;
  const state = createSnapshot<ConnectionSearchState>({ phase: 'idle', ...nothing });
  const latest = createLatest();
  // Called for each request and again when its reply is checked, so the scope is read at that
  // moment. The calls sit inside try blocks, which catch whatever it throws.
  const actor = () =>
    requireReadyScope(options.scope, 'READY_CONNECTION_SEARCH_REQUIRED', expectedAccountId);
  // Set by search alone; loadMore sends it again, so later pages answer the same question.
  let query = '';
  let nextCursor: string | undefined;

  async function load(earlier: readonly ConnectionRow[], cursor?: string): Promise<boolean> {
    const isLatest = latest.begin();
    state.publish({ phase: 'loading', items: earlier, hasMore: false });
    try {
      const question = { search: query, limit: connectionPageSize, cursor, include_summary: false };
      const reply: unknown = await networkService.getContextNetwork(
        { ...actor(), view: 'accepted', ...question },
        { expectedAccountId, assertCurrent: assertWhile(isLatest, 'CHAT_SEARCH_RETIRED') },
      );
      // A newer request may have published during the wait; without this an old reply would
      // overwrite its rows.
      if (!isLatest()) return false;
      const rule = connectionPage(actor(), query, cursor);
      const { items, pagination } = checkReply(rule, reply, 'INVALID_CONNECTION_SEARCH');
      // A Map keeps a key's first place but its last value: rows a, b followed by a newer b and c
      // give a, newer b, c.
      const byParty = new Map(
        [...earlier, ...items].map((row) => [conversationKey(row.other), row]),
      );
      nextCursor = pagination.next_cursor ?? undefined;
      state.publish({ phase: 'ready', items: [...byParty.values()], hasMore: pagination.has_more });
      return true;
    } catch (failure) {
      if (!isLatest()) return false;
      // A failed first page or a definitive refusal empties the list. Any other failure of a later
      // page keeps the rows, and nextCursor is untouched, so loadMore asks for the same page
      // again.
      const isKept = cursor !== undefined && !isDefinitiveError(failure);
      if (isKept)
        state.publish({ phase: 'ready', items: earlier, hasMore: true, moreFailed: true });
      else state.publish({ phase: 'error', ...nothing });
      return false;
    }
  }

  async function search(typed: string): Promise<boolean> {
    query = connectionQuery(typed);
    if (query) return load([]);
    // Drops a request still on its way, which could otherwise fill the list after the field was
    // cleared.
    latest.retire();
    state.publish({ phase: 'idle', ...nothing });
    return false;
  }

  async function open(itemId: string): Promise<boolean> {
    const { phase, items } = state.getSnapshot();
    const item = items.find(({ id }) => id === itemId);
    // The phase turns to 'opening' before the first await, so a second press stops here and sends
    // nothing.
    if (phase !== 'ready' || !item || !canAct()) return false;
    const isLatest = latest.begin();
    const { other, conversation_id } = item;
    state.patch({ phase: 'opening', busyKey: conversationKey(other) });
    try {
      const reply = await chatService.openContextConversation(
        {
          ...actor(),
          target_context_type: other.context_type,
          target_context_id: other.context_id,
        },
        { expectedAccountId, assertCurrent: assertWhile(isLatest, 'CHAT_OPEN_RETIRED') },
      );
      if (!isLatest()) return false;
      const id = validateChatOpenReceipt(reply, actor(), other, conversation_id ?? undefined);
      state.patch({ phase: 'ready', busyKey: null });
      if (!canAct()) return false;
      onOpened(id);
      return true;
    } catch {
      // A failed opening also drops the rows found.
      if (isLatest()) state.publish({ phase: 'error', ...nothing });
      return false;
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    search,
    async loadMore(): Promise<boolean> {
      const { phase, items, hasMore } = state.getSnapshot();
      return phase === 'ready' && hasMore && load(items, nextCursor);
    },
    open,
    dispose() {
      // Comes before the clearing, so that a late reply does not publish into the cleared state.
      latest.retire();
      state.clear();
    },
  });
}

export type ChatConnectionSearch = ReturnType<typeof createChatConnectionSearch>;
