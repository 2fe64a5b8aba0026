import type { QueryClient } from '@tanstack/react-query';
import type { ScopeRef } from '#core/identity/scope.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import {
  bindChatQueryCache,
  type ChatCacheBinding,
  type ChatSource,
} from './cacheBinding.controller.ts';
import type { ChatSnapshot } from './chat.records.ts';
import { isNavigation, type RefreshRequest } from './reconciliation.controller.ts';
import { isChatDenied, requireReadyScope } from './services.records.ts';

export type ChatPhase =
  'waiting' | 'connecting' | 'loading' | 'ready' | 'paused' | 'denied' | 'error';

export interface ChatViewState {
  phase: ChatPhase;
  /** The cache holds a snapshot that may be shown. Re-reads and outages do not change that. */
  isShown: boolean;
  /** From a failure until the next snapshot, through all attempts between. */
  isReconnecting: boolean;
  /** A conversation that the last read asked for and did not find. */
  missingId: string | null;
}

export const unconnectedView: ChatViewState = {
  phase: 'connecting',
  isShown: false,
  isReconnecting: false,
  missingId: null,
};

interface ViewSessionOptions {
  service: ChatSource;
  queryClient: QueryClient;
  scope: ScopeRef;
  accountId: string;
  conversationId?: string | null;
  onState(state: ChatViewState): void;
  onPresentationSnapshot?(snapshot: ChatSnapshot): void;
  /** Whether the chat may stay in a page that is hidden. */
  canKeepSessionView?(): boolean;
}

const longestPauseMs = 30_000;
const retryDelay = (failures: number) => Math.min(1000 * 2 ** failures, longestPauseMs);

/** Keeps the chat current while its page can be seen, and finds back to it after any failure. */
export function createChatViewSession(options: ViewSessionOptions) {
  const { service, queryClient, accountId } = options;
  const scope = requireReadyScope(options.scope, 'READY_CHAT_VIEW_REQUIRED', accountId, service);
  const listening = new AbortController();
  let state = unconnectedView;
  /** After its end it may still hold a snapshot for the next one. */
  let binding: ChatCacheBinding | null = null;
  let isBound = false;
  let openId = options.conversationId ?? null;
  let readId: string | null = null;
  let isPageHidden = false;
  let wasKept = false;
  let isBehind = false;
  let failures = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let outcome = Promise.withResolvers<boolean>();

  const mayRun = () => !isPageHidden && isDocumentVisible();
  const canKeep = () => options.canKeepSessionView?.() === true;
  const isReading = () => state.phase === 'connecting' || state.phase === 'loading';

  function report(phase: ChatPhase, change?: Partial<ChatViewState>): void {
    state = { ...state, ...change, phase, isShown: binding?.hasSnapshot === true };
    options.onState(state);
    if (isReading()) return;
    outcome.resolve(phase === 'ready');
    outcome = Promise.withResolvers();
  }

  function fail(error: unknown): void {
    clearTimeout(retryTimer);
    if (!error || isChatDenied(error)) return report('denied', { isReconnecting: false });
    retryTimer = setTimeout(() => {
      failures += 1;
      refresh({ reason: 'resume' });
    }, retryDelay(failures));
    report('error', { isReconnecting: true });
  }

  function teardown(retainPresentation: boolean): void {
    clearTimeout(retryTimer);
    isBound = false;
    binding?.stop({ retainPresentation });
  }

  function start(): void {
    if (listening.signal.aborted) return;
    teardown(true);
    if (!mayRun()) return report('paused');
    isBehind = false;
    try {
      binding = bindChatQueryCache(service, {
        queryClient,
        accountId,
        scope,
        openId,
        canKeepSessionView: () => mayRun() || canKeep(),
        onSnapshot(snapshot, { askedId }) {
          clearTimeout(retryTimer);
          failures = 0;
          readId = askedId;
          options.onPresentationSnapshot?.(snapshot);
          const isFound = snapshot.conversations.some(({ id }) => id === askedId);
          report('ready', { isReconnecting: false, missingId: isFound ? null : askedId });
        },
        onError: fail,
        onStop(reason) {
          if (!isBound) return;
          isBound = false;
          fail(reason);
        },
      });
      isBound = true;
      report('connecting');
    } catch (error) {
      fail(error);
    }
  }

  function refresh({ open_conversation_id = openId, reason }: RefreshRequest): void {
    openId = open_conversation_id;
    if (!mayRun()) {
      isBehind = true;
    } else if (!isBound) {
      if (state.phase !== 'denied') start();
    } else if (!isNavigation(reason) || state.phase !== 'ready' || readId !== openId) {
      isBehind = false;
      report('loading');
      binding?.refresh({ open_conversation_id, reason });
    }
  }

  function onPageChange(): void {
    // What was kept through an absence for which nobody vouches any more is read from nothing.
    if (wasKept && !canKeep()) teardown(false);
    wasKept = !mayRun() && canKeep();
    if (mayRun()) {
      if (!isBound) return start();
      binding?.join();
      if (isBehind || state.phase !== 'ready') refresh({ reason: 'resume' });
    } else if (!wasKept) {
      teardown(false);
      report('paused');
    }
  }

  const { signal } = listening;
  const onTransition = ({ type }: Event) => {
    isPageHidden = type === 'pagehide';
    onPageChange();
  };
  const onOnline = () => {
    if (!mayRun()) return;
    // Whatever could not be sent meanwhile waits for the end of this.
    state = { ...state, isReconnecting: state.isShown || state.isReconnecting };
    start();
  };
  document.addEventListener('visibilitychange', onPageChange, { signal });
  window.addEventListener('pagehide', onTransition, { signal });
  window.addEventListener('pageshow', onTransition, { signal });
  window.addEventListener('online', onOnline, { signal });
  // Some networks never let a live channel through: others' messages would not show for minutes.
  const readingAlone = setInterval(() => {
    // A read under way would have to begin anew, and a failed one is tried again anyway.
    if (state.phase === 'ready' && binding?.isCutOff()) refresh({ reason: 'resume' });
  }, longestPauseMs);
  start();

  return Object.freeze({
    refresh,
    retry: start,
    /** Waits for the read that is under way, and tells whether the chat is current. */
    settled: async () => (isReading() ? outcome.promise : state.phase === 'ready'),
    stop() {
      listening.abort();
      clearInterval(readingAlone);
      teardown(false);
      outcome.resolve(false);
    },
  });
}

export type ChatViewSession = ReturnType<typeof createChatViewSession>;
