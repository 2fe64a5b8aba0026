/*
 * Serves a worker's page to a signed-in viewer and counts the visit. `projectWorker` shapes the
 * page for that viewer, or for a visitor when the preview is asked for.
 */
import { exact } from '#core/data/exact.ts';
import { workerPublicProjection } from '#features/profile/page/projection.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { projectWorker } from '../../domain/workers/projection.ts';
import { namedWorker, visitingMembers, workerMembers } from '../../domain/workers/targets.ts';
import { countVisit } from '../../domain/workers/visits.ts';

const asked = exact({ ...workerMembers, ...visitingMembers });

export default defineProcedure({
  name: 'get_public_worker_profile',
  actor: 'viewer',
  accepts: asked,
  check: workerPublicProjection,
  handler(call) {
    const { db, account, context, payload } = call;
    const workerId = namedWorker(db, payload);
    const page = projectWorker(call, context, workerId, payload.preview_as_visitor);
    // Comes after the projection, so a refused page counts no visit. The account id goes along so
    // that owners are recognised even when they act for a company.
    countVisit(call, { ...context, accountId: account.id }, workerId);
    return page;
  },
});
