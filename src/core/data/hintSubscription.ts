import { onWindowEvent } from '#core/page/windowEvents.ts';

/** What a service's `subscribe…` takes besides the acting context. */
export interface HintWatch {
  onClose(reason?: unknown): void;
  /** The channel was closed or could not be joined, and stands now. */
  onBack(): void;
}

/** As in `(onHint, watch) => service.subscribeNotificationEvents(onHint, { ...acting, ...watch })`. */
export type Hints = (
  onHint: () => void,
  watch: HintWatch,
) => ((() => void) & { ready?: Promise<unknown> }) | null | undefined;

interface Membership {
  leave?: ReturnType<Hints>;
  isLost?: boolean;
}

/**
 * Calls `onChange` at every hint, at a change of one's own rights, and once after each join, for what
 * changed before it. A channel that cannot be joined is no error: only live changes are missing until
 * it stands or the next `join`.
 */
export function createHintSubscription(hints: Hints | undefined, onChange: () => void) {
  let current: Membership = { isLost: true };
  let stopFollowingRights: (() => void) | null = null;

  function join(): void {
    stopFollowingRights ??= onWindowEvent('vesk:rights-changed', onChange);
    if (!current.isLost || !hints) return;
    const lost = current;
    const mine: Membership = {};
    const tell = () => {
      if (current === mine && !mine.isLost) onChange();
    };
    const onClose = () => {
      mine.isLost = true;
    };
    const onBack = () => {
      if (current === mine) join();
    };
    current = mine;
    try {
      mine.leave = hints(tell, { onClose, onBack });
      mine.leave?.ready?.then(tell, onClose);
    } catch {
      onClose();
    }
    // It may still wait for the channel.
    lost.leave?.();
  }

  return Object.freeze({
    join,
    isLost: () => hints !== undefined && current.isLost === true,
    leave() {
      const last = current;
      current = { isLost: true };
      last.leave?.();
      stopFollowingRights?.();
      stopFollowingRights = null;
    },
  });
}
