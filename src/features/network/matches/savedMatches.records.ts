import {
  type Checked,
  exact,
  flag,
  having,
  list,
  oneOf,
  opportunityScope,
  record,
  timestamp,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { keepJob } from '#features/jobs/discovery/savedDiscovery.records.ts';
import { keepOnly, pageNumber, type SavedResults } from '#storage/snapshots/secondary.records.ts';

const filters = exact({
  opportunity_scope: oneOf('all', 'career', 'flash'),
  score_band: oneOf('all', 'perfect', 'good', 'potential'),
  page: pageNumber,
});
const row = having({ opportunity_scope: opportunityScope, expires_at: timestamp, job: record });
const answer = having({ matches: list(row, 20), has_more: flag });

/** What the saved list keeps of each suggestion: the announcement, and until when it fits. */
export const savedMatches: SavedResults<Checked<typeof filters>> = {
  page: 'matches',
  filters,
  keep(data, { opportunity_scope: wanted }, { scope }) {
    const owner = scope.context_type === 'worker' ? 'worker_profile_id' : 'job_author_context_id';
    keepOnly(list(having({ [owner]: oneOf(scope.context_id) })), data.matches);
    const { matches, has_more } = keepOnly(answer, data);
    if (wanted !== 'all') keepOnly(list(having({ opportunity_scope: oneOf(wanted) })), matches);
    const rows = matches.map(({ job, opportunity_scope, expires_at }) => ({
      job: keepJob(job, opportunity_scope),
      expires_at,
    }));
    // One job can fit for several reasons; it stays as long as the first of them.
    const byJob = Map.groupBy(rows, ({ job }) => job.id);
    const items = Array.from(byJob, ([id, all]) => ({
      id,
      ...all.reduce((first, next) =>
        Date.parse(next.expires_at) < Date.parse(first.expires_at) ? next : first,
      ),
    }));
    return { items, has_more };
  },
  answerOf: ({ items, context_id }, echo) => ({
    ...echo,
    matches: keepOnly(list(having({ job: record })), items).map((match: PlainRecord) => ({
      ...match,
      worker_profile_id: context_id,
      job_author_context_id: context_id,
      opportunity_scope: (match.job as PlainRecord).opportunity_scope,
    })),
  }),
};
