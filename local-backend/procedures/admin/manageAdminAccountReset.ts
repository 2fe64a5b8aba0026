/*
 * Lets an administrator reset another person's account in separate steps. Preparing stores a
 * short-lived plan and shows what would go, confirming turns that plan into an erasure job, and
 * recovering hands an existing job to a new token. The erasure itself isn't carried out here: a
 * confirmed job starts at the stage requested. Plan and job are tied to the digest of the token,
 * not to the token itself.
 */
import { type Checked, either, exact, oneOf, uuidString } from '#core/data/exact.ts';
import {
  adminResetReply,
  type AdminResetReply,
  type BlockedResetReason,
  type ResetJob,
  resetPhrase,
  resetRequestMembers,
} from '#features/admin/reset/reset.records.ts';
import { minute } from '../../core/clock.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { digestOf } from '../../core/signing.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { recordDecision } from '../../domain/admin/decisions.ts';
import { administeringContext, contextsOf } from '../../domain/contexts.ts';
import { type ErasureJob, openErasure, passErasureOn } from '../../domain/erasure.ts';

const preparation = exact({
  ...resetRequestMembers,
  action: oneOf('prepare'),
  operation_id: uuidString,
});
const confirmation = exact({
  ...resetRequestMembers,
  action: oneOf('confirm'),
  plan_id: uuidString,
  confirmation: oneOf(resetPhrase),
});
const recovery = exact({
  ...resetRequestMembers,
  action: oneOf('recover'),
  job_id: uuidString,
  operation_id: uuidString,
});
const command = either(preparation, either(confirmation, recovery));

type Call = Tools & { account: Account; targetId: string; capability: string };

/** Not a refusal: the page would have to take that for an unknown outcome. */
const blocked = (reason: BlockedResetReason) => ({ ok: true, phase: 'blocked', reason }) as const;

const progressOf = ({ id, stage }: Pick<ErasureJob, 'id' | 'stage'>) =>
  ({ ok: true, job_id: id, stage: stage as ResetJob['stage'] }) as const;

const resetJob = ({ db }: Call, id: string) =>
  db.get<ErasureJob>('SELECT * FROM erasure_job WHERE id = ? AND is_reset', id);

/**
 * Asked both when preparing and when confirming, since the target may change in between. A missing
 * account, the administrator's own and one with an erasure under way look alike in the answer. No
 * context at all, or more than one, gives single_owner_required.
 */
function obstacleOf({ db, account, targetId }: Call): BlockedResetReason | null {
  const isThere = db.get('SELECT 1 FROM auth_account WHERE id = ?', targetId);
  if (!isThere || targetId === account.id || openErasure(db, targetId)) return 'target_unavailable';
  const contexts = contextsOf(db, targetId);
  if (contexts.some(({ type }) => type === 'company')) return 'company_or_dual_context';
  return contexts.length === 1 ? null : 'single_owner_required';
}

function prepare(call: Call): AdminResetReply {
  const { db, clock, account, targetId, capability } = call;
  const open = openErasure(db, targetId);
  // This comes before obstacleOf, which would report a reset under way as target_unavailable. The
  // page gets the job's id instead and can recover it.
  if (open?.is_reset) return { ...progressOf(open), phase: 'pending' };
  const obstacle = obstacleOf(call);
  if (obstacle) return blocked(obstacle);

  // Clears expired plans of all accounts, not just this one, so that abandoned plans don't pile
  // up.
  db.run('DELETE FROM admin_reset_plan WHERE expires_at <= ?', call.now);
  const plan = { id: newId(), expires_at: clock.after(10 * minute) };
  db.insert('admin_reset_plan', {
    ...plan,
    account_id: targetId,
    admin_id: account.id,
    capability,
  });
  // An asset used in several places counts once. Uses are matched by the worker's id after the
  // last colon of used_by. The row is sure to exist because obstacleOf has let through only a
  // target with a single context that isn't a company.
  const figures = db.get<{ files: number; posts: number; grants: number }>(
    `SELECT (SELECT count(DISTINCT asset_id) FROM media_use WHERE used_by LIKE '%:' || w.id) AS files,
       (SELECT count(*) FROM post WHERE author_id = w.id) AS posts,
       -- The one tie between the account and its profile.
       1 AS grants
     FROM worker w WHERE account_id = ?`,
    targetId,
  )!;
  return {
    ok: true,
    phase: 'preview',
    plan_id: plan.id,
    target_account_id: targetId,
    expires_at: plan.expires_at,
    workers: 1,
    ...figures,
    shared_history: 'preserved',
    login: 'preserved',
  };
}

function confirm(call: Call, { plan_id: id }: Checked<typeof confirmation>): AdminResetReply {
  const { db, now, account, targetId, capability } = call;
  // The job takes over the plan's id, so a repeated confirmation finds it here. Looking for the
  // plan first would fail, as it is deleted on confirming.
  const confirmed = resetJob(call, id);
  // Sent again after a lost reply: the job may have come further meanwhile.
  if (confirmed) return { ...progressOf(confirmed), phase: 'job' };
  // The plan must belong to this target, this administrator and this token. One that expires
  // exactly now is already too late, which agrees with the clean-up in prepare.
  const isValid = db.get(
    `SELECT 1 FROM admin_reset_plan
     WHERE id = ? AND account_id = ? AND admin_id = ? AND capability = ? AND expires_at > ?`,
    ...[id, targetId, account.id, capability, now],
  );
  if (!isValid || obstacleOf(call)) refuse(409, 'plan_expired');

  const job = { id, stage: 'requested' } as const;
  db.insert('erasure_job', {
    ...job,
    account_id: targetId,
    capability,
    is_reset: 1,
    changed_at: now,
  });
  // Plans that other administrators hold for the same account go too, so none of them can be
  // confirmed afterwards.
  db.run('DELETE FROM admin_reset_plan WHERE account_id = ?', targetId);
  // Signs the person out everywhere at once, so that nothing new is written to the profile while
  // it waits to be erased.
  db.run('DELETE FROM auth_session WHERE account_id = ?', targetId);
  recordDecision(call, {
    subject_type: 'account',
    subject_id: targetId,
    decision: 'reset_confirmed',
  });
  return { ...progressOf(job), phase: 'job' };
}

function recover(call: Call, { job_id }: Checked<typeof recovery>): AdminResetReply {
  const { targetId, capability } = call;
  const job = resetJob(call, job_id);
  // A job that is complete no longer names its account.
  if (!job || (job.account_id ?? targetId) !== targetId) return blocked('target_unavailable');
  passErasureOn(call, job, capability);
  recordDecision(call, {
    subject_type: 'account',
    subject_id: targetId,
    decision: 'reset_recovered',
  });
  return { ...progressOf(job), phase: 'job' };
}

export default defineProcedure({
  name: 'manage_admin_account_reset',
  actor: 'admin',
  accepts: command,
  // A confirmation carries no operation_id and needs none, because confirm recognises a repetition
  // by the job itself.
  idempotency: (sent) => (sent.action === 'confirm' ? null : sent.operation_id),
  check: adminResetReply,
  handler({ payload, ...tools }) {
    administeringContext(tools.db, tools.account, payload);
    // A UUID may arrive in capitals, while the comparisons with stored ids distinguish case.
    const targetId = payload.target_account_id.toLowerCase();
    const call = { ...tools, targetId, capability: digestOf(payload.token) };
    if (payload.action === 'prepare') return prepare(call);
    return payload.action === 'confirm' ? confirm(call, payload) : recover(call, payload);
  },
});
