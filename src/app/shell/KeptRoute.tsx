import { memo, useState } from 'react';
import type { RetainedEntry } from '#app/routes/entries.ts';
import { Opening } from './Opening.tsx';
import { createParkSlot, type KeptSlot, RetainedRoute } from './RetainedRoute.tsx';
import type { PresentationHold } from './useMessagesPresentationHold.ts';
import type { Shell } from './useShell.ts';

interface KeptRouteProps {
  entry: RetainedEntry;
  shell: Shell;
  /** The current address belongs to it. */
  active: boolean;
  hold: PresentationHold;
  /** Of the page whose test somebody else asks too. */
  park?: ReturnType<typeof createParkSlot>;
}

/** One of the screens that stay behind the others, in its place. */
export function KeptRoute({ entry, shell, active, hold, park }: KeptRouteProps) {
  const [ownPark] = useState(createParkSlot);
  const { canParkRef, canPark: ownTest } = park ?? ownPark;
  const { name, identity, canPark } = entry;
  const held = hold.holding && (name === 'home' || name === 'messages');
  const presented = held ? !active : active;
  const slot: KeptSlot = {
    active,
    presented,
    canParkRef,
    presentationKey: hold.token,
    onPresentationReady: hold.onReady,
  };
  return (
    <RetainedRoute
      name={name}
      entry={shell.location.key}
      active={active}
      presented={presented}
      parts={[shell.identity, identity?.(shell)]}
      canPark={canPark ? () => canPark(shell) : ownTest}
    >
      <KeptScreen entry={entry} shell={shell} slot={slot} />
    </RetainedRoute>
  );
}

interface KeptScreenProps {
  entry: RetainedEntry;
  shell: Shell;
  slot: KeptSlot;
}

/** A step of the person draws what they see, not the pages parked behind it. */
const KeptScreen = memo(function KeptScreen({ entry, shell, slot }: KeptScreenProps) {
  return (
    <Opening text={entry.loading} heading={entry.loadingHeading}>
      {entry.render(shell, slot)}
    </Opening>
  );
}, isParkedUnchanged);

function isParkedUnchanged(last: KeptScreenProps, now: KeptScreenProps): boolean {
  const hidden = [last, now].every(({ slot }) => !slot.active && !slot.presented);
  return (
    hidden && last.shell.isReady === now.shell.isReady && last.shell.contexts === now.shell.contexts
  );
}
