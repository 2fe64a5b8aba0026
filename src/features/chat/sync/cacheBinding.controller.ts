import type { QueryClient } from '@tanstack/react-query';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ChatSnapshot } from './chat.records.ts';
import { clearChatQueries, prepareChatQueries, writeChatSnapshot } from './chatCache.controller.ts';
import {
  createChatReconciliation,
  type RefreshRequest,
  type SnapshotNotes,
} from './reconciliation.controller.ts';
import { type ChatSyncService, isChatDenied } from './services.records.ts';

export type ChatSource = Pick<ChatSyncService, 'syncState' | 'subscribeChatEvents'>;

interface BindingOptions {
  queryClient: QueryClient;
  scope: ProfileTarget;
  accountId: string;
  openId?: string | null;
  /** Whether what was read may stay in the cache while nothing keeps it current. */
  canKeepSessionView(): boolean;
  onSnapshot(snapshot: ChatSnapshot, notes: SnapshotNotes): void;
  onError(error: unknown): void;
  onStop(reason?: unknown): void;
}

export interface ChatCacheBinding {
  /** Account and context. */
  readonly owner: string;
  /** The cache holds what this binding read, or the one from which it took over. */
  readonly hasSnapshot: boolean;
  refresh(request: RefreshRequest): void;
  /** No hints arrive: what others do shows only when the chat is read. */
  isCutOff(): boolean;
  /** Brings back a channel that was lost. */
  join(): void;
  stop(how?: { reason?: unknown; retainPresentation?: boolean }): void;
}

const chatCacheBindings = new WeakMap<QueryClient, ChatCacheBinding>();

/** Keeps the chat of one context current in the query cache, which has one such binding at a time. */
export function bindChatQueryCache(source: ChatSource, options: BindingOptions): ChatCacheBinding {
  const { queryClient, scope, accountId, openId, canKeepSessionView } = options;
  const owner = JSON.stringify([accountId, scope.context_type, scope.context_id]);
  const acting = actingOf(options);

  prepareChatQueries(queryClient);
  const previous = chatCacheBindings.get(queryClient);
  previous?.stop({ retainPresentation: previous.owner === owner });
  let hasSnapshot = previous?.hasSnapshot === true;
  let isAlive = true;
  if (!hasSnapshot) clearChatQueries(queryClient);

  function forget(): void {
    hasSnapshot = false;
    clearChatQueries(queryClient, scope);
  }

  const reconciliation = createChatReconciliation({
    openId,
    subscribe: (onHint, watch) => source.subscribeChatEvents(onHint, { ...acting, ...watch }),
    sync: (open_conversation_id) => source.syncState({ ...acting, open_conversation_id }),
    onSnapshot(snapshot, notes) {
      writeChatSnapshot(queryClient, scope, snapshot, notes);
      hasSnapshot = true;
      options.onSnapshot(snapshot, notes);
    },
    onError(error) {
      if (isChatDenied(error)) forget();
      options.onError(error);
    },
    onStop(reason) {
      if (isAlive) binding.stop({ reason });
    },
  });

  const binding: ChatCacheBinding = Object.freeze({
    owner,
    get hasSnapshot() {
      return hasSnapshot;
    },
    refresh: reconciliation.refresh,
    isCutOff: reconciliation.isCutOff,
    join: reconciliation.join,
    stop({
      reason,
      retainPresentation = false,
    }: {
      reason?: unknown;
      retainPresentation?: boolean;
    } = {}) {
      const isRetained = hasSnapshot && retainPresentation && canKeepSessionView();
      if (!isRetained && chatCacheBindings.get(queryClient) === binding) {
        chatCacheBindings.delete(queryClient);
        forget();
      }
      if (!isAlive) return;
      isAlive = false;
      reconciliation.stop();
      options.onStop(reason);
    },
  });
  chatCacheBindings.set(queryClient, binding);
  return binding;
}
