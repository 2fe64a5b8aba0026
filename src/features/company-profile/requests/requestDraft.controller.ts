import { errorStatus } from '#core/data/errors.ts';
import { characterCount } from '#core/data/guards.ts';
import { keptForms } from '#core/data/keptForms.ts';
import { hasStatus, isAccessLost, isConflict } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { offerCopy } from '#ui/overlays/offerCopy.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  type InboundRequestCommand,
  type InboundRequestReceipt,
  type InboundRequestType,
  maxRequestLength,
  type PreparedRequest,
} from './request.records.ts';

export interface RequestDraftState {
  /** `uncertain`: it may have arrived. `retry`: it has not, and only the same one can be sent. */
  readonly phase: 'idle' | 'draft' | 'sent' | 'uncertain' | 'retry' | 'error';
  readonly requestType: InboundRequestType | null;
  /** The need or project that the request is about. */
  readonly targetId: string | undefined;
  readonly message: string;
  readonly submitting: boolean;
  readonly error: string | null;
}

type Sender = Pick<PreparedRequest, 'companyId' | 'workerProfileId' | 'expected_account_id'>;
type Send = (command: InboundRequestCommand) => Promise<InboundRequestReceipt>;

const idle: RequestDraftState = {
  phase: 'idle',
  requestType: null,
  targetId: undefined,
  message: '',
  submitting: false,
  error: null,
};

const openings: Partial<Record<InboundRequestType, string>> = {
  need_interest: 'Sono interessato alla ricerca',
  project_interest: 'Sono interessato al progetto',
};

const notTaken =
  'L’azienda non riceve più questa richiesta. Puoi copiare il testo che hai scritto.';

function subjectOf(type: InboundRequestType, id: string | undefined) {
  if (type === 'need_interest') return { source: 'need_card', companyNeedId: id } as const;
  if (type === 'project_interest') return { source: 'project_card', companyProjectId: id } as const;
  return { source: 'company_profile_action' } as const;
}

const targetOf = ({ companyNeedId, companyProjectId }: PreparedRequest) =>
  companyNeedId ?? companyProjectId;

function afterFailure(error: unknown, isSend: boolean): Partial<RequestDraftState> {
  const status = errorStatus(error);
  if (isAccessLost(error) || status === 404) {
    return {
      phase: 'error',
      error: 'Richiesta non disponibile per il profilo attivo.',
      message: '',
    };
  }
  if (isConflict(error)) {
    const changed = 'La disponibilità è cambiata. Chiudi e aggiorna il profilo aziendale.';
    return { phase: 'error', error: changed };
  }
  if (status === 400 && isSend)
    return { phase: 'draft', error: 'Controlla i dati della richiesta.' };
  return {
    phase: 'uncertain',
    error: 'Esito non confermato. Verifica l’invio prima di riprovare.',
  };
}

/** One worker's request to one company, from its first word until it is known to have arrived once. */
export function createInboundRequestDraft(sender: Sender, send: Send) {
  const state = createSnapshot(idle);
  /** Made at the first send, and kept for as long as the message stays the same. */
  let prepared: PreparedRequest | null = null;
  /** The words that the field held when it was opened for the first time. */
  let opening = '';
  let isDisposed = false;

  const isIn = (...phases: RequestDraftState['phase'][]) =>
    !state.getSnapshot().submitting && phases.includes(state.getSnapshot().phase);

  const keyOf = (type: InboundRequestType | null, targetId: string | undefined) =>
    `company request ${JSON.stringify([sender, type, targetId])}`;

  /** With the request that was made of it: if that has arrived, the same words are no second one. */
  function keep(): void {
    const { requestType, targetId, message } = state.getSnapshot();
    const edits = {
      message: { typed: message, over: '' },
      ...(prepared && { prepared: { typed: prepared, over: null } }),
    };
    keptForms.set(keyOf(requestType, targetId), edits);
  }

  function offerText(message: string): void {
    if (message.trim() && message.trim() !== opening.trim()) offerCopy(notTaken, message);
  }

  function begin(next: RequestDraftState): void {
    if (state.getSnapshot().submitting) return;
    prepared = null;
    state.publish(next);
  }

  async function run(request: PreparedRequest, action: InboundRequestCommand['action']) {
    state.patch({ submitting: true, error: null });
    const end = await withWriteTimeout(() => send({ ...request, action })).then(
      ({ requests }): Partial<RequestDraftState> =>
        requests.length > 0
          ? { phase: 'sent', message: '' }
          : { phase: 'retry', error: 'Invio non presente. Puoi riprovare lo stesso messaggio.' },
      (error: unknown) => {
        // The sheet can only be closed now. After a lost session somebody else may be reading.
        if (hasStatus(404, 409)(error)) offerText(request.message);
        return afterFailure(error, action === 'create');
      },
    );
    const isLeft = isDisposed && end.phase !== 'draft';
    if (end.phase === 'sent' || isLeft) keptForms.close(keyOf(request.type, targetOf(request)));
    if (!isDisposed) state.patch({ ...end, submitting: false });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    open(requestType: InboundRequestType, target?: { id: string; title?: string | null }) {
      const interest = openings[requestType];
      opening = interest ? `${interest}: ${target?.title ?? ''}` : '';
      const kept = keptForms.get(keyOf(requestType, target?.id));
      const written = (kept?.message?.typed as string | undefined) ?? opening;
      const before = { ...idle, phase: 'draft', requestType, targetId: target?.id } as const;
      begin({ ...before, message: written });
      prepared = (kept?.prepared?.typed as PreparedRequest | undefined) ?? null;
    },
    close() {
      const { requestType, targetId, submitting } = state.getSnapshot();
      if (!submitting) keptForms.close(keyOf(requestType, targetId));
      begin(idle);
    },
    setMessage(message: string) {
      if (!isIn('draft')) return;
      begin({ ...state.getSnapshot(), message });
      keep();
    },
    async submit() {
      const { requestType: type, targetId, message: written } = state.getSnapshot();
      const message = written.trim();
      if (!isIn('draft', 'retry') || !type || !message) return;
      if (characterCount(message) > maxRequestLength) {
        return state.patch({ error: 'Inserisci un messaggio entro 1600 caratteri.' });
      }
      if (tellOffline()) return;
      const client_request_id = crypto.randomUUID();
      prepared ??= { ...sender, client_request_id, type, message, ...subjectOf(type, targetId) };
      keep();
      await run(prepared, 'create');
    },
    async verify() {
      if (isIn('uncertain') && prepared) await run(prepared, 'receipt');
    },
    /** The page that holds the sheet has nothing to write to any more. */
    leaveText() {
      if (isIn('draft', 'retry')) offerText(state.getSnapshot().message);
    },
    /** A request in doubt does not wait for whoever comes back: the next is another one. */
    dispose() {
      isDisposed = true;
      const { phase, requestType, targetId, submitting } = state.getSnapshot();
      if (phase !== 'draft' && !submitting) keptForms.close(keyOf(requestType, targetId));
      state.clear();
    },
  });
}

export type RequestDraftController = ReturnType<typeof createInboundRequestDraft>;
