import { replaceEqualDeep } from '@tanstack/react-query';
import { assertWhile, createLatest, type IsCurrent } from './currency.ts';
import {
  type CommandState,
  createHeldCommand,
  dropped,
  type HeldCommandOptions,
  type Outcome,
} from './heldCommand.ts';
import { createHintSubscription, type Hints } from './hintSubscription.ts';
import { type ErrorTest, isRefusedRead } from './refusals.ts';
import { createSnapshot } from './snapshot.ts';
import { withWriteTimeout } from './writeTimeout.ts';

export interface ResourceState<T, C = never> {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  /** Parts that a re-read finds unchanged keep their identity. */
  readonly value: T | null;
  /** Something is shown and being read again. */
  readonly refreshing: boolean;
  /** Why the last read failed. Beside a value it means that the value is older than that. */
  readonly error: unknown;
  readonly command: CommandState<C>;
  /** A command is on its way, or what it changed is being read back. */
  readonly saving: boolean;
}

export interface ResourceOptions<T, C, R> extends Partial<HeldCommandOptions<C, R>> {
  read(assertCurrent: () => void): Promise<T>;
  /** Whether what was read before may stay on screen after this failure; by default unless refused. */
  isPassing?: ErrorTest;
  hints?: Hints;
  /** False for commands without an id: an unknown one is never sent again, the next read ends it. */
  isRepeatable?: boolean;
}

const empty = { status: 'idle', value: null, refreshing: false, error: null } as const;

/**
 * Something of the backend on screen. It is read by one request at a time: however often it is
 * asked for meanwhile, one more read follows. What is shown stays until there is something newer.
 * It takes one command at a time; reads wait for its end, and what it changed is read back.
 */
export function createResource<T, C extends object = never, R = unknown>(
  options: ResourceOptions<T, C, R>,
) {
  const { read, send, isRefusal, restored, isRepeatable = true } = options;
  const { isPassing = (error) => !isRefusedRead(error) } = options;
  const isCurrent = () => !isDisposed && (options.isCurrent?.() ?? true);
  const latest = createLatest(isCurrent);
  const command = createHeldCommand<C, R>({ send: send!, isCurrent, isRefusal, restored });
  const state = createSnapshot<ResourceState<T, C>>({
    ...empty,
    command: command.getSnapshot(),
    saving: false,
  });
  const hints = createHintSubscription(options.hints, () => {
    if (isActive) void load();
    else isDue = true;
  });
  command.subscribe(() => state.patch({ command: command.getSnapshot() }));

  let flight: Promise<boolean> | null = null;
  let sending: Promise<unknown> | null = null;
  let again = false;
  let isDue = true;
  let isActive = true;
  let isDisposed = false;

  async function run(isMine: IsCurrent): Promise<boolean> {
    do {
      if (sending) await sending;
      if (!isMine()) return false;
      again = false;
      const unknown = command.held;
      try {
        const fresh = await withWriteTimeout(() => read(assertWhile(isMine, 'RESOURCE_RETIRED')));
        if (!isMine()) return false;
        const value = replaceEqualDeep(state.getSnapshot().value, fresh);
        state.patch({ status: 'ready', value, refreshing: again, error: null });
        if (!isRepeatable && unknown && unknown === command.held) command.release();
      } catch (error) {
        if (!isMine()) return false;
        const isKept = state.getSnapshot().value !== null && isPassing(error);
        if (isKept) state.patch({ refreshing: again, error });
        else state.patch({ ...empty, status: again ? 'loading' : 'error', error });
      }
    } while (again);
    if (isMine()) flight = null;
    return state.getSnapshot().error === null;
  }

  function load(): Promise<boolean> {
    again = flight !== null;
    if (flight) return flight;
    const isMine = latest.begin();
    if (!isMine()) return Promise.resolve(false);
    isDue = false;
    const { value } = state.getSnapshot();
    state.patch(value === null ? { status: 'loading', error: null } : { refreshing: true });
    const mine = run(isMine).finally(() => {
      if (flight === mine) flight = null;
    });
    flight = mine;
    return mine;
  }

  /** Tells whether the newest state was read. The read never waits for the hint channel. */
  function refresh(): Promise<boolean> {
    const reading = load();
    if (isCurrent()) hints.join();
    return reading;
  }

  /** The state once no read is under way. It starts none. */
  async function whenRead(): Promise<ResourceState<T, C>> {
    return flight ? flight.then(whenRead) : state.getSnapshot();
  }

  /** After `done` the value is the one read back, unless `error` says that this read failed. */
  async function save(start: () => Promise<Outcome<R>>): Promise<Outcome<R>> {
    if (state.getSnapshot().saving) return dropped;
    const sent = start();
    const { held } = command;
    sending = sent;
    state.patch({ saving: true });
    const outcome = await sent;
    sending = null;
    if (outcome.end === 'done') await load();
    else if (outcome.end === 'refused') void load();
    state.patch({ saving: false });
    if (held && outcome.end !== 'dropped') options.onSettled?.(outcome, held);
    return outcome;
  }

  /** Empties it, and drops what is still being read. A held command stays. */
  function reset(error: unknown = null): void {
    latest.retire();
    flight = null;
    state.patch(error === null ? empty : { ...empty, status: 'error', error });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    refresh,
    reset,
    whenRead,
    give: (next: C) => save(() => command.give(next)),
    repeat: () => save(async () => (isRepeatable ? command.repeat() : dropped)),
    dismiss: command.dismiss,
    release: command.release,
    /** Changes what is shown without a read, as when a further page is added to a list. */
    update(change: (value: T) => T) {
      const { value } = state.getSnapshot();
      if (value === null) return;
      // A read that is under way began before this change, and must not have the last word.
      again = flight !== null;
      state.patch({ value: change(value) });
    },
    /** While inactive, hints are only noted. Active, it reads if it may have missed something. */
    setActive(next: boolean) {
      isActive = next;
      const isBehind = isDue || hints.isLost() || state.getSnapshot().error !== null;
      if (next && isBehind) void refresh();
    },
    dispose() {
      isDisposed = true;
      hints.leave();
      command.dispose();
      state.clear();
    },
  });
}

export type Resource<T, C extends object = never, R = unknown> = ReturnType<
  typeof createResource<T, C, R>
>;
