/*
 * Keeps the inbox filter and search text, and feeds the text to the connection search. Changing
 * either one resets the other, and opening a conversation from here ends the search before
 * navigating.
 */
import { useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { connectionQuery } from '#features/chat/inbox/connectionSearch.records.ts';
import type { ConversationFilter } from '#features/chat/inbox/inbox.records.ts';
import { useConnectionSearch } from '#features/chat/inbox/useConnectionSearch.ts';
import type { MessagesPageRuntime } from './messages.records.ts';

/** The filter of the inbox, or its search among conversations and connections: never both. */
export function useInboxSearch(runtime: MessagesPageRuntime, canAct: () => boolean) {
  const [activeFilter, setFilter] = useState<ConversationFilter>('all');
  // Null means that no search is open, while an empty string is a search with nothing typed yet.
  // The page offers manual refresh only for null.
  const [searchQuery, setQuery] = useState<string | null>(null);
  const latest = useStable({
    canAct,
    onOpened(conversationId: string) {
      setQuery(null);
      runtime.navigation.onSelected(conversationId);
    },
  });
  return {
    activeFilter,
    searchQuery,
    connectionSearch: useConnectionSearch(
      { ...runtime, ...latest },
      connectionQuery(searchQuery ?? ''),
    ),
    onSelect: latest.onOpened,
    setActiveFilter(filter: ConversationFilter) {
      setQuery(null);
      setFilter(filter);
    },
    setSearchQuery(typed: string | null) {
      setQuery(typed);
      setFilter('all');
    },
  };
}
