import { either } from '#core/data/exact.ts';
import {
  type ErasureCommand,
  erasureCommand,
  type ErasurePreview,
  erasurePreview,
  erasureProgress,
  planRetirement,
} from '#backend/erasure/erasure.records.ts';
import { hour } from '../../core/clock.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { digestOf } from '../../core/signing.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import {
  type ErasureJob,
  isErasureOpen,
  openErasure,
  passErasureOn,
  setErasureStage,
} from '../../domain/erasure.ts';

const reply = either(erasurePreview, either(erasureProgress, planRetirement));

type Call = Tools & { account: Account; payload: ErasureCommand };

/** A phone left on a table must not be enough to erase its owner. */
function requireRecentSignIn({ db, clock, account }: Call): void {
  const recent = 'SELECT 1 FROM auth_session WHERE id = ? AND created_at > ?';
  if (!db.get(recent, account.sessionId, clock.after(-hour)))
    refuse(401, 'recent_sign_in_required');
}

const ownedCompanies = ({ db, account }: Call) =>
  db.all<{ id: string; name: string }>(
    `SELECT id, name FROM company JOIN company_member ON company_id = id
     WHERE account_id = ? AND role = 'owner' ORDER BY name`,
    account.id,
  );

const plannedJob = ({ db, account, payload }: Call) =>
  db.get<ErasureJob>(
    'SELECT * FROM erasure_job WHERE id = ? AND account_id = ?',
    payload.plan_id,
    account.id,
  );

const progressOf = ({ id, stage }: ErasureJob) => ({ ok: true as const, job_id: id, stage });

/** Without a plan, a company stands in the way. */
function previewOf(call: Call, plan_id: string | null): ErasurePreview {
  const workers = call.db.all('SELECT 1 FROM worker WHERE account_id = ?', call.account.id).length;
  const reason = plan_id ? null : 'transfer_or_close_company_first';
  const companies = ownedCompanies(call);
  return { ok: true as const, companies, workers, blocked: !plan_id, reason, plan_id };
}

const actions = {
  prepare(call: Call) {
    const { db, account, now } = call;
    requireRecentSignIn(call);
    if (openErasure(db, account.id)) refuse(409, 'erasure_pending');
    db.run("DELETE FROM erasure_job WHERE account_id = ? AND stage = 'unconfirmed'", account.id);
    if (ownedCompanies(call).length > 0) return previewOf(call, null);
    const id = newId();
    db.insert('erasure_job', { id, account_id: account.id, changed_at: now });
    return previewOf(call, id);
  },

  confirm(call: Call) {
    const { payload } = call;
    const job = plannedJob(call) ?? refuse(409, 'plan_expired');
    if (!payload.capability || !payload.confirmation) refuse(400, 'confirmation_required');
    if (job.stage === 'unconfirmed') {
      // An administrator's reset may have been confirmed since, and an account ends only once.
      if (openErasure(call.db, call.account.id)) refuse(409, 'erasure_pending');
      requireRecentSignIn(call);
      if (ownedCompanies(call).length > 0) refuse(409, 'company_owned');
      handOver(call, job);
      return progressOf(setErasureStage(call, job, 'requested'));
    }
    if (job.capability !== digestOf(payload.capability)) refuse(409, 'erasure_pending');
    return progressOf(job);
  },

  recover(call: Call) {
    const job = openErasure(call.db, call.account.id) ?? refuse(409, 'no_erasure');
    if (job.is_reset) refuse(409, 'reset_by_administrator');
    requireRecentSignIn(call);
    handOver(call, job);
    return progressOf(job);
  },

  /** Also for a device that would have taken up again what another one has called off meanwhile. */
  retire_plan(call: Call) {
    const job = plannedJob(call);
    const isRetired = !job || !isErasureOpen(job);
    // Gone, so that a confirmation that is still on its way finds nothing to confirm.
    if (job?.stage === 'unconfirmed') {
      call.db.run('DELETE FROM erasure_job WHERE id = ?', job.id);
    }
    return { ok: true as const, plan_retired: isRetired };
  },

  cancel(call: Call) {
    const job = plannedJob(call);
    const { capability } = call.payload;
    if (!job || !capability || job.is_reset) refuse(409, 'no_erasure');
    const mayStop = ['requested', 'quiesced', 'cancelled'].includes(job.stage);
    if (!mayStop) refuse(409, 'erasure_begun');
    const proof = digestOf(capability);
    if (job.capability !== proof) {
      // Whoever may take it over may also call it off, without driving it on first.
      requireRecentSignIn(call);
      passErasureOn(call, job, proof);
    }
    return progressOf(setErasureStage(call, job, 'cancelled'));
  },
};

/** From now on only the asking device drives the job. Others sign in anew, or watch it end. */
function handOver(call: Call, job: ErasureJob): void {
  const { db, account, payload } = call;
  if (!payload.capability) refuse(400, 'capability_required');
  passErasureOn(call, job, digestOf(payload.capability));
  db.run(
    'DELETE FROM auth_session WHERE account_id = ? AND id <> ?',
    account.id,
    account.sessionId,
  );
}

export default defineProcedure({
  name: 'manage_account_erasure',
  actor: 'account',
  duringErasure: true,
  accepts: erasureCommand,
  idempotency: ({ action, operation_id }) => (action === 'prepare' ? operation_id : null),
  check: reply,
  handler: (call) => actions[call.payload.action](call),
  remember: (first) => ({ plan_id: 'plan_id' in first ? (first.plan_id ?? null) : null }),
  again: (call) => previewOf(call, call.first.plan_id),
});
