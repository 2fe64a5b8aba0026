import type { ReactNode } from 'react';
import type { ChatIdentity } from '#features/chat/sync/chat.records.ts';
import { cx } from '#ui/cx.ts';
import { VerifiedIcon } from '#ui/icons.ts';

const kinds = { company: 'Azienda', worker: 'Lavoratore' };

export const kindLabel = (type: ChatIdentity['context_type']) => (type ? kinds[type] : 'Utente');

interface PartyLineProps {
  party: ChatIdentity;
  isStrong?: boolean;
  /** A long mark takes the room of the kind, which then is only read out. */
  isCrowded?: boolean;
  /** Marks after the name. */
  children?: ReactNode;
}

/** The first line of a row. On a narrow screen the kind gives way before the name does. */
export function PartyLine({ party, isStrong, isCrowded, children }: PartyLineProps) {
  return (
    <span className="flex items-center gap-1.5">
      <span className={cx('truncate', isStrong ? 'font-bold' : 'font-semibold')}>{party.name}</span>
      {party.is_verified && (
        <VerifiedIcon aria-label="Profilo verificato" className="size-4 shrink-0 text-accent" />
      )}
      <span className={isCrowded ? 'sr-only' : 'shrink-[9999] truncate text-xs text-muted'}>
        • {kindLabel(party.context_type)}
      </span>
      {children}
    </span>
  );
}
