import { exact, hash, oneOf, optional, text, uuid } from '#core/data/exact.ts';
import { erasureProgress } from '#backend/erasure/erasure.records.ts';
import { admit } from '../core/actors.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import type { Account, Tools } from '../core/tools.ts';
import { recordDecision } from '../domain/admin/decisions.ts';
import { advanceErasure, type ErasureJob, isErasureOpen } from '../domain/erasure.ts';

const request = exact({
  action: oneOf('status', 'continue'),
  job_id: uuid,
  capability: hash,
  mode: optional(oneOf('admin_reset')),
  access_token: optional(text()),
});

/** One press of an administrator takes a reset through all its stages. */
function completeReset(call: Tools & { account: Account }, job: ErasureJob): ErasureJob {
  const subject_id = job.account_id!;
  recordDecision(call, { subject_type: 'account', subject_id, decision: 'reset_completed' });
  let advanced = job;
  while (isErasureOpen(advanced)) advanced = advanceErasure(call, advanced);
  return advanced;
}

/** Answers whoever holds the proof, since the account that asked may be gone already. */
export default defineFunction({
  name: 'account-erasure',
  actor: 'anyone',
  accepts: request,
  check: erasureProgress,
  handler(call) {
    const { action, job_id, capability, mode, access_token = '' } = call.payload;
    const account = call.accountOf(access_token);
    if (mode) admit('admin', account);
    const proof = digestOf(capability);
    const job = call.db.get<ErasureJob>(
      `SELECT * FROM erasure_job WHERE id = ?1 AND (capability = ?2
         OR ?2 IN (SELECT capability FROM erasure_watcher WHERE job_id = ?1))`,
      job_id,
      proof,
    );
    const isThere = job ?? call.db.get('SELECT 1 FROM erasure_job WHERE id = ?', job_id);
    // A plan that was never confirmed and is gone, maybe with its account: a device may wait for it still.
    if (!isThere && !mode) return { ok: true, job_id, stage: 'cancelled' };
    if (!job || (mode && !job.is_reset)) refuse(404, 'no_erasure');
    // A device that another one has relieved only watches, but it must get to see the end.
    const goesOn = action === 'continue' && job.capability === proof && isErasureOpen(job);
    if (!goesOn) return { ok: true, job_id, stage: job.stage };
    // Or the proof alone would finish a reset for somebody who is no administrator any more.
    if (job.is_reset && !mode) refuse(403, 'not_allowed');
    const { stage } =
      mode && account ? completeReset({ ...call, account }, job) : advanceErasure(call, job);
    return { ok: true, job_id, stage };
  },
});
