import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { isAccessLost, isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { removeVersionedDraft } from '#core/data/versionedDraft.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { tellOwnJobChange } from '../announcement/ownJobChanges.controller.ts';
import {
  applicationAttemptStorageKey,
  type ApplicationCommand,
  type ApplicationIntent,
  type ApplicationValues,
  newApplicationAttempt,
  readApplicationAttempt,
} from './attempt.records.ts';
import type { JobApplication } from './jobApplication.records.ts';

export interface ApplicationSendState {
  /** `stale` follows a sure refusal, `uncertain` anything that can be tried again. */
  phase?: 'sending' | 'done' | 'stale' | 'uncertain';
  application?: JobApplication;
  denied?: boolean;
  message?: string;
}

interface SendOptions {
  /** Null while no context is ready. */
  intent: ApplicationIntent | null;
  storage: Storage | null;
  /** With what was on screen when an answer was given. */
  call(command: ApplicationCommand, shown?: string): Promise<JobApplication>;
  onSuccess(application: JobApplication): void;
  onDenied(): void;
}

export const applicationSendFailureText = (error: unknown) =>
  isRefusedWrite(error) || isAccessLost(error)
    ? 'Il profilo o l’opportunità sono cambiati. Aggiorna i dettagli prima di riprovare.'
    : 'Risposta non ricevuta. Puoi riprovare lo stesso invio: non verrà creata una seconda proposta.';

/** Stores a command before it leaves, and sends only that one until the backend says yes or no. */
export function createApplicationSend({ intent, storage, call, onSuccess, onDenied }: SendOptions) {
  const state = createSnapshot<ApplicationSendState>({});
  const key = intent ? applicationAttemptStorageKey(intent) : '';
  const command = createHeldCommand<ApplicationCommand, JobApplication>({
    send: (held) => call(held, stored().attempt?.shown).finally(tellOwnJobChange),
    onSettled: settle,
  });
  let isOver = false;

  function stored() {
    try {
      return { attempt: intent && readApplicationAttempt(storage, intent), storageError: false };
    } catch {
      return { attempt: null, storageError: true };
    }
  }

  function store(values: ApplicationValues, shown?: string) {
    try {
      storage?.setItem(key, JSON.stringify(newApplicationAttempt(intent!, values, shown)));
    } catch {
      return null;
    }
    const { attempt } = stored();
    if (!attempt) removeVersionedDraft(storage, key);
    return attempt;
  }

  function settle(outcome: Outcome<JobApplication>): void {
    if (outcome.end === 'dropped') return;
    if (outcome.end !== 'unknown') removeVersionedDraft(storage, key);
    if (outcome.end === 'done') {
      state.publish({ phase: 'done', application: outcome.reply });
      return onSuccess(outcome.reply);
    }
    const denied = isAccessLost(outcome.error);
    const phase = outcome.end === 'refused' ? 'stale' : 'uncertain';
    state.publish({ phase, denied, message: applicationSendFailureText(outcome.error) });
    if (denied) onDenied();
  }

  /** Without values, or while a command is stored, that one is sent again. */
  async function send(values?: ApplicationValues, shown?: string): Promise<void> {
    const before = stored();
    if (isOver || !intent || before.storageError || command.sending || tellOffline()) return;
    const attempt = before.attempt ?? (values && store(values, shown));
    if (!attempt) {
      const message = 'Impossibile salvare l’invio sul dispositivo. Nessuna richiesta inviata.';
      // With nothing to repeat, another tab has had the answer: only a fresh read leads on.
      return state.publish(values ? { phase: 'uncertain', message } : { phase: 'stale' });
    }
    state.publish({ phase: 'sending' });
    // What counts is the device's copy, which all tabs share.
    command.release();
    await command.give(attempt.payload);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    stored,
    send,
    dispose() {
      isOver = true;
      command.dispose();
    },
  });
}
