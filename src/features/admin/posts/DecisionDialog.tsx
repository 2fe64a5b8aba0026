/*
 * Asks the moderator for a reason before a chosen decision goes out. The entry and the status
 * handed in settle the wording and the colour of the confirm button, and onConfirm receives the
 * picked reason as a key of moderationDecisionReasons. Nothing is sent from here: the caller sends
 * the decision and takes the dialog away.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import {
  isAboutComment,
  moderationDecisionReasons,
  type ModerationStatus,
  type QueueEntry,
} from './queue.records.ts';

export interface Choice {
  entry: QueueEntry;
  status: ModerationStatus;
}

interface DecisionDialogProps extends Choice {
  /**
   * Blocks confirming only; a reason can still be picked and the dialog closed.
   */
  locked: boolean;
  /** Why it is locked, where that doesn't pass by itself: the dialog covers the page's own notice. */
  notice: ReactNode;
  onConfirm(reason: string): void;
  onClose(): void;
}

export function DecisionDialog(props: DecisionDialogProps) {
  const { entry, status, locked, notice, onConfirm, onClose } = props;
  // Empty until an option is picked, which keeps the confirm button disabled. It becomes empty
  // again with a new mount, not with new props.
  const [reason, setReason] = useState('');
  // Held as state, not in a ref object: the arrival of the element then causes a render, and the
  // effect below runs with it.
  const [field, setField] = useState<HTMLSelectElement | null>(null);
  // After the dialog has put the focus on its first button.
  useEffect(() => field?.focus(), [field]);
  const removes = status === 'rejected' || status === 'actioned';
  const removal = isAboutComment(entry)
    ? 'Il commento verrà eliminato e non potrà essere recuperato.'
    : 'Il Post non sarà più visibile nel feed.';
  return (
    <Dialog
      title="Conferma la decisione"
      description={
        removes ? removal : 'La decisione verrà registrata e l’elemento uscirà da questa coda.'
      }
      onClose={onClose}
      footer={
        <div className="flex w-full gap-2">
          <Button
            variant="filled"
            tone={removes ? 'red' : 'sky'}
            className="grow"
            disabled={locked || !reason}
            onClick={() => onConfirm(reason)}
          >
            Conferma decisione
          </Button>
          <Button onClick={onClose}>Annulla</Button>
        </div>
      }
    >
      {/* Never disabled: that would close the open list. */}
      <Select
        ref={setField}
        label="Motivo della decisione"
        hint="Il motivo è registrato per il controllo della decisione. Non inserire dati personali."
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      >
        <option value="">Scegli un motivo</option>
        {Object.entries(moderationDecisionReasons).map(([key, label]) => (
          <option key={key} value={key}>
            {label}
          </option>
        ))}
      </Select>
      {notice}
    </Dialog>
  );
}
