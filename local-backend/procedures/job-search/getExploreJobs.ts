/*
 * Answers job discovery in two ways. Without a job_id the filters and the cursor go to
 * discoverJobs, which builds the page. With one, the handler looks up that single open job and
 * returns it as a page of one, in the shape that jobDiscoveryPage checks for both.
 */
import { exact, integer, maybe, opportunityScope, text } from '#core/data/exact.ts';
import {
  careerAccess,
  discoveryPageSize,
  jobDiscoveryPage,
  workPathId,
} from '#features/jobs/discovery/discovery.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, answerTo } from '../../domain/contexts.ts';
import { publicJobRecords } from '../../domain/jobs/announcements.ts';
import { discoverJobs, discoveryCursor } from '../../domain/jobs/discovery.ts';
import { findOpenJob } from '../../domain/jobs/search.ts';

const command = exact({
  ...actingMembers,
  opportunity_scope: opportunityScope,
  job_id: maybe(text(1, 120)),
  work_path: maybe(workPathId),
  category: maybe(text(0, 120)),
  search: maybe(text(0, 200)),
  location: maybe(text(0, 160)),
  career_access: maybe(careerAccess),
  limit: maybe(integer(1, discoveryPageSize)),
  cursor: discoveryCursor,
});

export default defineProcedure({
  name: 'get_explore_jobs',
  actor: 'context',
  accepts: command,
  check: jobDiscoveryPage,
  handler(call) {
    const { context, payload } = call;
    const { job_id, opportunity_scope } = payload;
    // Once a job_id is given, the filters, the limit and the cursor are not read.
    if (!job_id) return discoverJobs(call, context, payload);
    // By its id one's own job is found too: a chat shows those that one has shared.
    const job = findOpenJob(call, context.id, job_id);
    // The optional chain covers a missing job too: undefined never equals the scope, so an id that
    // finds no open job and a job of another scope get the same 404. Below this line job is known
    // to exist.
    if (job?.opportunity_scope !== opportunity_scope) refuse(404, 'job_not_found');
    return {
      ...answerTo(context),
      opportunity_scope,
      applications_available: true as const,
      jobs: publicJobRecords(call, [job]),
      has_more: false,
      next_cursor: null,
    };
  },
});
