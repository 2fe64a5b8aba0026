import { errorCode } from '#core/data/errors.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';

export interface EditorResourceState<Data> {
  /** `uncertain`: a save may or may not stand. No other is taken before the next read. */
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
  hints?: Hints;
  onConfirmedSave?(data: Data, command: Command): void;
}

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
  /** Reads are numbered: only one that began after a doubt can end it. */
  let begun = 0;
  let confirmed = 0;
  let doubtedAfter = -1;
  let saving = false;
  let error: string | null = null;

  const resource = createResource<Data, Command>({
    async read(assertCurrent) {
      const mine = ++begun;
      const data = await options.read(assertCurrent);
      assertCurrent();
      confirmed = Math.max(confirmed, mine);
      return data;
    },
    send: (command) => options.write(command),
    hints: options.hints,
    isRepeatable: false,
    isPassing: (why) => !isRefusedRead(why) && !errorCode(why)?.startsWith('INVALID'),
  });

  function view(): EditorResourceState<Data> {
    const { status, value: data, refreshing, command, error: readError } = resource.getSnapshot();
    const isInDoubt = !saving && (command.status === 'unknown' || confirmed <= doubtedAfter);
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
  resource.subscribe(publish);

  /** Nothing is written over data that the owner has not seen. */
  async function confirmShown(shown: Data): Promise<void> {
    const { refreshing, error: readError } = resource.getSnapshot();
    if ((refreshing || readError) && !(await resource.refresh())) {
      throw navigator.onLine
        ? (resource.getSnapshot().error ?? editorScopeChangedError())
        : failure('Sei offline. Riprova quando torni online.', 'OFFLINE');
    }
    if (resource.getSnapshot().value !== shown) {
      const message = 'Il profilo è stato appena aggiornato. Controlla i dati e salva di nuovo.';
      throw failure(message, 'EDITOR_DATA_CHANGED');
    }
  }

  async function send(input: Input, shown: Data): Promise<Data> {
    await confirmShown(shown);
    const command = options.prepare(input, shown);
    const outcome = await resource.give(command);
    if (outcome.end === 'dropped') throw editorScopeChangedError();
    if (outcome.end === 'refused') throw outcome.error;
    if (outcome.end === 'unknown') throw unconfirmed();
    const { value, error: readError } = resource.getSnapshot();
    if (value === null || readError) {
      doubtedAfter = begun;
      throw unconfirmed();
    }
    try {
      options.onConfirmedSave?.(value, command);
    } catch (why) {
      console.error('owner editor: a listener of the save failed', why);
    }
    return value;
  }

  /** Resolves with the data read back, and rejects in every other case. */
  async function save(input: Input): Promise<Data> {
    const { phase, data } = state.getSnapshot();
    if (saving) throw new Error('Salvataggio già in corso.');
    if (phase === 'uncertain') throw unconfirmed();
    if (data === null) throw editorScopeChangedError();
    saving = true;
    error = null;
    publish();
    try {
      return await send(input, data);
    } catch (why) {
      if (!isUnconfirmedSave(why)) error = saveFailureText(why);
      throw why;
    } finally {
      saving = false;
      publish();
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    save,
    refresh: resource.refresh,
    setActive: resource.setActive,
    /** For a command beside `save` whose outcome is in doubt: `uncertain` until the next read. */
    invalidate() {
      doubtedAfter = begun;
      publish();
    },
    dismissError() {
      error = null;
      publish();
    },
    /** Nothing is in doubt or being saved, so the page may stay as it is while hidden. */
    canRetain: () => state.getSnapshot().phase === 'ready' && !saving,
    dispose() {
      resource.dispose();
      state.clear();
    },
  });
}

export type OwnerEditorController<Data, Input> = ReturnType<
  typeof createOwnerEditor<Data, Input, object>
>;
