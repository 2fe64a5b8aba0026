/*
 * Serves a worker's page to a reader who is not signed in. `namedWorker` finds the worker from the
 * payload, and the null passed to `projectWorker` stands for having no viewer, which decides what
 * the page may hold.
 */
import { exact } from '#core/data/exact.ts';
import { workerPublicProjection } from '#features/profile/page/projection.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { projectWorker } from '../../domain/workers/projection.ts';
import { namedWorker, workerMembers } from '../../domain/workers/targets.ts';

const asked = exact(workerMembers);

export default defineProcedure({
  name: 'get_anonymous_worker_profile',
  actor: 'anyone',
  accepts: asked,
  check: workerPublicProjection,
  handler: (call) => projectWorker(call, null, namedWorker(call.db, call.payload)),
});
