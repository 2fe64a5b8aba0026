import type { PreferenceState } from '#features/chat/sync/preference.controller.ts';
import type { ChatView } from '#features/chat/sync/useChatViewSession.ts';
import { Button } from '#ui/commands/Button.tsx';
import { BusyIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';

interface ChatNoticesProps {
  view: ChatView;
  command: PreferenceState;
  /** The address names a conversation that this context cannot open. */
  isRefused: boolean;
}

const unavailable = 'Chat non disponibile.';
const phaseTexts = {
  waiting: 'Preparazione profilo…',
  connecting: 'Connessione alla chat…',
  loading: 'Aggiornamento conversazioni…',
  ready: 'Chat aggiornata',
  paused: 'Chat in pausa',
  denied: unavailable,
  error: unavailable,
};

export const isDown = ({ phase, isShown, isReconnecting }: ChatView) =>
  !isShown && phase !== 'paused' && (phase === 'denied' || isReconnecting);

/** Failures that somebody has to deal with. They stand above the chat and push it down. */
export function ChatNotices({ view, command, isRefused }: ChatNoticesProps) {
  return (
    <div className="grid shrink-0 gap-2 px-3 *:first:mt-2 *:last:mb-2 md:px-0">
      {isDown(view) && (
        <ErrorBox unasked retryLabel="Riprova chat" onRetry={view.retry}>
          {unavailable}
        </ErrorBox>
      )}
      {isRefused && view.isShown && (
        <Note role="alert" tone="amber">
          Conversazione non disponibile per il profilo attivo.
        </Note>
      )}
      {command.phase === 'idle' && command.isMissed && (
        <ErrorBox>La modifica non è stata salvata. Puoi riprovare.</ErrorBox>
      )}
      {command.phase === 'error' && (
        <ErrorBox retryLabel="Verifica conversazioni" onRetry={() => view.refresh('mutation')}>
          {command.denied ? 'Conversazioni non disponibili.' : 'Aggiornamento non confermato.'}
        </ErrorBox>
      )}
    </div>
  );
}

interface ChatStatusProps {
  view: ChatView;
  isConversationOpen: boolean;
}

/**
 * It comes and goes by itself, so it takes its room below the list, where no row moves. An open
 * conversation says it in its own header.
 */
export function ChatStatus({ view, isConversationOpen }: ChatStatusProps) {
  const { phase, isShown, isReconnecting } = view;
  const isRecovering = isShown && isReconnecting;
  if (isDown(view)) return null;
  // Every message brings a re-read, of which a screen reader need not speak.
  const status = isRecovering ? 'Riconnessione della chat…' : phaseTexts[isShown ? 'ready' : phase];
  const isVisible = !isConversationOpen && (isRecovering || phase === 'paused');
  return (
    <div
      className={
        isVisible
          ? 'flex min-h-11 shrink-0 items-center justify-center gap-2 text-xs text-muted'
          : 'sr-only'
      }
    >
      {isVisible && isRecovering && <BusyIcon className="size-4 animate-spin" />}
      <output>{status}</output>
      {isVisible && isRecovering && (
        <Button data-retry size="sm" variant="plain" onClick={view.retry}>
          Riprova chat
        </Button>
      )}
    </div>
  );
}
