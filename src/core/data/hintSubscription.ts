/** What a service's `subscribe…` takes besides the acting context. */
interface HintWatch {
  onClose(reason?: unknown): void;
}

/** As in `(onHint, watch) => service.subscribeNotificationEvents(onHint, { ...acting, ...watch })`. */
export type Hints = (
  onHint: () => void,
  watch: HintWatch,
) => ((() => void) & { ready?: Promise<unknown> }) | null | undefined;

interface Membership {
  leave?: ReturnType<Hints>;
}

/**
 * Calls `onChange` at every hint, and once after each join, for what changed before it. A channel
 * that cannot be joined is no error: only live changes are missing until the next `join`.
 */
export function createHintSubscription(hints: Hints | undefined, onChange: () => void) {
  let joined: Membership | null = null;

  function join(): void {
    if (joined || !hints) return;
    const mine: Membership = {};
    const tell = () => {
      if (joined === mine) onChange();
    };
    const onClose = () => {
      if (joined === mine) joined = null;
    };
    joined = mine;
    try {
      mine.leave = hints(tell, { onClose });
      mine.leave?.ready?.then(tell, onClose);
    } catch {
      onClose();
    }
  }

  return Object.freeze({
    join,
    isLost: () => hints !== undefined && joined === null,
    leave() {
      const last = joined;
      joined = null;
      last?.leave?.();
    },
  });
}
