import { backendNow } from '#core/data/backendClock.ts';
import { assertWhile, createLatest } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { isUuidString } from '#core/data/guards.ts';
import { hasStatus } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  type AdminAccountResetService,
  type AdminResetReply,
  hasEnded,
  type ResetJobRequest,
  type ResetManageRequest,
  resetPhrase,
} from './reset.records.ts';

export interface ResetSnapshot {
  phase: AdminResetReply['phase'] | 'idle' | 'working' | 'expired' | 'uncertain' | 'forbidden';
  /** The last reply that was accepted. It stays while the next is awaited or unknown. */
  data: AdminResetReply | null;
  message: string | null;
}

type Command =
  | { action: 'prepare' | 'confirm' | 'recover'; payload: ResetManageRequest }
  | { action: 'resume' | 'status'; payload: ResetJobRequest };

interface ResetOptions {
  acting: Acting;
  service: AdminAccountResetService;
}

const idle = { phase: 'idle', data: null, message: null } as const;

function newIntent() {
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  const token = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return { operation_id: crypto.randomUUID(), token };
}

/** A confirmed plan becomes the job of the same id. */
const jobIdOf = ({ payload }: Command) =>
  ('plan_id' in payload ? payload.plan_id : undefined) ?? payload.job_id;

function answers(reply: AdminResetReply, command: Command): boolean {
  if (reply.phase === 'job') return reply.job_id === jobIdOf(command);
  if (reply.phase !== 'preview') return true;
  const asked = 'target_account_id' in command.payload ? command.payload.target_account_id : '';
  return reply.target_account_id.toLowerCase() === asked.toLowerCase();
}

/**
 * One reset at a time. The last command is remembered even after its answer, since its token proves
 * the next step; while its outcome is unknown no other erasure can be begun.
 */
export function createAccountResetController({ acting, service }: ResetOptions) {
  const { expected_account_id: accountId, ...context } = acting;
  const state = createSnapshot<ResetSnapshot>(idle);
  const { getSnapshot } = state;
  const latest = createLatest();
  let isActive = false;
  let remembered: Command | null = null;
  let target = '';

  const mayAct = () => isActive && getSnapshot().phase !== 'working';

  function forget(phase: ResetSnapshot['phase'], message: string | null = null): void {
    remembered = null;
    state.publish({ phase, data: null, message });
  }

  function fail(error: unknown, { action }: Command): void {
    if (hasStatus(401, 403)(error)) {
      forget('forbidden', 'Accesso amministrativo non disponibile. Verifica la sessione.');
    } else if (action === 'confirm' && hasStatus(409)(error)) {
      forget('expired', 'Il piano non è più valido. Prepara una nuova verifica.');
    } else {
      const message =
        'Esito non verificato. Controlla o riprova la stessa richiesta prima di avviarne un’altra.';
      state.patch({ phase: 'uncertain', message });
    }
  }

  /** Whoever took the procedure over drives it alone: to everybody else the backend only tells its stage. */
  function messageFor(reply: AdminResetReply, { action }: Command): string | null {
    const { data } = getSnapshot();
    if (action !== 'resume' || reply.phase !== 'job' || hasEnded(reply)) return null;
    if (data?.phase !== 'job' || data.stage !== reply.stage) return null;
    return 'Il reset non è andato avanti: un altro amministratore può averlo ripreso. Per proseguire da qui, premi «Verifica di nuovo l’autorizzazione».';
  }

  async function send(command: Command): Promise<void> {
    if (!mayAct() || tellOffline()) return;
    // Asking for the status must not displace the command that may have to be sent again.
    if (command.action !== 'status') remembered = command;
    const isMine = latest.begin();
    state.patch({ phase: 'working', message: null });
    const assertCurrent = assertWhile(isMine, 'RESET_RETIRED');
    const options = { expectedAccountId: accountId, assertCurrent };
    try {
      const data = await withWriteTimeout(() =>
        service[command.action](command.payload as never, options),
      );
      if (!answers(data, command)) throw codeError('RESET_RECEIPT_MISMATCH', { status: 503 });
      if (isMine()) state.publish({ phase: data.phase, data, message: messageFor(data, command) });
    } catch (error) {
      if (isMine()) fail(error, command);
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot,

    async prepare(target_account_id: string) {
      if (!mayAct() || getSnapshot().phase !== 'idle') return;
      target = target_account_id.toLowerCase();
      if (!isUuidString(target) || target === accountId.toLowerCase()) {
        return state.patch({ message: 'Inserisci l’ID completo di un altro account.' });
      }
      await send({ action: 'prepare', payload: { ...context, target_account_id, ...newIntent() } });
    },

    async confirm(target_account_id: string, confirmation: string) {
      const { phase, data } = getSnapshot();
      if (phase !== 'preview' || data?.phase !== 'preview' || !remembered) return;
      // By both clocks: this device's may have been put right since it was compared.
      if (Math.min(backendNow(), Date.now()) >= Date.parse(data.expires_at)) {
        return forget('expired', 'Il piano è scaduto. Prepara una nuova verifica.');
      }
      if (target_account_id !== data.target_account_id || confirmation !== resetPhrase) return;
      const plan = { plan_id: data.plan_id, token: remembered.payload.token, confirmation };
      await send({ action: 'confirm', payload: { ...context, target_account_id, ...plan } });
    },

    /** Takes the open procedure over, with a token of this page. */
    async recover() {
      const { phase, data } = getSnapshot();
      if (!data || !('job_id' in data) || hasEnded(data)) return;
      if (phase === 'uncertain' && remembered?.action === 'recover') return send(remembered);
      const job = { target_account_id: target, job_id: data.job_id };
      await send({ action: 'recover', payload: { ...context, ...job, ...newIntent() } });
    },

    async resume() {
      const { data } = getSnapshot();
      if (data?.phase !== 'job' || hasEnded(data) || !remembered) return;
      const { token } = remembered.payload;
      await send({ action: 'resume', payload: { job_id: data.job_id, token } });
    },

    async status() {
      if (!remembered) return;
      const { data } = getSnapshot();
      const job_id = data && 'job_id' in data ? data.job_id : jobIdOf(remembered);
      const { token } = remembered.payload;
      if (job_id) await send({ action: 'status', payload: { job_id, token } });
    },

    async retry() {
      if (remembered) await send(remembered);
    },

    /** False while a procedure is open or an outcome unknown. */
    clear(): boolean {
      const { phase, data } = getSnapshot();
      const isOpen = data?.phase === 'job' && !hasEnded(data);
      if (!mayAct() || phase === 'uncertain' || isOpen) return false;
      forget('idle');
      return true;
    },

    setActive(next: boolean) {
      isActive = next;
      if (next || getSnapshot().phase !== 'working') return;
      latest.retire();
      const message = 'La richiesta è stata interrotta. Verifica il risultato prima di proseguire.';
      state.patch({ phase: 'uncertain', message });
    },

    dispose() {
      isActive = false;
      latest.retire();
      state.clear();
      forget('idle');
    },
  });
}

export type AccountResetController = ReturnType<typeof createAccountResetController>;
