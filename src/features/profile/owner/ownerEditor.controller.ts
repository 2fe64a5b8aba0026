import { errorCode } from '#core/data/errors.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { createListeners } from '#core/data/listeners.ts';
import { isRefusedRead, offlineText } from '#core/data/refusals.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';

export interface EditorResourceState<Data> {
  /** `uncertain`: a save may or may not stand. No other is taken until `verify` has told. */
  readonly phase: 'waiting' | 'forbidden' | 'loading' | 'ready' | 'error' | 'uncertain';
  /** Stays through re-reads, outages and `uncertain`; parts that did not change keep their identity. */
  readonly data: Data | null;
  /** From the press until the save was read back: fields are disabled. */
  readonly saving: boolean;
  readonly rechecking: boolean;
  /** The last read failed, so `data` may be out of date. */
  readonly transportInterrupted: boolean;
  /** The backend will not show the profile: saved copies of it must go too. */
  readonly isRefused: boolean;
  /** Why the last save surely changed nothing. */
  readonly error: string | null;
}

export interface OwnerEditorOptions<Data, Input, Command> {
  /** Gives a checked projection. */
  read(assertCurrent: () => void): Promise<Data>;
  /** Makes the command from the data read last. When it throws, nothing is sent. */
  prepare(input: Input, data: Data): Command;
  /** Rejects unless the reply is a receipt. */
  write(command: Command): Promise<unknown>;
  /** Whether the data hold what the command changes: a save whose reply was lost ends by this. */
  shows(data: Data, command: Command): boolean;
  /** Account, context and profile, under which an unsettled save outlives the page. */
  keptAs?: string | undefined;
  hints?: Hints;
  onConfirmedSave?(data: Data, command: Command): void;
}

/**
 * Makes a change that sends more than was edited, so that the rest of it is as new as can be. Null where
 * it would overwrite what was changed elsewhere and the owner has not seen.
 */
export type ChangeOver<Data, Input> = (latest: Data) => Input | null;

const failure = (message: string, code: string) => Object.assign(new Error(message), { code });

export const editorScopeChangedError = () =>
  failure('Il profilo attivo è cambiato. Riapri la modifica.', 'EDITOR_SCOPE_CHANGED');

const unconfirmed = () => failure('Il salvataggio non è confermato.', 'EDITOR_SAVE_UNCONFIRMED');

/** The editor's phase tells of this failure, so a form need not. */
export const isUnconfirmedSave = (error: unknown) => errorCode(error) === 'EDITOR_SAVE_UNCONFIRMED';

export const saveFailureText = (error: unknown): string =>
  (error instanceof Error && error.message) || 'Impossibile salvare le modifiche';

/** The profile of a worker or company in its owner's hands: a save counts once it was read back. */
export function createOwnerEditor<Data, Input, Command extends object>(
  options: OwnerEditorOptions<Data, Input, Command>,
) {
  type Change = Input | ChangeOver<Data, Input>;
  const isMadeOver = (given: Change): given is ChangeOver<Data, Input> =>
    typeof given === 'function';

  /** Reads are numbered: only one that began after a save can show it. */
  let begun = 0;
  let confirmed = 0;
  let savedAfter = -1;
  /** Saved, but not yet read back. */
  let unread: Command | null = null;
  /** The last that surely stands. */
  let written: Command | null = null;
  let preparing = false;
  let error: string | null = null;

  const resource = createResource<Data, Command>({
    async read(assertCurrent) {
      const mine = ++begun;
      const data = await options.read(assertCurrent);
      assertCurrent();
      confirmed = Math.max(confirmed, mine);
      return data;
    },
    async send(command) {
      await options.write(command);
      written = command;
    },
    findReply: (data, command) => (options.shows(data, command) ? true : null),
    keptAs: options.keptAs,
    hints: options.hints,
    isPassing: (why) => !isRefusedRead(why) && !errorCode(why)?.startsWith('INVALID'),
    onSettled(outcome, command) {
      if (outcome.end !== 'done') return;
      unread = command;
      if (resource.getSnapshot().error) savedAfter = begun;
      follow();
    },
  });

  function view(): EditorResourceState<Data> {
    const { status, value: data, refreshing, command, error: readError } = resource.getSnapshot();
    const saving = preparing || resource.getSnapshot().saving;
    const isInDoubt = command.status === 'unknown' || (!saving && confirmed <= savedAfter);
    const withoutData = status === 'error' ? 'error' : 'loading';
    return {
      phase: data === null ? withoutData : isInDoubt ? 'uncertain' : 'ready',
      data,
      saving,
      rechecking: refreshing,
      transportInterrupted: data !== null && readError !== null,
      isRefused: isRefusedRead(readError),
      error,
    };
  }
  const state = createSnapshot(view());
  const publish = () => state.publish(view());
  const confirmations = createListeners<void>('owner editor');
  resource.subscribe(follow);

  /** Everybody who shows the profile hears of a save once it was read back. */
  function follow(): void {
    const { value } = resource.getSnapshot();
    const command = unread;
    publish();
    if (!command || value === null || confirmed <= savedAfter) return;
    unread = null;
    confirmations.tell();
    try {
      options.onConfirmedSave?.(value, command);
    } catch (why) {
      console.error('owner editor: a listener of the save failed', why);
    }
  }

  async function readAgain(): Promise<void> {
    if (await resource.refresh()) return;
    throw navigator.onLine
      ? (resource.getSnapshot().error ?? editorScopeChangedError())
      : failure(offlineText, 'OFFLINE');
  }

  /** Nothing is written over data that the owner has not seen. */
  async function inputOver(given: Change, shown: Data): Promise<Input> {
    const { refreshing, error: readError } = resource.getSnapshot();
    // Where sockets are blocked, no hint has told of what was saved from another device.
    if (isMadeOver(given) || refreshing || readError) await readAgain();
    const latest = resource.getSnapshot().value!;
    if (isMadeOver(given)) {
      const input = given(latest);
      if (input !== null) return input;
    } else if (latest === shown) return given;
    const message = 'Il profilo è stato appena aggiornato. Controlla i dati e salva di nuovo.';
    throw failure(message, 'EDITOR_DATA_CHANGED');
  }

  /** Waits until a save that stands was also read back. */
  async function readBack(): Promise<Data> {
    if (unread) {
      const told = Promise.withResolvers<void>();
      const stop = confirmations.subscribe(told.resolve);
      await told.promise;
      stop();
    }
    return resource.getSnapshot().value!;
  }

  async function send(given: Change, shown: Data): Promise<Data> {
    const input = await inputOver(given, shown);
    const command = options.prepare(input, resource.getSnapshot().value!);
    const sent = resource.carryOut(command);
    preparing = false;
    const outcome = await sent;
    if (outcome.end === 'done') return readBack();
    if (outcome.end === 'refused') throw outcome.error;
    // Whoever left and came back before the reply has another editor, which reads the save back.
    throw written === command ? unconfirmed() : editorScopeChangedError();
  }

  function fail(why: unknown): never {
    error = saveFailureText(why);
    publish();
    throw why;
  }

  /** Rejects as soon as nobody knows how the save has ended. */
  function orDoubt(saved: Promise<Data>): Promise<Data> {
    const doubt = Promise.withResolvers<never>();
    const stop = state.subscribe(() => {
      if (state.getSnapshot().phase === 'uncertain') doubt.reject(unconfirmed());
    });
    return Promise.race([saved, doubt.promise]).finally(stop);
  }

  /**
   * Resolves with the data read back, which can take until the person has verified the save; rejects
   * when it surely changed nothing. Whoever cannot wait that long gives `whenLate`: a doubt then
   * rejects at once, and `whenLate` is called if the save turns out to stand.
   */
  async function save(given: Change, whenLate?: () => void): Promise<Data> {
    const { phase, data, saving } = state.getSnapshot();
    if (saving) throw new Error('Salvataggio già in corso.');
    if (phase === 'uncertain') throw unconfirmed();
    if (data === null) throw editorScopeChangedError();
    preparing = true;
    error = null;
    publish();
    const saved = send(given, data)
      .finally(() => (preparing = false))
      .catch(fail)
      .finally(publish);
    if (!whenLate) return saved;
    return orDoubt(saved).catch((why) => {
      if (isUnconfirmedSave(why)) saved.then(whenLate, () => {});
      throw why;
    });
  }

  /** For the button beside a doubt: afterwards it is known how the save has ended. */
  async function verify(): Promise<void> {
    if (resource.getSnapshot().command.status !== 'unknown') return void resource.refresh();
    const outcome = await resource.repeat();
    if (outcome.end === 'refused') error = saveFailureText(outcome.error);
    publish();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    save,
    verify,
    refresh: resource.refresh,
    setActive: resource.setActive,
    dismissError() {
      error = null;
      publish();
    },
    /** Nothing is in doubt or being saved, so the page may stay as it is while hidden. */
    canRetain() {
      const { phase, saving } = state.getSnapshot();
      return phase === 'ready' && !saving;
    },
    dispose() {
      resource.dispose();
      state.clear();
    },
  });
}

export type OwnerEditorController<Data, Input> = ReturnType<
  typeof createOwnerEditor<Data, Input, object>
>;
