/*
 * Shows the actions for one message in an overlay, under a line quoting its text. Which entries
 * appear is decided by the commands object: a name without a command is left out. A press closes
 * the menu and then runs the command. The menu holds no state and does not wait for the outcome.
 */
import { Dialog } from 'radix-ui';
import { cx } from '#ui/cx.ts';
import {
  CloseIcon,
  CopyIcon,
  DeleteIcon,
  ForwardIcon,
  InfoIcon,
  PinIcon,
  ReplyIcon,
  StarIcon,
} from '#ui/icons.ts';
import { OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';
import {
  type MessageActionName,
  type MessageCommands,
  messageActionLabels,
} from '../actions/messageCommands.controller.ts';

/**
 * Each action name needs an icon here, since the entry renders the value as a component.
 */
const icons = {
  reply: ReplyIcon,
  forward: ForwardIcon,
  copy: CopyIcon,
  delete: DeleteIcon,
  pin: PinIcon,
  info: InfoIcon,
  important: StarIcon,
};
/**
 * The entries stand in the order in which the labels are declared; the order of the icons has no
 * effect.
 */
const order = Object.keys(messageActionLabels) as MessageActionName[];

interface MenuProps {
  commands: MessageCommands;
  /** The text of the message, which the menu covers. */
  quote: string;
  onClose(): void;
}

export function MessageActionsMenu({ commands, quote, onClose }: MenuProps) {
  return (
    <OverlayPanel
      onClose={onClose}
      onContextMenu={(event) => event.preventDefault()}
      className="ql-dialog ql-chat-pressable inset-4 m-auto h-fit max-h-[calc(100dvh-2rem)] max-w-72 overflow-y-auto rounded-xl bg-raised p-2 shadow-pop"
    >
      <Dialog.Title className="sr-only">Azioni messaggio</Dialog.Title>
      {quote && (
        <p className="mb-1.5 shrink-0 truncate rounded-lg bg-sunken px-3 py-2.5 text-muted">
          {quote}
        </p>
      )}
      {order.map((name) => {
        // The command brings its own label, so the text on the entry is not read from
        // messageActionLabels.
        const [command, Icon] = [commands[name], icons[name]];
        return (
          command && (
            <button
              key={name}
              type="button"
              data-final={name === 'delete' || undefined}
              className={cx('ql-chat-entry', name === 'delete' && 'text-danger')}
              onClick={() => {
                // Closing comes first, so a slow or failing command does not keep the menu on
                // screen.
                onClose();
                void command.run();
              }}
            >
              <Icon className={cx(name !== 'delete' && 'text-muted')} />
              {command.label}
            </button>
          )
        );
      })}
      <hr className="mx-3 my-1.5 border-line" />
      <button type="button" className="ql-chat-entry" onClick={onClose}>
        <CloseIcon className="text-muted" />
        Chiudi
      </button>
    </OverlayPanel>
  );
}
