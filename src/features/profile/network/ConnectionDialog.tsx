/*
 * Shows the question that fits the state of a connection and reports the chosen answer through
 * `onAction`. It neither sends the action nor closes itself; both are up to its parent.
 */
import type {
  ConnectionAction,
  ConnectionStatus,
} from '#features/network/connections/connection.records.ts';
import { Button, type ButtonProps } from '#ui/commands/Button.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';

interface ConnectionDialogProps {
  open: boolean;
  onClose: () => void;
  status: ConnectionStatus['status'];
  name: string;
  disabled: boolean;
  onAction: (action: ConnectionAction) => void;
}

/** Answers, withdraws or ends a connection. */
export default function ConnectionDialog(props: ConnectionDialogProps) {
  const { status, name, disabled, onAction, ...dialog } = props;
  // The key is needed where a footer is a list of two buttons. `disabled` follows the spread, so a
  // look cannot override it.
  const button = (action: ConnectionAction, label: string, look?: ButtonProps) => (
    <Button key={action} {...look} disabled={disabled} onClick={() => onAction(action)}>
      {label}
    </Button>
  );
  const questions = {
    pending_incoming: {
      description: `${name} desidera collegarsi con te.`,
      footer: [button('reject', 'Rifiuta'), button('accept', 'Accetta', { variant: 'filled' })],
    },
    pending_outgoing: {
      description: 'La tua richiesta è in attesa di risposta.',
      footer: button('cancel', 'Annulla richiesta'),
    },
    accepted: {
      description: 'Gestisci questo collegamento.',
      footer: button('remove', 'Rimuovi collegamento', { tone: 'red' }),
    },
  };
  // These two states have no question. Returning here also narrows `status` to the keys of
  // `questions`, which the lookup below relies on.
  if (status === 'none' || status === 'blocked') return null;
  return <Dialog {...dialog} {...questions[status]} title="Collegamento professionale" flush />;
}
