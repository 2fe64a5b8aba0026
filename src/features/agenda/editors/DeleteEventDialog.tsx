/*
 * Asks for a second confirmation before an event is deleted and keeps the dialog open to show how
 * the command ended. The caller owns the command: its status and permissions come in through
 * controls, and the buttons only call back.
 */
import { Button } from '#ui/commands/Button.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { isLocked } from '../store/store.records.ts';
import { type DraftControls, DraftOutcome } from './DraftOutcome.tsx';

/**
 * Conflict and invalid share this text, since either way the user has to reload and look again
 * before confirming.
 */
const changed = 'L’evento è cambiato. Ricarica e verifica prima di confermare di nuovo.';
const texts = { conflict: changed, invalid: changed, uncertain: 'Eliminazione non confermata.' };

interface DeleteEventDialogProps {
  /**
   * While undefined, the paragraph that names the event stays empty.
   */
  title: string | undefined;
  controls: DraftControls;
  onConfirm(): void;
}

export function DeleteEventDialog({ title, controls, onConfirm }: DeleteEventDialogProps) {
  // Two separate gates: the lock derived from the status holds back the cancel button, canSend
  // holds back the confirmation.
  const { mutationStatus, canSend, onCancel } = controls;
  return (
    <Dialog
      title="Conferma eliminazione evento"
      header={<h2 className="px-4 pt-5 pb-2 text-lg font-semibold">Eliminare questo evento?</h2>}
      onClose={onCancel}
      footer={
        <>
          <Button disabled={isLocked(mutationStatus)} onClick={onCancel}>
            Annulla
          </Button>
          <Button variant="filled" tone="red" disabled={!canSend} onClick={onConfirm}>
            Conferma eliminazione
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-2">
        <p className="font-semibold wrap-anywhere">{title}</p>
        <p className="text-muted">L’evento verrà rimosso definitivamente dall’agenda.</p>
        <DraftOutcome
          controls={controls}
          texts={texts}
          retryLabel="Riprova la stessa eliminazione"
        />
      </div>
    </Dialog>
  );
}
