import { createLatest, type IsCurrent } from './currency.ts';
import { type ErrorTest, isRefusedWrite } from './refusals.ts';
import { createSnapshot } from './snapshot.ts';
import { withWriteTimeout } from './writeTimeout.ts';

export type Outcome<R> =
  | { readonly end: 'done'; readonly reply: R }
  /** The backend said no, so nothing changed and the command is gone. */
  | { readonly end: 'refused'; readonly error: unknown }
  /** It may have been carried out. The command is kept, to be sent again as it is. */
  | { readonly end: 'unknown'; readonly error: unknown }
  /** It was not sent, or nobody waits for its answer any more. */
  | { readonly end: 'dropped' };

export interface CommandState<C> {
  readonly status: 'idle' | 'sending' | 'unknown' | 'refused';
  /** What is on its way or may have arrived; null when the next command can be given. */
  readonly held: Readonly<C> | null;
  /** Why it is unknown or was refused. */
  readonly error: unknown;
}

export interface HeldCommandOptions<C, R> {
  /** Sends and checks the reply: a reply that cannot be trusted leaves the outcome unknown. */
  send(command: Readonly<C>, isCurrent: IsCurrent): Promise<R>;
  isCurrent?: IsCurrent;
  /** Which failures prove that nothing was changed: `isRefusedWrite` unless given. */
  isRefusal?: ErrorTest;
  /** Hears the end of every attempt, the first or a repeated one, unless it was dropped. */
  onSettled?(outcome: Outcome<R>, command: Readonly<C>): void;
  /** A command that the device stored before a reload. Its outcome counts as unknown. */
  restored?: C | null;
}

export interface HeldCommand<C, R> {
  readonly held: Readonly<C> | null;
  readonly sending: boolean;
  subscribe(listener: () => void): () => void;
  getSnapshot(): CommandState<C>;
  /** Sends a new command; dropped while another is held. */
  give(command: C): Promise<Outcome<R>>;
  /** Sends the held command again, unchanged, so that the backend knows it by its id. */
  repeat(): Promise<Outcome<R>>;
  /** The answer on its way no longer counts, but the command stays. */
  lose(): void;
  /** Forgets a refusal. A held command stays. */
  dismiss(): void;
  /** Forgets everything. */
  release(): void;
  dispose(): void;
}

export const dropped = Object.freeze({ end: 'dropped' });
const idle = { status: 'idle', held: null, error: null } as const;

/**
 * One command at a time, for a change that must happen once: whoever makes it puts its id into the
 * command, and it is sent unchanged until a sure answer releases it.
 */
export function createHeldCommand<C extends object, R>(
  options: HeldCommandOptions<C, R>,
): HeldCommand<C, R> {
  const { send, isCurrent = () => true, isRefusal = isRefusedWrite, restored } = options;
  const latest = createLatest(isCurrent);
  const state = createSnapshot<CommandState<C>>(
    restored ? { status: 'unknown', held: restored, error: null } : idle,
  );
  let flight: object | null = null;

  async function attempt(command: Readonly<C>, isLatest: IsCurrent): Promise<Outcome<R>> {
    try {
      return { end: 'done', reply: await withWriteTimeout(() => send(command, isLatest)) };
    } catch (error) {
      return { end: isRefusal(error) ? 'refused' : 'unknown', error };
    }
  }

  async function run(held: Readonly<C> | null): Promise<Outcome<R>> {
    if (!held || flight || !isCurrent()) return dropped;
    const isLatest = latest.begin();
    const mine = {};
    flight = mine;
    state.publish({ status: 'sending', held, error: null });
    const answer = await attempt(held, isLatest);
    if (flight !== mine) return dropped;
    flight = null;
    const outcome = isLatest() ? answer : dropped;
    const error = 'error' in outcome ? outcome.error : null;
    if (outcome.end === 'done') state.publish(idle);
    else if (outcome.end === 'refused') state.publish({ status: 'refused', held: null, error });
    else state.publish({ status: 'unknown', held, error });
    if (outcome.end !== 'dropped') options.onSettled?.(outcome, held);
    return outcome;
  }

  function release(): void {
    latest.retire();
    flight = null;
    state.publish(idle);
  }

  return Object.freeze({
    get held() {
      return state.getSnapshot().held;
    },
    get sending() {
      return flight !== null;
    },
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    give: async (command: C) => (state.getSnapshot().held ? dropped : run(Object.freeze(command))),
    repeat: () => run(state.getSnapshot().held),
    lose: latest.retire,
    dismiss() {
      if (state.getSnapshot().status === 'refused') state.publish(idle);
    },
    release,
    dispose() {
      state.clear();
      release();
    },
  });
}
