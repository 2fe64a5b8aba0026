import { useEffect, useState, useSyncExternalStore } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import type {
  AuthorView,
  EphemeralRuntime,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { useWhenHidden } from '../card/useWhenHidden.ts';

export interface AuthorOverlayControl {
  /** What this card has open. */
  view: AuthorView | null;
  /** Opens something and closes all else. The answer tells later whether it is still open. */
  start(view: AuthorView): IsCurrent;
  close(): void;
}

/** One thing is open over the feed at a time; it ends with its card, and when the page is hidden. */
export function useAuthorOverlay({ overlay }: Pick<EphemeralRuntime, 'overlay'>) {
  const [owner] = useState(() => ({}));
  const { view } = useSyncExternalStore(overlay.subscribe, () => {
    const open = overlay.getSnapshot();
    return open.owner === owner ? open : nothing;
  });
  const [control] = useState(() => ({
    start(view: AuthorView): IsCurrent {
      const mine = { owner, view };
      overlay.publish(mine);
      return () => overlay.getSnapshot() === mine;
    },
    close() {
      if (overlay.getSnapshot().owner === owner) overlay.publish(nothing);
    },
  }));
  useWhenHidden(control.close);
  useEffect(() => control.close, [control]);
  return { view, ...control };
}

const nothing = { owner: null, view: null };
