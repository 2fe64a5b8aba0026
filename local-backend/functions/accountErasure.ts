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
    const job =
      call.db.get<ErasureJob>(
        'SELECT * FROM erasure_job WHERE id = ? AND capability = ?',
        job_id,
        digestOf(capability),
      ) ?? refuse(404, 'no_erasure');
    const goesOn = action === 'continue' && isErasureOpen(job);
    const { stage } = goesOn ? advanceErasure(call, job) : job;
    return { ok: true, job_id, stage };
  },
});
