/*
 * Draws the top bar of a conversation: a back button and, beside it, whatever the caller passes as
 * children. OtherParty is a button with the avatar, name, verification mark and kind of the other
 * side, and a status line beneath. That line comes from statusOf, which picks one text and its
 * colour from the connection, typing and presence flags. Nothing is stored here, so what is shown
 * follows the props.
 */
import type { ReactNode } from 'react';
import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { BackIcon, CompanyIcon, PersonIcon, VerifiedIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import type { ChatIdentity, ChatPresence } from '../sync/chat.records.ts';
import { presenceLabel } from './messageList.records.ts';

interface HeaderProps {
  backLabel: string;
  onBack(): void;
  children: ReactNode;
}

export function ConversationHeader({ backLabel, onBack, children }: HeaderProps) {
  return (
    <header className="flex h-14 shrink-0 items-center gap-0.5 border-b border-line px-1.5 sm:h-16">
      <IconButton icon={BackIcon} label={backLabel} onClick={onBack} />
      {children}
    </header>
  );
}

interface PartyProps {
  /**
   * May be missing. The avatar then gets an empty identity and the name reads 'Utente', as it also
   * does for an empty name.
   */
  party: ChatIdentity | null | undefined;
  /**
   * Replaces the name alone; the avatar and the status line are drawn as usual meanwhile.
   */
  isPending: boolean;
  isDisconnected: boolean;
  isReconnecting: boolean;
  isTyping: boolean;
  /** Null where the backend says nothing about it. */
  presence: ChatPresence | null;
  /**
   * Undefined where there is no profile to lead to; the whole button is then disabled.
   */
  onOpen: (() => void) | undefined;
}

/**
 * The first case that holds wins, so the order is a ranking: the state of the connection hides
 * what was last known of the other side, and typing hides presence. With isReconnecting and
 * isTyping both true the line says that the chat is reconnecting. The second item of the pair is
 * the class that colours the text.
 */
function statusOf(props: PartyProps): [string, string] {
  const { isDisconnected, isReconnecting, isTyping, presence } = props;
  if (isDisconnected) return ['Scollegato', 'text-amber-ink'];
  if (isReconnecting) return ['Riconnessione della chat…', 'text-amber-ink'];
  if (isTyping) return ['Sta scrivendo…', 'text-green-ink'];
  if (!presence) return ['Stato attività non disponibile', 'text-muted'];
  return [presenceLabel(presence), presence.is_online ? 'text-green-ink' : 'text-muted'];
}

/** With whom one talks, and whether they are there. It leads to their profile. */
export function OtherParty(props: PartyProps) {
  const { party, isPending, presence, onOpen } = props;
  const [status, tone] = statusOf(props);
  // Any other kind that is set counts as a person, and without a kind there is no pill at all.
  const isCompany = party?.context_type === 'company';
  return (
    <button
      type="button"
      disabled={!onOpen}
      className="flex min-w-0 grow items-center gap-2.5 rounded-md text-left"
      onClick={onOpen}
    >
      <span aria-hidden className="flex">
        <IdentityAvatar identity={party ?? {}} size={46} isOnline={presence?.is_online === true} />
      </span>
      <span className="min-w-0">
        <span className="flex items-center gap-1.5">
          <span className="truncate text-base font-semibold">
            {isPending ? 'Caricamento conversazione…' : party?.name || 'Utente'}
          </span>
          {party?.is_verified && (
            <VerifiedIcon
              role="img"
              aria-label="Profilo verificato"
              className="size-4 shrink-0 text-accent"
            />
          )}
          {party?.context_type && (
            <StatusPill icon={isCompany ? CompanyIcon : PersonIcon} className="max-sm:hidden">
              {isCompany ? 'Azienda' : 'Lavoratore'}
            </StatusPill>
          )}
        </span>
        <span className={cx('block truncate text-xs', tone)}>{status}</span>
      </span>
    </button>
  );
}
