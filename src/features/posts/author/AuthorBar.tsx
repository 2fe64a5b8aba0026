/*
 * Shows the shortcuts beside the author of a post: one to their Reels and, on other people's
 * posts, one to connect or chat. The connection and the latest request are turned into a single
 * command, which gives the button its icon, label and act. Both shortcuts share one overlay state,
 * so starting a view in one replaces what the other showed. Since requests and chats end later
 * than the press, each keeps the check that `overlay.start` returned and asks it before closing
 * anything.
 */
import { useSyncExternalStore } from 'react';
import { useNavigate } from 'react-router';
import type { IsCurrent } from '#core/data/currency.ts';
import { isBackendOutage } from '#core/data/errors.ts';
import { createLazyPart } from '#core/page/lazyPart.ts';
import { conversationPath, type ProfileTarget } from '#core/routing/paths.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';
import { type ChatOpener, createChatOpenCommand } from '#features/chat/open/chatOpen.controller.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { cx } from '#ui/cx.ts';
import { ConnectIcon, MessagesIcon, PeopleIcon, RetryIcon, TimeIcon } from '#ui/icons.ts';
import { type AuthorCommand, authorCommandFor } from './author.records.ts';
import type { ReelRuntime } from './authorReels.adapter.ts';
import { useAuthorConnection, useAuthorShortcutRefresh } from './useAuthorConnection.ts';
import { useAuthorOverlay } from './useAuthorOverlay.ts';

/**
 * Imported on demand, so the Reels code is loaded only for a runtime that can play them.
 */
const useAuthorReels = createLazyPart(() => import('./AuthorReels.tsx'));

interface AuthorBarProps {
  runtime: EphemeralRuntime;
  target: ProfileTarget;
  author: { name?: string | null };
  isOwn: boolean;
  /** The card is on screen: only then is anything read for it. */
  isSeen: boolean;
  isCurrent: IsCurrent;
  chatService?: ChatOpener | null;
  scope: ScopeRef;
  accountId: string | null | undefined;
}

const icons = {
  retry: RetryIcon,
  waiting: TimeIcon,
  message: MessagesIcon,
  network: PeopleIcon,
  connect: ConnectIcon,
};

export default function AuthorBar(props: AuthorBarProps) {
  const { runtime, target, author, isOwn, isSeen, isCurrent } = props;
  const overlay = useAuthorOverlay(runtime);
  // The same condition backs the cast to `ReelRuntime` below. Until the part has loaded this is
  // undefined and no Reels button is drawn.
  const Reels = useAuthorReels(runtime.media !== null)?.default;
  useAuthorShortcutRefresh(runtime);
  return (
    <>
      {Reels && (
        <Reels
          runtime={runtime as ReelRuntime}
          {...{ target, isSeen, isCurrent, overlay }}
          authorName={author.name}
        />
      )}
      {!isOwn && <ConnectionButton {...props} overlay={overlay} />}
      {overlay.view?.kind === 'opening' && (
        <p role="status" className="ql-post-shortcut-feedback">
          Apertura…
        </p>
      )}
      {overlay.view?.kind === 'chat-error' && (
        <p role="alert" className="ql-post-shortcut-feedback">
          Chat non disponibile: serve una connessione accettata.
        </p>
      )}
      {overlay.view?.kind === 'chat-silent' && (
        <p role="alert" className="ql-post-shortcut-feedback">
          Impossibile aprire la chat. Riprova.
        </p>
      )}
    </>
  );
}

type Overlay = ReturnType<typeof useAuthorOverlay>;

function ConnectionButton(props: AuthorBarProps & { overlay: Overlay }) {
  const { runtime, target, isSeen, isCurrent, chatService, scope, accountId, overlay } = props;
  const { connectionRequests } = runtime;
  const navigate = useNavigate();
  // The two functions are handed over without their object, so they must work without `this`.
  const request = useSyncExternalStore(
    connectionRequests.subscribe,
    connectionRequests.getSnapshot,
  );
  const { connection, last, hasFailed, retry, invalidate } = useAuthorConnection(
    runtime,
    target,
    isSeen,
  );
  const canChat = Boolean(chatService?.openContextConversation);
  // Built from `last` and not from `connection`, so the button keeps its icon and label while the
  // connection is read again. `connection` decides further down whether it may be pressed.
  const command = authorCommandFor({ target, request, connection: last, hasFailed, canChat });

  // Serves a first request and the check of an unconfirmed one alike. `invalidate` comes before
  // the check of the overlay, so a failed request has the connection read again even if the view
  // has changed meanwhile.
  async function connect(): Promise<void> {
    const isOpen = overlay.start({ kind: 'opening' });
    const isAsked = await connectionRequests.request(target);
    // A request that went through is read again by itself.
    if (!isAsked) invalidate();
    // Another view may have taken over during the wait. Going on would close it or cover it with
    // an old error.
    if (!isOpen()) return;
    if (isAsked) overlay.close();
    else overlay.start({ kind: 'connection-error' });
  }

  // Failure arrives through `onState`, which puts an error view in the place of `opening`. The
  // last line relies on this: `isOpen` belongs to the replaced view, so the error message is not
  // closed along with it.
  async function openChat(): Promise<void> {
    // Taken before all other work, so `waitedMs` covers the whole wait from the press to the
    // change of page.
    const pressedAt = performance.now();
    const isOpen = overlay.start({ kind: 'opening' });
    const command = createChatOpenCommand({
      service: chatService,
      accountId,
      scope,
      target,
      // Asked by the command, so that a chat is not opened for a view that was replaced or a card
      // that is no longer current.
      canAct: () => isOpen() && isCurrent(),
      onState({ phase, failure }) {
        if (phase !== 'error') return;
        invalidate();
        // An outage asks the reader to try again. Any other failure is told as a missing accepted
        // connection, which is why the connection is read again first.
        overlay.start({ kind: isBackendOutage(failure) ? 'chat-silent' : 'chat-error' });
      },
      onOpened(conversationId) {
        const path = conversationPath(conversationId);
        const chatOrigin = contextScopeKey(accountId, scope);
        const waitedMs = performance.now() - pressedAt;
        if (path) void navigate(path, { state: { chatOrigin, waitedMs } });
      },
    });
    await command.open();
    // Also for whoever left Home meanwhile: it would still be opening when they come back.
    if (isOpen()) overlay.close();
  }

  // The type demands an entry for each act, so a new one in `AuthorCommand` does not compile until
  // it is handled here.
  const acts: Record<NonNullable<AuthorCommand['act']>, () => void> = {
    verify: () => void connect(),
    connect: () => void connect(),
    message: () => void openChat(),
    answer: () => void navigate('/Network'),
    retry,
  };
  // Stands below all hooks, since React needs them to run in the same order on each render.
  if (!command) return null;
  const { act, icon, label, title } = command;
  const Icon = icons[icon];
  // What was known last is shown while it is read again, but nobody acts on it.
  const isResting = !act || (!connection && act !== 'verify' && act !== 'retry');
  const isOpening = overlay.view?.kind === 'opening';
  // The doubt is shown only while the command is still to connect. Once a new reading turns it
  // into something else, the message goes without being closed.
  const isUnsure = overlay.view?.kind === 'connection-error' && act === 'connect';
  return (
    <>
      <button
        type="button"
        data-retry={icon === 'retry' || undefined}
        aria-label={label}
        title={title ?? label}
        // A disabled one would lose the focus of whoever just pressed it.
        aria-disabled={isResting || isOpening}
        className={cx('ql-press ql-post-shortcut', isResting && 'cursor-default opacity-45')}
        onClick={() => {
          // `aria-disabled` does not stop a click, so the same conditions are checked again here,
          // and `isCurrent` at the moment of the press.
          if (act && !isResting && !isOpening && isCurrent()) acts[act]();
        }}
      >
        <Icon />
      </button>
      {isUnsure && (
        <button
          type="button"
          data-retry
          aria-label="Verifica la richiesta di collegamento"
          className="ql-press ql-post-shortcut-feedback tap"
          onClick={() => void connect()}
        >
          Esito non confermato. Verifica richiesta
        </button>
      )}
    </>
  );
}
