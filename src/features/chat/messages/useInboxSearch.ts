import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ConnectionSearchProps } from '#features/chat/inbox/ConnectionResults.tsx';
import {
  type ChatConnectionSearch,
  type ConnectionSearchState,
  createChatConnectionSearch,
} from '#features/chat/inbox/connectionSearch.controller.ts';
import { connectionQuery } from '#features/chat/inbox/connectionSearch.records.ts';
import type { ConversationFilter } from '#features/chat/inbox/inbox.records.ts';
import type { MessagesPageRuntime } from './messages.records.ts';

/** The filter of the inbox, or its search among conversations and connections: never both. */
export function useInboxSearch(runtime: MessagesPageRuntime, canAct: () => boolean) {
  const [activeFilter, setFilter] = useState<ConversationFilter>('all');
  const [searchQuery, setQuery] = useState<string | null>(null);
  const latest = useStable({
    canAct,
    onOpened(conversationId: string) {
      setQuery(null);
      runtime.navigation.onSelected(conversationId);
    },
  });
  const [found, connections] = useController<ConnectionSearchState, ChatConnectionSearch>(
    () => createChatConnectionSearch({ ...runtime, ...latest }),
    String(runtime.scope.isReady),
  );
  const query = connectionQuery(searchQuery ?? '');
  useEffect(() => {
    void connections.search(query);
  }, [connections, query]);

  const connectionSearch: ConnectionSearchProps = {
    ...found,
    // Until the first page is asked for, the list must not say that there is nothing.
    phase: query && found.phase === 'idle' ? 'loading' : found.phase,
    onOpen: ({ id }) => void connections.open(id),
    onRetry: () => void connections.search(query),
    onMore: () => void connections.loadMore(),
  };
  return {
    activeFilter,
    searchQuery,
    connectionSearch,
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
