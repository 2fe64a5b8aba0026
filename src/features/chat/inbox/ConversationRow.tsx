import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { cx } from '#ui/cx.ts';
import { ArchiveIcon, MoreIcon, MutedIcon, PinIcon, SecurityIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  type ChatParty,
  type ConversationSummary,
  conversationTimeLabel,
  isDisconnected,
  isOwnLast,
  isUnread,
} from './inbox.records.ts';

export interface ConversationRowProps {
  chat: ConversationSummary;
  /** Whoever acts now. */
  activeIdentity: ChatParty;
  onSelect(conversationId: string): void;
  selected?: boolean;
  selectionDisabled?: boolean;
}

const kinds: Readonly<Record<string, string>> = { company: 'Azienda', worker: 'Lavoratore' };

export function ConversationRow(props: ConversationRowProps) {
  const { chat, activeIdentity, onSelect, selected = false, selectionDisabled } = props;
  const party = chat.otherIdentity ?? {};
  const name = party.name || 'Utente';
  const unread = isUnread(chat);
  const message = chat.last_message || 'Nessun messaggio';
  return (
    <li className={cx('relative flex items-center gap-3 px-4 py-2.5', selected && 'md:bg-sunken')}>
      <button
        type="button"
        aria-label={`Apri conversazione con ${name}`}
        aria-pressed={selected}
        disabled={selectionDisabled}
        className="absolute inset-0"
        onClick={() => onSelect(chat.id)}
      />
      <IdentityAvatar
        identity={{ ...party, name }}
        size={54}
        isOnline={party.is_online === true && !isDisconnected(chat)}
      />
      <div className="min-w-0 grow">
        <p className="flex items-center gap-1.5">
          <span className={cx('truncate', unread ? 'font-bold' : 'font-semibold')}>{name}</span>
          {party.is_verified && (
            <SecurityIcon aria-label="Profilo verificato" className="size-4 shrink-0 text-accent" />
          )}
          <span className="shrink-0 text-xs text-muted">
            • {kinds[party.context_type ?? ''] ?? 'Utente'}
          </span>
          {isDisconnected(chat) && <StatusPill>Scollegato</StatusPill>}
          {chat.isArchived && (
            <ArchiveIcon aria-label="Conversazione archiviata" className="size-3.5 shrink-0" />
          )}
          {chat.isPinned && <PinIcon className="size-3.5 shrink-0 text-muted" />}
          {chat.isMuted && <MutedIcon className="size-3.5 shrink-0 text-muted" />}
        </p>
        <p className={cx('truncate', unread ? 'font-semibold' : 'text-muted')}>
          {isOwnLast(chat, activeIdentity) && 'Tu: '}
          {message}
        </p>
      </div>
      <div className="flex shrink-0 flex-col items-end gap-1">
        <span className={cx('text-xs', unread ? 'font-semibold text-accent' : 'text-muted')}>
          {conversationTimeLabel(chat.last_message_date)}
        </span>
        <CountBadge count={chat.unreadCount ?? 0} label="messaggi da leggere" />
      </div>
      <MoreIcon aria-hidden className="shrink-0 text-muted" />
    </li>
  );
}
