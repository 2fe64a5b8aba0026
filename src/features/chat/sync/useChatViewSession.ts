/*
 * Ties a chat view session to the life of a React component. One layout effect creates the session
 * and stops it when account, scope or service change; a second one tells the running session about
 * another conversation. State comes back through `onState`, and snapshots also go to the
 * presentation cache as the page's saved copy. The controls reach the session through a ref, so
 * they do nothing while there is none.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useRef, useState } from 'react';
import { dayMs } from '#core/data/time.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { buildMessagesSnapshot } from './savedMessages.records.ts';
import type { ChatSnapshot } from './chat.records.ts';
import type { RefreshRequest } from './reconciliation.controller.ts';
import type { ChatSyncService } from './services.records.ts';
import {
  type ChatViewSession,
  type ChatViewState,
  createChatViewSession,
  unconnectedView,
} from './viewSession.controller.ts';

interface Binding
  extends Pick<ScreenRuntime, 'accountId' | 'scope' | 'presentationCache' | 'keepSessionView'> {
  chatSyncService: ChatSyncService;
}

const savedPage = { domain: 'messages', key: 'main' };

/** One view session for the screen, reading `conversationId` along, and the page's saved copy. */
export function useChatViewSession(binding: Binding, conversationId: string | null) {
  const { chatSyncService: service, accountId, presentationCache } = binding;
  const { isReady, context_type, context_id } = binding.scope;
  const queryClient = useQueryClient();
  const session = useRef<ChatViewSession | null>(null);
  // The JSON of the last copy written, by which an unchanged list is recognised and not written
  // again.
  const saved = useRef('');
  const [state, setState] = useState(unconnectedView);

  const latest = useStable({
    conversationId: () => conversationId,
    canKeepSessionView: () => binding.keepSessionView(),
    onState(next: ChatViewState) {
      if (next.phase === 'denied') {
        // Forgotten along with the removed copy. Otherwise the same list, if allowed again later,
        // would look already saved and never be written.
        saved.current = '';
        void presentationCache?.remove(savedPage);
      }
      setState(next);
    },
    onPresentationSnapshot(snapshot: ChatSnapshot) {
      const value = buildMessagesSnapshot(snapshot);
      const written = JSON.stringify(value);
      // An incomplete inventory gives null and ends here, leaving the earlier copy as it is.
      if (!value || !presentationCache || written === saved.current) return;
      saved.current = written;
      void presentationCache.write({ ...savedPage, value, ttlMs: dayMs });
    },
  });

  // `conversationId` is deliberately no dependency: it is read through `latest` at the start, so
  // opening another conversation does not tear down the session and its channel.
  useLayoutEffect(() => {
    if (!isReady || !accountId) return;
    const mine = createChatViewSession({
      ...latest,
      service,
      queryClient,
      accountId,
      scope: { isReady, context_type, context_id },
      conversationId: latest.conversationId(),
    });
    session.current = mine;
    return () => {
      // Cleared before the stop, so that a control used from then on finds no session; `settled`
      // then answers false.
      session.current = null;
      mine.stop();
    };
  }, [latest, service, queryClient, accountId, isReady, context_type, context_id]);

  const asked = useRef(conversationId);
  useLayoutEffect(() => {
    // On mount both are equal, since the new session has just been given this conversation.
    // Without the check it would be asked to refresh at once.
    if (asked.current === conversationId) return;
    asked.current = conversationId;
    const reason = conversationId ? 'open' : 'close';
    session.current?.refresh({ open_conversation_id: conversationId, reason });
  }, [conversationId]);

  const controls = useStable({
    refresh: (reason: RefreshRequest['reason']) => session.current?.refresh({ reason }),
    retry: () => session.current?.retry(),
    settled: async () => (await session.current?.settled()) ?? false,
  });
  // Stopping a session reports nothing, so `state` may still describe the last one. While the
  // scope is not ready it is covered by an empty, waiting view.
  const view: ChatViewState = isReady ? state : { ...unconnectedView, phase: 'waiting' };
  return { ...view, ...controls };
}

export type ChatView = ReturnType<typeof useChatViewSession>;
