import { writeAllNow } from '../page/soon.ts';
import { createLatest, type IsCurrent } from './currency.ts';
import { createBackendError } from './errors.ts';
import { keptForms } from './keptForms.ts';
import { type ErrorTest, isNotArrived, isRefusedWrite } from './refusals.ts';
import { createSnapshot } from './snapshot.ts';
import { unsettledCommands } from './unsettledCommands.ts';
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
  /** Which commands carry a file. Those take minutes on a slow line, so no time limit ends the wait. */
  hasFile?(command: Readonly<C>): boolean;
  /** A command that the device stored before a reload. Its outcome counts as unknown. */
  restored?: C | null;
  /**
   * Account, context and what is changed. Under this name a command without a sure answer outlives its
   * screen: whoever comes back finds it still on its way, or unknown, and hears how it ends.
   */
  keptAs?: string | undefined;
  /**
   * It carries a text that comes back when the application was ended. So does the command then, in doubt,
   * or that text would be sent a second time under another id.
   */
  outlivesPage?: boolean | undefined;
}

type SureOutcome<R> = Extract<Outcome<R>, { end: 'done' | 'refused' }>;

export interface HeldCommand<C, R> {
  readonly held: Readonly<C> | null;
  readonly sending: boolean;
  subscribe(listener: () => void): () => void;
  getSnapshot(): CommandState<C>;
  /** Sends a new command; dropped while another is held. */
  give(command: C): Promise<Outcome<R>>;
  /**
   * The same for a form that closes once it is saved: it resolves when the outcome is sure, and never
   * with `unknown`, however often the command is repeated until then, and by whichever screen.
   */
  carryOut(command: C): Promise<Outcome<R>>;
  /** Sends the held command again, unchanged, so that the backend knows it by its id. */
  repeat(): Promise<Outcome<R>>;
  /** Takes up a command that the device kept. Its outcome counts as unknown; nothing happens while another is held. */
  restore(command: C): void;
  /** Ends the held command by an outcome that was found out in another way than by its reply. */
  settle(outcome: SureOutcome<R>): void;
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
const isSure = <R>(outcome: Outcome<R>): outcome is SureOutcome<R> =>
  outcome.end === 'done' || outcome.end === 'refused';

/** Waits for the sure end of a command, which a later attempt or another screen may bring. */
export async function untilSure<R>(
  command: object,
  sent: Promise<Outcome<R>>,
): Promise<Outcome<R>> {
  const outcome = await sent;
  const isOpen = outcome.end === 'unknown' || unsettledCommands.has(command);
  return isOpen ? (unsettledCommands.whenSettled(command) as Promise<Outcome<R>>) : outcome;
}

/**
 * One command at a time, for a change that must happen once: whoever makes it puts its id into the
 * command, and it is sent unchanged until a sure answer releases it.
 */
export function createHeldCommand<C extends object, R>(
  options: HeldCommandOptions<C, R>,
): HeldCommand<C, R> {
  const { send, isCurrent = () => true, isRefusal = isRefusedWrite, restored, keptAs } = options;
  const deviceKey = options.outlivesPage && keptAs ? `command ${keptAs}` : null;
  const latest = createLatest(isCurrent);
  const state = createSnapshot<CommandState<C>>(
    restored ? { status: 'unknown', held: restored, error: null } : idle,
  );
  let flight: object | null = null;

  async function attempt(
    command: Readonly<C>,
    isLatest: IsCurrent,
    isRepeated: boolean,
  ): Promise<Outcome<R>> {
    const start = async () => send(command, isLatest);
    try {
      const reply = options.hasFile?.(command) ? await start() : await withWriteTimeout(start);
      return { end: 'done', reply };
    } catch (error) {
      // That a repetition stayed on the device says nothing about the attempt before it.
      const isRefused = isRefusal(error) || (isNotArrived(error) && !isRepeated);
      // Once the screen has gone, its own checks fail too, and they say nothing about the command.
      return { end: isRefused && isLatest() ? 'refused' : 'unknown', error };
    }
  }

  function conclude(held: Readonly<C>, outcome: Outcome<R>): void {
    const error = 'error' in outcome ? outcome.error : null;
    flight = null;
    if (deviceKey && isSure(outcome)) keptForms.close(deviceKey);
    if (outcome.end === 'done') state.publish(idle);
    else if (outcome.end === 'refused') state.publish({ status: 'refused', held: null, error });
    else state.publish({ status: 'unknown', held, error });
    if (isSure(outcome)) unsettledCommands.settle(held, outcome);
  }

  async function follow(
    held: Readonly<C>,
    start: (isLatest: IsCurrent) => Promise<Outcome<R>>,
  ): Promise<Outcome<R>> {
    const isLatest = latest.begin();
    const mine = {};
    flight = mine;
    state.publish({ status: 'sending', held, error: null });
    const answer = await start(isLatest);
    if (flight !== mine) return dropped;
    const outcome = isLatest() ? answer : dropped;
    conclude(held, outcome);
    if (outcome.end !== 'dropped') options.onSettled?.(outcome, held);
    return outcome;
  }

  async function run(held: Readonly<C> | null, isRepeated = false): Promise<Outcome<R>> {
    if (!held || flight || !isCurrent()) return dropped;
    return follow(held, (isLatest) => {
      const answer = attempt(held, isLatest, isRepeated);
      unsettledCommands.keep(keptAs, held, answer);
      if (deviceKey) {
        keptForms.set(deviceKey, { command: { typed: held, over: null } });
        void writeAllNow();
      }
      return answer;
    });
  }

  async function give(command: C): Promise<Outcome<R>> {
    return state.getSnapshot().held ? dropped : run(Object.freeze(command));
  }

  function release(): void {
    const { held } = state.getSnapshot();
    latest.retire();
    flight = null;
    if (deviceKey && held) keptForms.close(deviceKey);
    state.publish(idle);
    if (held) unsettledCommands.settle(held, dropped);
  }

  const left = restored ? undefined : unsettledCommands.find(keptAs);
  if (left) void follow(left.command as C, () => left.answer as Promise<Outcome<R>>);

  /** What the device kept may arrive only after the screen. */
  function takeUp(): void {
    const kept = deviceKey && keptForms.get(deviceKey)?.command?.typed;
    if (kept && !unsettledCommands.find(keptAs)) restore(kept as C);
  }
  takeUp();
  const stopWaiting = deviceKey ? keptForms.subscribe(takeUp) : () => {};

  function restore(kept: C): void {
    if (state.getSnapshot().held) return;
    void follow(kept, async () => ({ end: 'unknown', error: createBackendError() }));
  }

  return Object.freeze({
    restore,
    get held() {
      return state.getSnapshot().held;
    },
    get sending() {
      return flight !== null;
    },
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    give,
    carryOut: (command: C) => untilSure(command, give(command)),
    repeat: () => run(state.getSnapshot().held, true),
    settle(outcome: SureOutcome<R>) {
      const { held } = state.getSnapshot();
      if (held) conclude(held, outcome);
    },
    lose: latest.retire,
    dismiss() {
      if (state.getSnapshot().status === 'refused') state.publish(idle);
    },
    release,
    dispose() {
      stopWaiting();
      state.clear();
      if (keptAs === undefined) return release();
      latest.retire();
      flight = null;
    },
  });
}
