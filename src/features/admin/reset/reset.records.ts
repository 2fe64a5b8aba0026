/*
 * Sets the exact shapes of the account reset's requests and replies, and derives the types from
 * those same checks, so the two cannot drift apart. Requests that prepare, confirm or recover
 * share one shape; resuming and asking for the status need just a job and its token. A raw reply
 * goes through one check, which gives a blocked, preview, pending or job reply or throws. The
 * service interface at the end ties each kind of request to that common reply.
 */
import type { CallOptions } from '#core/data/currency.ts';
import { erasureStages } from '#backend/erasure/erasure.records.ts';
import { codeError } from '#core/data/errors.ts';
import {
  type Checked,
  contextType,
  count,
  dateTime,
  either,
  exact,
  hash,
  oneOf,
  optional,
  readReply,
  text,
  uuidString,
} from '#core/data/exact.ts';

export const resetPhrase = 'RESET COMPLETO';

export const resetRequestMembers = {
  target_account_id: uuidString,
  context_type: contextType,
  context_id: text(1),
  token: hash,
};

/** To prepare, confirm or recover: the backend knows which members each needs. */
export const resetManageRequest = exact({
  ...resetRequestMembers,
  operation_id: optional(text()),
  plan_id: optional(text()),
  job_id: optional(text()),
  confirmation: optional(text()),
});
export type ResetManageRequest = Checked<typeof resetManageRequest>;

export const resetJobRequest = exact({ job_id: uuidString, token: hash });
export type ResetJobRequest = Checked<typeof resetJobRequest>;

/**
 * The keys are also the reasons a blocked reply may carry: a reason without a text here makes the
 * whole reply fail its check.
 */
export const blockedResetTexts = {
  target_unavailable: 'L’account non è disponibile per questa procedura.',
  company_or_dual_context:
    'Questo account ha un profilo aziendale o più profili. Per proteggere i dati condivisi non può essere azzerato da questa pagina.',
  single_owner_required: 'Serve un solo profilo lavoratore con un unico proprietario.',
  pipeline_not_approved:
    'La procedura di cancellazione non è stata ancora approvata per questo account.',
  canonical_dependency_review: 'Alcuni dati richiedono una verifica prima della cancellazione.',
};
export type BlockedResetReason = keyof typeof blockedResetTexts;

const ok = oneOf(true);
/**
 * 'unconfirmed' is taken out of the stages, so a reply that names it is refused.
 */
const progress = {
  ok,
  job_id: uuidString,
  stage: oneOf(...erasureStages.filter((stage) => stage !== 'unconfirmed')),
};
const bareProgress = exact(progress);
const blocked = exact({
  ok,
  phase: oneOf('blocked'),
  reason: oneOf(...(Object.keys(blockedResetTexts) as BlockedResetReason[])),
});
/**
 * The fixed values are conditions: a plan for 2 workers, or one that does not preserve the login,
 * never reaches the page as a preview.
 */
const preview = exact({
  ok,
  phase: oneOf('preview'),
  plan_id: uuidString,
  target_account_id: uuidString,
  expires_at: dateTime,
  workers: oneOf(1),
  files: count,
  grants: count,
  posts: count,
  shared_history: oneOf('preserved'),
  login: oneOf('preserved'),
});
const pending = exact({ ...progress, phase: oneOf('pending') });
const job = exact({ ...progress, phase: oneOf('job') });

export const adminResetReply = either(either(blocked, preview), either(pending, job));
export type AdminResetReply = Checked<typeof adminResetReply>;
export type ResetPreview = Checked<typeof preview>;
export type ResetJob = Checked<typeof job>;

export function checkAdminResetReply(reply: unknown): AdminResetReply {
  // The server function names no phase.
  if (bareProgress(reply)) return { ...reply, phase: 'job' };
  // Goes on with the value read, not the raw reply, since reading can change it: an `expires_at`
  // without a zone comes back as UTC.
  const value = readReply(adminResetReply, reply);
  if (value) return value;
  throw codeError('RESET_RECEIPT_INVALID', { status: 503 });
}

/**
 * 'data_deleted' does not count as an end: the job still has steps to go.
 */
export const hasEnded = ({ stage }: Pick<ResetJob, 'stage'>) =>
  stage === 'complete' || stage === 'cancelled';

type Call<Request> = (request: Request, options: CallOptions) => Promise<AdminResetReply>;

export interface AdminAccountResetService
  extends Readonly<Record<'prepare' | 'confirm' | 'recover', Call<ResetManageRequest>>>,
    Readonly<Record<'resume' | 'status', Call<ResetJobRequest>>> {}
