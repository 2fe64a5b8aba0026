/*
 * Puts together the messages page: the inbox list, the open conversation, the notices around them
 * and the question before a deletion. The address decides which conversation is open; useShownChat
 * turns it into a selection and a snapshot, which go down to the list and the chat window. Row
 * commands and the search for connections run beside it, and either one blocks the list while it
 * is busy. From all this the page works out when it is at rest and when it can be presented, and
 * tells the shell.
 */
import { Suspense, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { chatDeletionQuestion } from '#features/chat/actions/deletion.records.ts';
import { ChatWindow } from '#features/chat/conversation/ChatWindow.tsx';
import { ConversationListLayout } from '#features/chat/inbox/ConversationListLayout.tsx';
import { isDisconnected } from '#features/chat/inbox/inbox.records.ts';
import { useUnsentMessages } from '#features/chat/outbox/useUnsentMessages.ts';
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import { Confirm } from '#ui/overlays/Confirm.tsx';
import { ChatNotices, ChatStatus, isDown } from './ChatNotices.tsx';
import type { MessagesPageRuntime } from './messages.records.ts';
import { useInboxCommand } from './useInboxCommand.ts';
import { useInboxSearch } from './useInboxSearch.ts';
import { useShownChat } from './useShownChat.ts';

/** The shell mounts it anew for another account or context. */
export default function MessagesPage({ runtime }: { runtime: MessagesPageRuntime }) {
  const { scope, navigation, routeActive, presentationKey, onPresentationReady } = runtime;
  const chat = useShownChat(runtime);
  const { view, conversations, selectedId, snapshot, isRefused, isWorking, isOpening } = chat;
  // Asked while rendering too, so it cannot be a stable function.
  const canAct = () => routeActive && runtime.isInteractive() && isDocumentVisible();
  // A company whose role is not an acting one can read but not act: row actions are disabled and
  // the connection search is taken away below.
  const isReadOnly = scope.context_type === 'company' && !isActingRole(scope.role);
  const command = useInboxCommand(runtime, view, conversations, canAct);
  const search = useInboxSearch(runtime, canAct);
  const unsent = useUnsentMessages(runtime, conversations, selectedId);
  /** As it stood in the list when the question was asked. */
  const [deleting, setDeleting] = useState<ConversationSummary | null>(null);
  const { onChanged } = useStable({ onChanged: () => view.refresh('mutation') });

  // A command refused as denied hides the list as well, since the rows on screen may no longer
  // belong to what this profile can see.
  const isListed = view.isShown && !(command.state.phase === 'error' && command.state.denied);
  // Any phase but 'idle' blocks, 'error' included, so after a failed command the rows stay locked
  // until its state returns to idle.
  const isBlocked = command.state.phase !== 'idle' || search.connectionSearch.phase === 'opening';
  // The question closes by itself when its conversation leaves the inventory or when another one
  // is opened, even though deleting still holds the old summary.
  const isAsking = !selectedId && conversations.some(({ id }) => id === deleting?.id);
  // At rest means the list is shown and current, with no conversation open or opening, no command
  // pending and no question on screen. Parking, manual refresh and presentation of the bare list
  // all depend on it.
  const isAtRest = isListed && isWorking && !selectedId && !isOpening && !isBlocked && !isAsking;

  useParkable(runtime.canParkRef, isAtRest);
  useManualRefreshTarget({
    targetRef: runtime.manualRefreshRef,
    key: runtime.manualRefreshKey,
    enabled: routeActive && isAtRest && search.searchQuery === null,
    isCurrent: canAct,
    // The promise returned is that of the view settling, so whoever pulled to refresh waits for
    // the read and not merely for its start.
    refresh() {
      view.refresh('manual');
      return view.settled();
    },
  });

  // Nothing else tells an open conversation that its reader has another role by now.
  const hasLostRole =
    scope.context_type === 'company' &&
    !isReadOnly &&
    snapshot?.can_message === false &&
    !(chat.summary && isDisconnected(chat.summary));
  // Keeps the callback out of the dependencies below: the renewal is asked for when hasLostRole
  // turns true, not again whenever the shell passes a new function.
  const renewRole = useEffectEvent(runtime.onContextsChanged);
  useEffect(() => {
    if (hasLostRole) renewRole();
  }, [hasLostRole]);

  // While the chat is working, an open conversation waits for its snapshot and the list waits
  // until it is at rest. When it is not working, or the conversation is refused, there is nothing
  // to wait for and the page shows its notice.
  const isPresentable = !isWorking || isRefused || (selectedId ? !!snapshot : isAtRest);
  // A layout effect runs before the browser paints. presentationKey is a dependency so that each
  // new wait of the shell is answered, even if the page was presentable all along.
  useLayoutEffect(() => {
    if (presentationKey && routeActive && isPresentable) onPresentationReady();
  }, [presentationKey, routeActive, isPresentable, onPresentationReady]);

  return (
    <section
      aria-label="Conversazioni"
      data-page-name="Messaggi"
      data-persistent-page-ready={view.isShown}
      data-page-down={isDown(view)}
      data-ui-navigation-ready={view.isShown || !isWorking}
      className="flex h-full min-h-0 flex-col"
    >
      <ChatNotices view={view} command={command.state} isRefused={isRefused} />
      <div className="min-h-0 grow">
        {isOpening ? (
          <output className="grid h-full place-items-center text-muted">
            Apertura conversazione…
          </output>
        ) : (
          <ConversationListLayout
            showConversation={selectedId !== null}
            listProps={{
              ...search,
              ...(isReadOnly && { connectionSearch: undefined }),
              conversations: isListed ? conversations : [],
              unsent,
              status: isListed ? 'ready' : isWorking && !view.isShown ? 'loading' : 'unavailable',
              activeIdentity: scope,
              selectedId,
              busyConversationId: command.busyId,
              selectionDisabled: isBlocked,
              actionsDisabled: isBlocked || isReadOnly || selectedId !== null,
              // Only the deletion is asked about first; the other actions run at once.
              onAction(conversation, action) {
                if (action === 'delete_for_me') setDeleting(conversation);
                else command.run(conversation.id, action);
              },
            }}
          >
            {selectedId && (
              <ChatWindow
                key={selectedId}
                backLabel="Torna alle conversazioni"
                onBack={navigation.onClose}
                onProfile={navigation.onProfile}
                runtime={{
                  ...runtime,
                  conversationId: selectedId,
                  conversationSummary: chat.summary,
                  conversations,
                  snapshot,
                  ready: isListed && snapshot !== null,
                  presentationReady: isListed && snapshot !== null,
                  isReconnecting: view.isReconnecting,
                  // Offline it is only late, and its header says so.
                  unavailable: !snapshot && view.phase === 'denied',
                  isReadOnly,
                  isInteractive: canAct,
                  onChanged,
                }}
              />
            )}
          </ConversationListLayout>
        )}
      </div>
      <ChatStatus view={view} isConversationOpen={selectedId !== null} />
      <Suspense>
        <Confirm
          open={isAsking}
          title="Eliminare questa conversazione per te?"
          text="La cronologia sarà rimossa per il profilo attivo. Gli altri partecipanti conserveranno i loro messaggi."
          confirm="Elimina per me"
          tone="red"
          {...chatDeletionQuestion(scope)}
          onClose={() => setDeleting(null)}
          onConfirm={() => {
            // Clearing the state does not change deleting within this render, so the next line
            // still has the summary the question was about and hands it to the command.
            setDeleting(null);
            if (deleting) command.run(deleting.id, 'delete_for_me', deleting);
          }}
        />
      </Suspense>
    </section>
  );
}
