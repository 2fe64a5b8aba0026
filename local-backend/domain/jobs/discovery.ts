/*
 * Answers a search for open jobs with one page of public records and the cursor for the next.
 * `filtersOf` first turns the request into filters and may refuse it, then `readOpenJobs` reads
 * the page for that reader. The work hub is built on the same answer.
 */
import { type Checked, exact, maybe, record, text, timestamp } from '#core/data/exact.ts';
import { discoveryPageSize } from '#features/jobs/discovery/discovery.records.ts';
import { findWorkPath, type OpportunityScope } from '#features/jobs/discovery/workPaths.records.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, answerTo, type Context, mayAct, type Party } from '../contexts.ts';
import { type Moment, publicJobRecords } from './announcements.ts';
import { type JobFilters, readOpenJobs } from './search.ts';

/**
 * Must accept the `next_cursor` that `discoverJobs` hands out, so a member added to one has to be
 * added to the other.
 */
export const discoveryCursor = maybe(
  exact({
    ...actingMembers,
    id: text(1),
    created_date: timestamp,
    scope: record,
    criteria: record,
  }),
);

interface JobSearch {
  opportunity_scope: OpportunityScope;
  work_path?: string | null;
  category?: string | null;
  search?: string | null;
  location?: string | null;
  career_access?: string | null;
}

export const writeAccessOf = (context: Context) => ({
  can_manage: mayAct(context),
  version: context.authorityVersion,
});

/** Nobody finds their own announcements. */
export function filtersOf(readerId: string, asked: JobSearch): JobFilters {
  // `career_access` is dropped without an error outside the career scope, whereas a work path that
  // does not fit is refused.
  const { opportunity_scope: scope, category, search, location } = asked;
  const path = findWorkPath(asked.work_path);
  // An unknown path has no scope, so it is refused here too. Without a path, the contract type
  // stays open.
  if (asked.work_path && path?.scope !== scope) refuse(400, 'work_path_of_another_scope');
  return {
    ...{ scope, category, search, location },
    exceptAuthorId: readerId,
    contractType: path?.contract,
    careerAccess: scope === 'career' ? asked.career_access : null,
  };
}

/** One page of the search or of the work hub. */
export function discoverJobs(
  moment: Moment,
  reader: Party,
  asked: JobSearch & { limit?: number | null; cursor?: Checked<typeof discoveryCursor> },
) {
  // Only a missing or null limit takes the default page size; a 0 is passed on.
  const { opportunity_scope, work_path = null, cursor, limit } = asked;
  const page = readOpenJobs(moment, reader.id, filtersOf(reader.id, asked), {
    cursor,
    limit: limit ?? discoveryPageSize,
  });
  // Goes both into the answer and into the cursor. Category, text and place are not part of it.
  const criteria = { opportunity_scope, work_path };
  return {
    ...answerTo(reader),
    ...criteria,
    applications_available: true as const,
    jobs: publicJobRecords(moment, page.items),
    has_more: page.has_more,
    next_cursor: page.next_cursor && {
      ...page.next_cursor,
      context_type: reader.type,
      context_id: reader.id,
      criteria,
    },
  };
}
