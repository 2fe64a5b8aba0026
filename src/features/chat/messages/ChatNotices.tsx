import type { PreferenceState } from '#features/chat/sync/preference.controller.ts';
import type { ChatView } from '#features/chat/sync/useChatViewSession.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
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

export function ChatNotices({ view, command, isRefused }: ChatNoticesProps) {
  const { phase, isShown, isReconnecting } = view;
  const isPaused = phase === 'paused';
  const isDown = !isShown && !isPaused && (phase === 'denied' || isReconnecting);
  const isRecovering = isShown && isReconnecting;
  // Every message brings a re-read, of which a screen reader need not speak.
  const status = isRecovering ? 'Riconnessione della chat…' : phaseTexts[isShown ? 'ready' : phase];
  return (
    <div className="grid shrink-0 gap-2 px-3 *:first:mt-2 *:last:mb-2 md:px-0">
      {isDown ? (
        <ErrorBox unasked retryLabel="Riprova chat" onRetry={view.retry}>
          {unavailable}
        </ErrorBox>
      ) : (
        <div
          className={cx(
            isRecovering || isPaused
              ? 'flex min-h-9 items-center justify-center gap-2 text-xs text-muted'
              : 'sr-only',
          )}
        >
          {isRecovering && <BusyIcon className="size-4 animate-spin" />}
          <output>{status}</output>
          {isRecovering && (
            <Button size="sm" variant="plain" onClick={view.retry}>
              Riprova chat
            </Button>
          )}
        </div>
      )}
      {isRefused && isShown && (
        <Note role="alert" tone="amber">
          Conversazione non disponibile per il profilo attivo.
        </Note>
      )}
      {command.phase === 'error' && (
        <ErrorBox retryLabel="Verifica conversazioni" onRetry={() => view.refresh('mutation')}>
          {command.denied ? 'Conversazioni non disponibili.' : 'Aggiornamento non confermato.'}
        </ErrorBox>
      )}
    </div>
  );
}
