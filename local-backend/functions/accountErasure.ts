import { exact, hash, oneOf, optional, text, uuid } from '#core/data/exact.ts';
import { erasureProgress } from '#backend/erasure/erasure.records.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import { advanceErasure, type ErasureJob, isErasureOpen } from '../domain/erasure.ts';

const request = exact({
  action: oneOf('status', 'continue'),
  job_id: uuid,
  capability: hash,
  access_token: optional(text()),
});

/** Answers whoever holds the proof, since the account that asked may be gone already. */
export default defineFunction({
  name: 'account-erasure',
  actor: 'anyone',
  accepts: request,
  check: erasureProgress,
  handler(call) {
    const { action, job_id, capability } = call.payload;
    const proof = digestOf(capability);
    const job =
      call.db.get<ErasureJob>(
        `SELECT * FROM erasure_job WHERE id = ?1 AND (capability = ?2
           OR ?2 IN (SELECT capability FROM erasure_watcher WHERE job_id = ?1))`,
        job_id,
        proof,
      ) ?? refuse(404, 'no_erasure');
    // A device that another one has relieved only watches, but it must get to see the end.
    const goesOn = action === 'continue' && job.capability === proof && isErasureOpen(job);
    const { stage } = goesOn ? advanceErasure(call, job) : job;
    return { ok: true, job_id, stage };
  },
});
