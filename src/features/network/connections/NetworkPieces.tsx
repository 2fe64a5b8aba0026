/*
 * Draws the pieces of a list row: the avatar, the button with name and alias, the row around them,
 * the list and its skeleton. IdentityButton hangs both what is shown and whether it can be pressed
 * on one value, the path, so a reserved identity cannot be half revealed. The pieces keep no state
 * and hand a press back to the caller.
 */
import type { ReactNode } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { NextIcon } from '#ui/icons.ts';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { NetworkIdentityCard } from './identityCard.records.ts';

/* What the connections and the Radar have in common. */

export function NetworkAvatar({ identity }: { identity: NetworkIdentityCard | null }) {
  // The label is empty because the name is written beside the picture; read out twice it would
  // only be noise.
  return (
    <AvatarImage
      identity={identity}
      src={identity?.avatar}
      name={identity?.name}
      type={identity?.context_type}
      label=""
      size={48}
    />
  );
}

interface IdentityButtonProps {
  card: NetworkIdentityCard | null;
  /**
   * Kept apart from the card, as the kind is still shown when the card is withheld.
   */
  type: string | null | undefined;
  /** Null for whoever must not be named. */
  path: string | null;
  /**
   * Called only with a path; without one the button is disabled as well.
   */
  onProfile(path: string): void;
  children?: ReactNode;
}

export function IdentityButton({ card, type, path, onProfile, children }: IdentityButtonProps) {
  // Without a path the whole card is dropped, so avatar, name and alias go together even if the
  // caller passed them.
  const shown = path ? card : null;
  // Whatever is not 'company' reads as a professional, null and undefined included.
  const kind = type === 'company' ? 'Azienda' : 'Professionista';
  return (
    <Pressable
      disabled={!path}
      onClick={() => path && onProfile(path)}
      className="flex min-h-12 min-w-0 grow basis-36 items-center gap-3 rounded-md text-left"
    >
      <NetworkAvatar identity={shown} />
      <span className="min-w-0">
        <span className="flex items-center gap-0.5 font-semibold">
          <span className="truncate">{shown?.name ?? 'Identità riservata'}</span>
          {shown && <NextIcon className="size-4 shrink-0 text-muted max-sm:hidden" />}
        </span>
        <span className="block truncate text-xs text-muted">
          {shown?.alias ? `@${shown.alias} · ${kind}` : kind}
        </span>
        {children}
      </span>
    </Pressable>
  );
}

/** The buttons move below the name where both do not fit. */
export function NetworkRow({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <li aria-label={label} className="flex flex-wrap items-center justify-end gap-x-1 gap-y-2 p-3">
      {children}
    </li>
  );
}

export const NetworkRows = ({ children }: { children: ReactNode }) => (
  <ul className="divide-y divide-line rounded-lg border border-line bg-surface">{children}</ul>
);

export function NetworkListSkeleton({ label = 'Caricamento Network' }: { label?: string }) {
  // The round placeholder has the 48 pixels of the avatar at the default root font size, so the
  // rows barely shift when the real ones arrive.
  return (
    <Loading aria-label={label} label={`${label}…`}>
      <Card list>
        {[1, 2, 3].map((row) => (
          <div key={row} className="flex items-center gap-3 p-3">
            <Skeleton round className="size-12" />
            <div className="flex flex-col gap-2">
              <Skeleton className="h-4 w-36" />
              <Skeleton className="h-3 w-48" />
            </div>
          </div>
        ))}
      </Card>
    </Loading>
  );
}
