/*
 * Offers the preference actions of one conversation in a menu. The entries are worked out from the
 * conversation's current flags on each render, and a choice is handed to `onAction` with the
 * conversation; nothing is changed here.
 */
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import type { PreferenceAction } from '#features/chat/sync/replies.records.ts';
import {
  ArchiveIcon,
  DeleteIcon,
  DeliveredIcon,
  type Icon,
  MailIcon,
  MutedIcon,
  NotificationsIcon,
  PinIcon,
} from '#ui/icons.ts';
import { Menu, MenuItem, MenuSeparator } from '#ui/overlays/Menu.tsx';
import { isUnread } from './inbox.records.ts';

/**
 * `busy` disables the entries, yet the menu can still be closed.
 */
interface MenuProps {
  chat: ConversationSummary;
  open: boolean;
  busy: boolean;
  onAction(chat: ConversationSummary, action: PreferenceAction): void;
  onClose(): void;
}

/**
 * Each pair offers the opposite of the present state: a chat that is read, pinned, not muted and
 * not archived gives mark_unread, unpin, mute and archive. The action doubles as the React key, so
 * it must stay unique within the list.
 */
const entriesOf = (chat: ConversationSummary): [PreferenceAction, string, Icon][] => [
  isUnread(chat)
    ? ['mark_read', 'Segna come letta', DeliveredIcon]
    : ['mark_unread', 'Segna come non letta', MailIcon],
  chat.isPinned
    ? ['unpin', 'Rimuovi da In evidenza', PinIcon]
    : ['pin', 'Metti in evidenza', PinIcon],
  chat.isMuted
    ? ['unmute', 'Riattiva notifiche', NotificationsIcon]
    : ['mute', 'Silenzia', MutedIcon],
  chat.isArchived
    ? ['restore', 'Ripristina conversazione', ArchiveIcon]
    : ['archive', 'Archivia', ArchiveIcon],
];

/**
 * The parent owns `open`, so a request to open is ignored and just a request to close is passed
 * on.
 */
export default function ConversationActionsMenu(props: MenuProps) {
  const { chat, open, busy, onAction, onClose } = props;
  return (
    <Menu open={open} label="Azioni conversazione" onOpenChange={(isOpen) => !isOpen && onClose()}>
      {entriesOf(chat).map(([action, label, icon]) => (
        <MenuItem key={action} icon={icon} disabled={busy} onSelect={() => onAction(chat, action)}>
          {label}
        </MenuItem>
      ))}
      <MenuSeparator />
      <MenuItem
        icon={DeleteIcon}
        tone="red"
        disabled={busy}
        onSelect={() => onAction(chat, 'delete_for_me')}
      >
        Elimina per me
      </MenuItem>
    </Menu>
  );
}
