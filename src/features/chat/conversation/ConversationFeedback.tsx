/*
 * Turns the state of a conversation's commands into short notices: red alerts for what failed, a
 * muted line for messages waiting on the network, and pills for work in progress. The component
 * keeps no state; it reads the state, commands and history from the conversation object and
 * derives the notices again at each render. The conditions are independent, so several alerts can
 * stand together. Failure draws each alert, and refusalText words the one for a refused message.
 */
import { errorStatus } from '#core/data/errors.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorIcon } from '#ui/icons.ts';
import type { Conversation } from './useConversation.ts';

interface FailureProps {
  children: string;
  /**
   * Left out where pressing again is no answer; the alert then has no button. With disabled set
   * the button stays visible but cannot be pressed.
   */
  retry?: { label: string; disabled?: boolean; onClick(): void };
}

function Failure({ children, retry }: FailureProps) {
  return (
    <div className="flex min-h-11 items-center gap-2 rounded-lg bg-red-tint py-1 pr-1 pl-3 text-xs text-red-ink">
      <ErrorIcon className="size-4 shrink-0" />
      <p role="alert" className="grow">
        {children}
      </p>
      {retry && (
        <Button
          data-retry
          size="sm"
          variant="outline"
          disabled={retry.disabled}
          onClick={retry.onClick}
        >
          {retry.label}
        </Button>
      )}
    </div>
  );
}

/**
 * Called when send.status is 'refused'. The two statuses with a cause the reader can act on get
 * their own text; anything else falls to the last line, so 413 names the attachment, while 422
 * gives the general refusal.
 */
function refusalText(error: unknown): string {
  const status = errorStatus(error);
  if (status === 413) return 'Messaggio non inviato: l’allegato è troppo grande.';
  if (status === 403) return 'Messaggio non inviato: non puoi scrivere in questa conversazione.';
  return 'Messaggio non inviato: il testo o ciò che hai allegato non è stato accettato.';
}

interface FeedbackProps {
  conversation: Conversation;
  /**
   * Shown only while the conversation is live, unlike the other failures, which come from its own
   * state.
   */
  actionFailed: boolean;
}

/** What the commands of the conversation are doing, and what can be done when one failed. */
export function ConversationFeedback({ conversation, actionFailed }: FeedbackProps) {
  const { state, commands, runtime, history, live, verified, canMessage } = conversation;
  const { send, preference } = state;
  // A failed hide is reported only while the message is still among the loaded ones. Once it has
  // left the history the notice goes too, even if state.hide still says 'failed'.
  const isStillThere = history.messages.some(({ id }) => id === state.hiddenId);
  return (
    <>
      {live && actionFailed && <Failure>Azione messaggio non disponibile.</Failure>}
      {state.receiptsFailed && (
        <Failure retry={{ label: 'Riprova ricevute', onClick: commands.retryReceipts }}>
          Conferma di ricezione non riuscita.
        </Failure>
      )}
      {state.hide === 'failed' && isStillThere && (
        <Failure>Eliminazione non confermata. Riprova.</Failure>
      )}
      {send.status === 'refused' && <Failure>{refusalText(send.error)}</Failure>}
      {send.status === 'unknown' && (
        <Failure
          retry={{
            label: 'Riprova invio',
            disabled: !canMessage,
            // Not awaited: the notice follows send.status, so it changes when the state does and
            // not when this call returns.
            onClick: () => void commands.retrySending(),
          }}
        >
          {send.waiting.every(({ state }) => state === 'waiting')
            ? 'Invio non confermato.'
            : 'Non ancora inviato.'}
        </Failure>
      )}
      {preference.phase === 'idle' && preference.isMissed && (
        <Failure>La modifica non è stata salvata. Puoi riprovare.</Failure>
      )}
      {preference.phase === 'error' && (
        <Failure
          retry={{ label: 'Verifica preferenze', disabled: !verified, onClick: runtime.onChanged }}
        >
          Esito delle preferenze non confermato.
        </Failure>
      )}
      {send.status === 'idle' && send.waiting.length > 0 && (
        <output className="text-center text-xs text-muted">In attesa della rete</output>
      )}
      <output className="ql-chat-progress">
        {send.status === 'sending' && <span className="ql-chat-pill">Invio in corso…</span>}
        {preference.phase === 'sending' && (
          <span className="ql-chat-pill">Aggiornamento preferenze…</span>
        )}
      </output>
    </>
  );
}
