type Leave = (() => void) & { ready?: Promise<unknown> };

interface RefreshOptions {
  subscribe(
    onHint: (hint: { reason?: string }) => void,
    watch: { onError(): void; onClose(): void; onBack(): void },
  ): Leave;
  isForeground(): boolean;
  /** What is known may be stale. It is read again only in the foreground. */
  invalidate(foreground: boolean): void;
}

/** Turns hints, faults and reconnections into `invalidate`, and remembers a re-read that is owed. */
export function createNotificationRefreshSubscription(options: RefreshOptions) {
  const { subscribe, isForeground, invalidate } = options;
  let current: { isFaulted?: boolean } | null = null;
  let leave: Leave | undefined;
  let needsRecovery = false;
  let isDisposed = false;

  function notify(): void {
    needsRecovery = !isForeground();
    invalidate(!needsRecovery);
  }

  function close(): void {
    current = null;
    leave?.();
  }

  function join(): void {
    const mine: NonNullable<typeof current> = {};
    current = mine;
    function catchUp(): void {
      if (current !== mine) return;
      mine.isFaulted = false;
      notify();
    }
    function onError(): void {
      if (current !== mine || mine.isFaulted) return;
      mine.isFaulted = true;
      needsRecovery = true;
      invalidate(isForeground());
    }
    function onClose(): void {
      onError();
      if (current === mine) close();
    }
    const onReady = () => {
      if (needsRecovery) catchUp();
    };
    try {
      const lost = leave;
      leave = subscribe(({ reason }) => reason !== 'foreground' && catchUp(), {
        onError,
        onClose,
        onBack: recover,
      });
      // It may still wait for the channel.
      lost?.();
      if (current !== mine) leave();
      else if (leave.ready) leave.ready.then(onReady, onClose);
      else onReady();
    } catch {
      onClose();
    }
  }

  /** Joins if need be. True when it made an owed re-read on a subscription that is joined. */
  function recover(): boolean {
    if (isDisposed || !isForeground()) return false;
    const isOwed = current !== null && needsRecovery;
    if (!current) join();
    else if (isOwed) {
      current.isFaulted = false;
      notify();
    }
    return isOwed;
  }

  return Object.freeze({
    recover,
    dispose(): void {
      isDisposed = true;
      close();
    },
  });
}
