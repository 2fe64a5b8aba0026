/*
 * Records a viewer's look at a worker and reports whether it counted. The target passes the same
 * check of sight as a page would, and `countVisit` then decides, so a repeated look or one at
 * oneself succeeds with `counted: false`.
 */
import { contextType, exact, text } from '#core/data/exact.ts';
import { viewReceipt } from '#features/worker-editor/adapter/workerReads.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { requireSight } from '../../domain/workers/sight.ts';
import { countVisit } from '../../domain/workers/visits.ts';

const view = exact({
  ...viewingMembers,
  target_context_type: contextType,
  target_context_id: text(1, 120),
  source: text(1, 40),
});

/** Reading a worker's page counts by itself; this is for a look at them from anywhere else. */
export default defineProcedure({
  name: 'track_profile_view',
  actor: 'viewer',
  accepts: view,
  check: viewReceipt,
  handler(call) {
    const { account, context, payload } = call;
    const { target_context_type: type, target_context_id: id, source } = payload;
    // Only workers have their views counted here; any other target gets a plain answer, without a
    // look at whether its id exists.
    if (type !== 'worker') return { ok: true as const, counted: false };
    // Throws when the viewer may not see the worker, so no visit is recorded for a hidden profile.
    requireSight(call.db, context, id);
    const viewer = { ...context, accountId: account.id };
    return { ok: true as const, counted: countVisit(call, viewer, id, source) };
  },
});
