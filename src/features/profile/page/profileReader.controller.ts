import type { Hints } from '#core/data/hintSubscription.ts';
import { isPassing } from '#core/data/refusals.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';

export interface ProfileReaderOptions<T> {
  read(assertCurrent: () => void): Promise<T>;
  /** Every channel whose hints mean that the page may have changed. */
  channels?: readonly Hints[];
}

export interface ProfileReaderState<T> {
  /** `ready` for as long as there is something to show, also while it is read again. */
  readonly phase: 'loading' | 'ready' | 'error';
  readonly data: T | null;
  /** Rises with every accepted read and every change made in place. */
  readonly revision: number;
  /** Why the last read failed. Beside data it means that they may be old. */
  readonly error: unknown;
  readonly isReading: boolean;
  /** Nothing says that the data are out of date: commands may be sent. */
  readonly isConfirmed: boolean;
}

/**
 * The public page of a worker or a company. It is read at once and again at every hint; what is
 * shown stays meanwhile and through an outage, and goes only when the backend refuses it.
 */
export function createProfileReader<T>({ read, channels = [] }: ProfileReaderOptions<T>) {
  let reads = 0;
  /** The read after a join is only a precaution, and leaves the commands on; a hint does not. */
  let isDoubted = false;
  const resource = createResource<{ data: T; revision: number }>({
    read: async (assertCurrent) => ({ data: await read(assertCurrent), revision: ++reads }),
    isPassing,
    hints: channels.length > 0 ? together(channels, doubt) : undefined,
  });
  const state = createSnapshot(describe());

  function describe(): ProfileReaderState<T> {
    const { status, value, error, refreshing } = resource.getSnapshot();
    return {
      phase: status === 'idle' ? 'loading' : status,
      data: value?.data ?? null,
      revision: value?.revision ?? 0,
      error,
      isReading: refreshing || status === 'loading',
      isConfirmed: status === 'ready' && error === null && !isDoubted,
    };
  }

  function doubt(): void {
    isDoubted = true;
    state.publish(describe());
  }

  resource.subscribe(() => {
    const { value, refreshing } = resource.getSnapshot();
    if (!refreshing && value?.revision !== state.getSnapshot().revision) isDoubted = false;
    state.publish(describe());
  });

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    /** While inactive, hints are only noted. */
    setActive: resource.setActive,
    /** Reads again, and joins the channels if they were lost. */
    retry(): void {
      doubt();
      void resource.refresh();
    },
    /** Applies what a command's receipt confirmed, without a read. */
    update(change: (data: T) => T): void {
      resource.update(({ data }) => ({ data: change(data), revision: ++reads }));
    },
    dispose() {
      resource.dispose();
      state.clear();
    },
  });
}

export type ProfileReader<T> = ReturnType<typeof createProfileReader<T>>;

/** Several channels as one, so that their joins cause one read and not one each. */
function together(channels: readonly Hints[], beforeHint: () => void): Hints {
  return (onHint, watch) => {
    let isJoined = false;
    let isOpen = true;
    const hint = () => {
      beforeHint();
      onHint();
    };
    function onClose(reason?: unknown): void {
      if (!isOpen) return;
      leave();
      // The backend ends a channel when its hearer loses the right to the profile.
      if (isJoined && reason) hint();
      // It refuses one for the same reason, if the profile went since the first read.
      else if (reason && navigator.onLine) onHint();
      watch.onClose(reason);
    }
    const joins = channels.map((join) => join(hint, { onClose, onBack: watch.onBack }));
    function leave(): void {
      isOpen = false;
      for (const one of joins) one?.();
    }
    const ready = Promise.all(joins.map(async (one) => one?.ready)).then(() => {
      isJoined = true;
    });
    ready.catch(onClose);
    return Object.assign(leave, { ready });
  };
}
