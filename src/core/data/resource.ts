import { replaceEqualDeep } from '@tanstack/react-query';
import { assertWhile, createLatest, type IsCurrent } from './currency.ts';
import {
  type CommandState,
  createHeldCommand,
  dropped,
  type HeldCommandOptions,
  type Outcome,
  untilSure,
} from './heldCommand.ts';
import { createHintSubscription, type Hints } from './hintSubscription.ts';
import { assertOnline, type ErrorTest, isRefusedRead, notArrived } from './refusals.ts';
import { createSnapshot } from './snapshot.ts';
import { withWriteTimeout } from './writeTimeout.ts';

export interface ResourceState<T, C = never> {
  /** What never came stays an `error` while it is asked for again: the page would jump at every try. */
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  /** Parts that a re-read finds unchanged keep their identity. */
  readonly value: T | null;
  /** What is shown, a value or the failure, is being read again. */
  readonly refreshing: boolean;
  /** Why the last read failed. Beside a value it means that the value is older than that. */
  readonly error: unknown;
  readonly command: CommandState<C>;
  /** A command is on its way, or what it changed is being read back. */
  readonly saving: boolean;
}

export interface ResourceOptions<T, C, R>
  extends Partial<Omit<HeldCommandOptions<C, R>, 'hasFile'>> {
  read(assertCurrent: () => void): Promise<T>;
  /** Whether what was read before may stay on screen after this failure; by default unless refused. */
  isPassing?: ErrorTest;
  hints?: Hints;
  /**
   * For commands without an id, which could be carried out twice and are therefore never sent again:
   * the reply that `value` gives in place of a lost one, or null while the command does not show in it.
   * `before` is what was on screen when it was given.
   */
  findReply?(value: T, command: Readonly<C>, before: T | null): R | null;
  /** Which commands do carry an id beside those for `findReply`: they are sent again. */
  hasId?(command: Readonly<C>): boolean;
  /** What the reply of a command shows, where that is all and need not be read back. */
  valueIn?(reply: R): T;
}

/** What was on screen when a command was given, also for the screen that hears how it ended. */
const seenBefore = new WeakMap<object, unknown>();

const empty = { status: 'idle', value: null, refreshing: false, error: null } as const;

/** Whoever has waited for longer is told of the failure, also while the next read is under way. */
const patienceMs = 3000;

/**
 * Something of the backend on screen. It is read by one request at a time: however often it is
 * asked for meanwhile, one more read follows. What is shown stays until there is something newer.
 * It takes one command at a time; reads wait for its end, and what it changed is read back.
 */
export function createResource<T, C extends object = never, R = unknown>(
  options: ResourceOptions<T, C, R>,
) {
  const { read, isRefusal, restored, keptAs, outlivesPage, findReply, valueIn } = options;
  const { isPassing = (error) => !isRefusedRead(error) } = options;
  const isCurrent = () => !isDisposed && (options.isCurrent?.() ?? true);
  const latest = createLatest(isCurrent);
  const command = createHeldCommand<C, R>({
    ...{ isCurrent, isRefusal, restored, keptAs, outlivesPage },
    async send(given, isLatest) {
      if (findReply) assertOnline();
      return options.send!(given, isLatest);
    },
    onSettled(outcome, held) {
      // `save` hears of its own. This one was given before the screen was left.
      if (!state.getSnapshot().saving) void save(held, async () => outcome);
    },
  });
  const state = createSnapshot<ResourceState<T, C>>({
    ...empty,
    command: command.getSnapshot(),
    saving: false,
  });
  const hints = createHintSubscription(options.hints, () => {
    if (isActive) void load();
    else isDue = true;
  });
  command.subscribe(() => state.patch({ command: shownCommand() }));

  let flight: Promise<boolean> | null = null;
  let sending: Promise<unknown> | null = null;
  let resting: Promise<unknown> = Promise.resolve();
  const learned = new WeakMap<object, Outcome<R>>();
  let again = false;
  let isDue = true;
  let isActive = true;
  let isDisposed = false;
  let isLooking = false;

  /** Nobody is told of a doubt that the read after it may end in the next moment. */
  function shownCommand(): CommandState<C> {
    const now = command.getSnapshot();
    return isLooking && now.status === 'unknown' ? { ...now, status: 'sending' } : now;
  }

  async function run(isMine: IsCurrent): Promise<boolean> {
    do {
      if (sending) await sending;
      if (!isMine()) return false;
      again = false;
      const unknown = command.held;
      const { value: shown } = state.getSnapshot();
      const began = Date.now();
      try {
        const fresh = await withWriteTimeout(() => read(assertWhile(isMine, 'RESOURCE_RETIRED')));
        if (!isMine()) return false;
        // `update` changed it meanwhile: what was read would take that back until the next read.
        if (state.getSnapshot().value !== shown) continue;
        const value = replaceEqualDeep(shown, fresh);
        state.patch({ status: 'ready', value, refreshing: again, error: null });
        if (unknown && unknown === command.held) learn(unknown, value);
      } catch (error) {
        if (!isMine()) return false;
        const { value, status } = state.getSnapshot();
        const isKept = status === 'error' || (value !== null && isPassing(error));
        const isQuick = again && Date.now() - began < patienceMs;
        if (isKept) state.patch({ refreshing: again, error });
        else if (isQuick) state.patch({ ...empty, status: 'loading', error });
        else state.patch({ ...empty, status: 'error', refreshing: again, error });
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
    const { value, status } = state.getSnapshot();
    const isShown = value !== null || status === 'error';
    state.patch(isShown ? { refreshing: true } : { status: 'loading', error: null });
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

  /** A lost reply is found in what was read: the command ends like any that was confirmed. */
  function learn(held: Readonly<C>, value: T): void {
    const before = (seenBefore.get(held) ?? null) as T | null;
    const reply = findReply?.(value, held, before) ?? null;
    if (reply === null) return;
    const outcome = { end: 'done', reply } as const;
    learned.set(held, outcome);
    command.settle(outcome);
    if (!state.getSnapshot().saving) options.onSettled?.(outcome, held);
  }

  /** Reads what an outcome calls for, which can bring a surer one. */
  async function readAfter(
    outcome: Outcome<R>,
    given: Readonly<C>,
    isVerified: boolean,
  ): Promise<Outcome<R>> {
    if (outcome.end === 'refused') void load();
    if (outcome.end === 'done') {
      if (valueIn && state.getSnapshot().value !== null) update(() => valueIn(outcome.reply));
      else await load();
    }
    if (outcome.end !== 'unknown' || !findReply) return outcome;
    const isRead = await load();
    const found = learned.get(given);
    if (found || !isRead || !isVerified || given !== command.held) return found ?? outcome;
    const refusal = {
      end: 'refused',
      error: notArrived('La modifica non è stata salvata. Puoi riprovare.'),
    } as const;
    command.settle(refusal);
    return refusal;
  }

  /** After `done` the value is the one read back, unless `error` says that this read failed. */
  async function save(
    given: Readonly<C> | null,
    start: () => Promise<Outcome<R>>,
    isVerified = false,
  ): Promise<Outcome<R>> {
    const { saving, value } = state.getSnapshot();
    if (saving || !given) return dropped;
    if (!seenBefore.has(given)) seenBefore.set(given, value);
    isLooking = findReply !== undefined && !isVerified;
    const rest = Promise.withResolvers<void>();
    resting = rest.promise;
    const sent = Promise.withResolvers<void>();
    sending = sent.promise;
    state.patch({ saving: true });
    const answer = await start();
    sending = null;
    sent.resolve();
    const outcome = await readAfter(answer, given, isVerified);
    isLooking = false;
    state.patch({ saving: false, command: shownCommand() });
    if (outcome.end !== 'dropped') options.onSettled?.(outcome, given);
    rest.resolve();
    return outcome;
  }

  const give = (next: C) => save(next, () => command.give(next));

  /** Like `give`, but it resolves only once the outcome is sure and what it changed was read back. */
  async function carryOut(next: C): Promise<Outcome<R>> {
    const outcome = await untilSure(next, give(next));
    await resting;
    return outcome;
  }

  /**
   * For the button beside an unknown outcome. What has an id is sent again; for the rest the record is
   * read, and what does not show in it counts as refused.
   */
  async function repeat(): Promise<Outcome<R>> {
    const { status, held, error } = command.getSnapshot();
    if (status !== 'unknown' || !held) return dropped;
    if (!findReply || options.hasId?.(held)) return save(held, command.repeat);
    return save(held, async () => ({ end: 'unknown', error }), true);
  }

  /** Changes what is shown without a read, as when a further page is added to a list. */
  function update(change: (value: T) => T): void {
    const { value } = state.getSnapshot();
    if (value === null) return;
    // A read that is under way does not know of it, and is made once more.
    again = flight !== null;
    state.patch({ value: change(value) });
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
    give,
    carryOut,
    repeat,
    dismiss: command.dismiss,
    release: command.release,
    update,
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
