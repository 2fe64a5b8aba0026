/*
 * Returns the proof figures of the calling worker, the same ones that the career analytics
 * include, without the rest of that record.
 */
import { exact, text } from '#core/data/exact.ts';
import { evidenceAnalytics } from '#features/career/analytics/evidenceAnalytics.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { evidenceAnalyticsOf } from '../../domain/career/evidence.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { ownWorkerId } from '../../domain/workerEditor/ownProfile.ts';

const asked = exact({ ...actingMembers, worker_profile_id: text(1, 120) });

export default defineProcedure({
  name: 'get_worker_evidence_analytics',
  actor: 'context',
  accepts: asked,
  check: evidenceAnalytics,
  handler(call) {
    const id = ownWorkerId(call.context);
    // The worker comes from the context; the id in the payload only has to agree with it, and
    // another worker's id is refused before anything is read for the figures.
    if (call.payload.worker_profile_id !== id) refuse(403, 'owner_only');
    return evidenceAnalyticsOf(call, id);
  },
});
