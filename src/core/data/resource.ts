import { assertWhile, createLatest, type IsCurrent } from './currency.ts';
import { createSnapshot } from './snapshot.ts';

export interface ResourceState<T> {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  readonly value: T | null;
  /** Something is shown and being read again. */
  readonly refreshing: boolean;
  /** Why the last read failed. Beside a value it means that the value is older than that. */
  readonly error: unknown;
}

interface ResourceOptions<T> {
  read(assertCurrent: () => void): Promise<T>;
  isCurrent?: IsCurrent;
  /** Whether what was read before may stay on screen after this failure. */
  isPassing?(error: unknown): boolean;
}

const idle = { status: 'idle', value: null, refreshing: false, error: null } as const;

/**
 * Something of the backend on screen. It is read by one request at a time: however often it is
 * asked for meanwhile, one more read follows. What is shown stays until there is something newer.
 */
export function createResource<T>(options: ResourceOptions<T>) {
  const { read, isCurrent, isPassing = () => false } = options;
  const state = createSnapshot<ResourceState<T>>(idle);
  const latest = createLatest(isCurrent);
  let flight: Promise<boolean> | null = null;
  let again = false;

  async function run(isMine: IsCurrent): Promise<boolean> {
    do {
      again = false;
      try {
        const value = await read(assertWhile(isMine, 'RESOURCE_RETIRED'));
        if (!isMine()) return false;
        state.publish({ status: 'ready', value, refreshing: again, error: null });
      } catch (error) {
        if (!isMine()) return false;
        const isKept = state.getSnapshot().value !== null && isPassing(error);
        if (isKept) state.patch({ refreshing: again, error });
        else state.publish({ ...idle, status: again ? 'loading' : 'error', error });
      }
    } while (again);
    return state.getSnapshot().error === null;
  }

  /** Tells whether the newest state was read. */
  function refresh(): Promise<boolean> {
    again = flight !== null;
    if (flight) return flight;
    const isMine = latest.begin();
    if (!isMine()) return Promise.resolve(false);
    const { value } = state.getSnapshot();
    state.patch(value === null ? { status: 'loading', error: null } : { refreshing: true });
    const mine = run(isMine).finally(() => {
      if (flight === mine) flight = null;
    });
    flight = mine;
    return mine;
  }

  /** Empties it, and drops what is still being read. */
  function reset(error: unknown = null): void {
    latest.retire();
    flight = null;
    state.publish(error === null ? idle : { ...idle, status: 'error', error });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    refresh,
    reset,
    dispose() {
      latest.retire();
      state.clear();
    },
  });
}
