/*
 * Forwards a message to one other conversation picked from a list. forwardTo prepares a copy,
 * creates a sender for the target and waits until the message has arrived or been given up.
 * `phase` decides what the sheet shows, while the `attempt` ref holds the abort controller and the
 * sender, so that retrying and unmounting can reach them. One attempt runs at a time, and a
 * failure clears it for a new choice.
 */
import { useEffect, useRef, useState } from 'react';
import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { BusyIcon, MessagesIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { ConversationSummary } from '../sync/chat.records.ts';
import { type ChatMessageSender, createChatMessageSender } from '../sync/sender.controller.ts';
import { type ForwardSource, prepareMessageForward } from './forward.controller.ts';

interface ForwardProps extends ForwardSource {
  conversations: readonly ConversationSummary[];
  /** Out of sight, it keeps the choice. */
  hidden: boolean;
  onClose(): void;
}

/**
 * The usual path is idle, preparing, sending. 'unknown' means that the send was not confirmed, and
 * offers a retry of the same send; 'prepare-error' leads back to idle and the list.
 */
type Phase = 'idle' | 'preparing' | 'sending' | 'unknown' | 'prepare-error';

export function ForwardMessageDialog({ conversations, hidden, onClose, ...source }: ForwardProps) {
  const { chat, accountId, isCurrent } = source.binding;
  const [phase, setPhase] = useState<Phase>('idle');
  // A ref and not state, because the guard in forwardTo must see the attempt at once: two quick
  // taps could both read the old state before a render.
  const attempt = useRef<{ abort: AbortController; sender?: ChatMessageSender } | null>(null);
  // Runs on unmount only. Setting `hidden` closes the sheet but does not unmount this component,
  // so an attempt under way goes on.
  useEffect(
    () => () => {
      attempt.current?.abort.abort();
      attempt.current?.sender?.stop();
    },
    [],
  );

  async function forwardTo(targetConversationId: string): Promise<void> {
    if (attempt.current || !isCurrent()) return;
    const abort = new AbortController();
    const { signal } = abort;
    attempt.current = { abort };
    setPhase('preparing');
    try {
      const copy = await prepareMessageForward({ ...source, targetConversationId, signal });
      const sender = createChatMessageSender({
        service: source.sourceChat,
        scope: { ...chat, isReady: true },
        accountId,
        conversationId: targetConversationId,
        // Asked through a function, so closing the dialog or losing the current identity after
        // preparation still blocks the send.
        canSend: () => !signal.aborted && isCurrent(),
      });
      // Stored before sending, so that cleanup can stop this sender and the retry button can reuse
      // it.
      attempt.current.sender = sender;
      const ended = Promise.withResolvers<void>();
      // Subscribed before the send, so that no change of status is missed. An unconfirmed message
      // that stays locked does not settle the promise; a later retry that arrives, or a release of
      // the lock, does.
      sender.subscribe(() => {
        const { status } = sender.getSnapshot();
        if (status === 'sending' || status === 'unknown') setPhase(status);
        if (sender.hasArrived || !sender.locked) ended.resolve();
      });
      await sender.send(copy.content, copy.file, copy.references);
      // Another message to that conversation may be on its way: this one goes after it.
      if (sender.locked) await ended.promise;
      // Refused, or thrown away with the conversation: another one can be chosen.
      if (!sender.hasArrived) throw new Error('FORWARD_TARGET_UNAVAILABLE');
      finish();
    } catch {
      // Without this reset the guard at the top of forwardTo would ignore the next choice.
      attempt.current = null;
      setPhase('prepare-error');
    }
  }

  // The signal is aborted only by the unmount cleanup, so a dialog that is gone shows no toast and
  // does not call onClose. The attempt is not cleared on success, which keeps the same dialog from
  // forwarding twice.
  function finish(): void {
    if (attempt.current?.abort.signal.aborted) return;
    toast.success('Messaggio inoltrato');
    onClose();
  }

  // An unconfirmed one waits in the conversation that it was sent to.
  const isHeld = phase === 'sending';
  // The conversation that the message comes from is left out, so a list holding just that one
  // shows the empty state.
  const targets = conversations.filter(({ id }) => id !== chat.conversation_id);
  // While sending, the sheet ignores requests to close and the button is disabled. In the other
  // phases, an unconfirmed send included, the user may leave.
  return (
    <Sheet
      flush
      open={!hidden}
      onClose={() => !isHeld && onClose()}
      title="Inoltra messaggio"
      header={<h2 className="px-4 py-3 text-lg font-semibold">Inoltra a una conversazione</h2>}
      footer={
        <Button disabled={isHeld} onClick={onClose}>
          Chiudi
        </Button>
      }
    >
      {phase === 'idle' &&
        targets.map(({ id, otherIdentity: party }) => (
          <ListRow
            key={id}
            title={party?.display_name || party?.name || 'Conversazione'}
            start={<IdentityAvatar identity={party ?? {}} size={40} isOnline={false} />}
            onClick={() => void forwardTo(id)}
          />
        ))}
      {targets.length === 0 && <Empty icon={MessagesIcon} title="Nessun’altra conversazione" />}
      {(phase === 'preparing' || phase === 'sending') && (
        <output className="flex items-center justify-center gap-2 p-8 text-muted">
          <BusyIcon className="animate-spin" />
          {phase === 'sending' ? 'Invio…' : 'Preparazione…'}
        </output>
      )}
      {phase === 'unknown' && (
        <ErrorBox
          className="m-4"
          retryLabel="Riprova lo stesso invio"
          onRetry={() => void attempt.current?.sender?.retry()}
        >
          Invio non confermato.
        </ErrorBox>
      )}
      {phase === 'prepare-error' && (
        <ErrorBox className="m-4" retryLabel="Scegli nuovamente" onRetry={() => setPhase('idle')}>
          Preparazione non riuscita.
        </ErrorBox>
      )}
    </Sheet>
  );
}
