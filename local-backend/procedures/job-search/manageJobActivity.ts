/*
 * Answers reads about a context's job activity (its saved jobs, its interest marks and two hubs)
 * and carries out two writes, saving a job and marking interest. The handler goes by action; what
 * is left after the four reads is a mark, which setMark stores and acknowledge answers. Having a
 * mutation_id is what tells a write from a read, for the role rule and for the idempotency key
 * alike. A write names the revision and the write version its sender last saw, and is refused with
 * 409 when either has moved on.
 */
import {
  type Checked,
  count,
  either,
  exact,
  flag,
  hash,
  integer,
  list,
  maybe,
  oneOf,
  opportunityScope,
  text,
  uuid,
} from '#core/data/exact.ts';
import { discoveryPageSize, workPathId } from '#features/jobs/discovery/discovery.records.ts';
import {
  interestAck,
  jobInterestMap,
  savedAck,
  savedJobsPage,
} from '#features/jobs/hub/activity.records.ts';
import { companyHubReceipt, workHubReceipt } from '#features/jobs/hub/hub.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, answerTo, type Context } from '../../domain/contexts.ts';
import { type JobRow, type Moment, publicJobRecords } from '../../domain/jobs/announcements.ts';
import { discoveryCursor, writeAccessOf } from '../../domain/jobs/discovery.ts';
import { companyHub, workHub } from '../../domain/jobs/hubs.ts';
import { findOpenJob, isOpen } from '../../domain/jobs/search.ts';

const jobId = text(1, 120);
const listSaved = exact({
  ...actingMembers,
  action: oneOf('list_saved'),
  opportunity_scope: maybe(opportunityScope),
  limit: maybe(integer(1, 50)),
  /** When the last job of the page before was saved, a space, and its id. */
  cursor: maybe(text(1, 200, /^\S+ \S+$/)),
});
const interests = exact({
  ...actingMembers,
  action: oneOf('interests'),
  job_ids: list(jobId, 100),
});
/**
 * What both marks carry. A job without a row in job_activity counts as revision 0, so the first
 * mark sends expected_revision 0.
 */
const ofJob = {
  ...actingMembers,
  job_id: jobId,
  expected_revision: count,
  expected_write_version: hash,
  mutation_id: uuid,
};
const mark = either(
  exact({ ...ofJob, action: oneOf('save'), saved: flag }),
  exact({
    ...ofJob,
    action: oneOf('interest'),
    interested: flag,
    source: oneOf('feed', 'search', 'modal', 'recommendation'),
  }),
);
/**
 * The later context_type replaces the one spread in from actingMembers, so a company_hub request
 * from another type of context fails at the check of its shape.
 */
const hubs = either(
  exact({
    ...actingMembers,
    action: oneOf('hub'),
    opportunity_scope: opportunityScope,
    work_path: maybe(workPathId),
    limit: maybe(integer(1, discoveryPageSize)),
    cursor: discoveryCursor,
  }),
  exact({ ...actingMembers, context_type: oneOf('company'), action: oneOf('company_hub') }),
);
const command = either(either(listSaved, interests), either(mark, hubs));
const reply = either(
  either(either(savedJobsPage, jobInterestMap), either(savedAck, interestAck)),
  either(workHubReceipt, companyHubReceipt),
);

type Call = Moment & { context: Context };
/**
 * The two marks share one row and one revision: saving a job also outdates an interest command
 * that was prepared before it. A null saved_at means not saved, and interested is read as 1 or 0.
 */
interface Activity {
  saved_at: string | null;
  interested: number;
  revision: number;
}

const answer = (context: Context) => ({
  ...answerTo(context),
  write_access: writeAccessOf(context),
});

/**
 * A missing row reads as an unmarked job at revision 0, so callers need no case of their own for
 * the first mark.
 */
const activityOf = ({ db, context }: Call, id: string): Activity =>
  db.get<Activity>(
    'SELECT * FROM job_activity WHERE context_id = ? AND job_id = ?',
    context.id,
    id,
  ) ?? { saved_at: null, interested: 0, revision: 0 };

/** Only jobs that can be opened: one is removed from the list in its detail. */
function readSaved(call: Call, { opportunity_scope, cursor, limit }: Checked<typeof listSaved>) {
  const size = limit ?? 20;
  // Position is the sort key and the cursor in one, and the id settles ties between jobs saved at
  // the same moment. A row that holds only an interest has a null saved_at, hence a null position,
  // and the comparison drops it. Without a cursor '9' is the upper bound: a timestamp such as
  // 2027-01-13T… sorts below it as text. One row more than asked is read: with a limit of 20, a
  // 21st row shows that there is another page.
  const rows = call.db.all<JobRow & { saved_revision: number; position: string }>(
    `SELECT job_request.*, job_activity.revision AS saved_revision, saved_at || ' ' || id AS position
     FROM job_activity JOIN job_request ON id = job_id
     WHERE job_activity.context_id = ?1 AND ${isOpen}
       AND opportunity_scope = ifnull(?3, opportunity_scope) AND position < ?4
     ORDER BY position DESC LIMIT ?5`,
    ...[call.context.id, call.now, opportunity_scope, cursor ?? '9', size + 1],
  );
  const has_more = rows.length > size;
  // The saved revision is taken from rows by index, so publicJobRecords has to keep the order and
  // number of the rows. The next cursor is the last job shown, not the extra one, because the
  // query takes what lies strictly below it.
  return {
    ...answer(call.context),
    jobs: publicJobRecords(call, rows.slice(0, size)).map((job, index) => ({
      ...job,
      isSaved: true as const,
      saved_revision: rows[index]!.saved_revision,
    })),
    has_more,
    next_cursor: has_more ? rows[size - 1]!.position : null,
  };
}

/**
 * Ids that are unknown or no longer open to this context are left out of the map instead of
 * failing the request. An id given twice ends up as one entry.
 */
function readInterests(call: Call, ids: readonly string[]) {
  const visible = ids.filter((id) => findOpenJob(call, call.context.id, id));
  const entries = visible.map((id) => {
    const { saved_at, interested, revision } = activityOf(call, id);
    // Counts the interest of all contexts, not just the caller's. An aggregate without grouping
    // gives a row even when nothing matches, which is why the result can be asserted.
    const { interestCount } = call.db.get<{ interestCount: number }>(
      'SELECT count(*) AS interestCount FROM job_activity WHERE job_id = ? AND interested',
      id,
    )!;
    const marks = { hasInterested: interested === 1, isSaved: saved_at !== null };
    return [id, { ...marks, revision, interestCount }] as const;
  });
  return { ...answer(call.context), map: Object.fromEntries(entries) };
}

/**
 * Checks first, then writes the whole row. Taking a mark back goes through the same search as
 * setting it, so it too needs a job that is still open.
 */
function setMark(call: Call, payload: Checked<typeof mark>): void {
  const { db, context, now } = call;
  if (!findOpenJob(call, context.id, payload.job_id)) refuse(404, 'job_not_found');
  const activity = activityOf(call, payload.job_id);
  if (payload.expected_write_version !== context.authorityVersion) refuse(409, 'rights_changed');
  if (payload.expected_revision !== activity.revision) refuse(409, 'activity_changed');
  // One mark changes and the other is carried over from the stored row. Saving a saved job again
  // renews saved_at, which moves it to the top of the list.
  const { saved_at, interested, revision } =
    payload.action === 'save'
      ? { ...activity, saved_at: payload.saved ? now : null }
      : { ...activity, interested: payload.interested };
  // The values follow the column order of the table. REPLACE drops the old row, so a mark that was
  // not carried over would be lost.
  db.run(
    'INSERT OR REPLACE INTO job_activity VALUES (?, ?, ?, ?, ?)',
    ...[context.id, payload.job_id, saved_at, interested, revision + 1],
  );
}

/**
 * Built from the payload alone, so that a repeated command gets the same answer without a read.
 * The revision is right because setMark refuses an expectation that differs from the stored one:
 * expected 3 was stored as 4.
 */
const acknowledge = (context: Context, payload: Checked<typeof mark>, isRepeated: boolean) => ({
  ...answerTo(context),
  // As it was when the command took effect: a repeated one may find another role that acts.
  write_access: { can_manage: true, version: payload.expected_write_version },
  ...(payload.action === 'save'
    ? { saved: payload.saved, state: payload.saved }
    : { interested: payload.interested, state: payload.interested }),
  job_id: payload.job_id,
  revision: payload.expected_revision + 1,
  mutation_id: payload.mutation_id,
  already_applied: isRepeated,
});

export default defineProcedure({
  name: 'manage_job_activity',
  actor: 'context',
  accepts: command,
  // Roles that may not write can still read; a payload with a mutation_id needs more.
  anyRole: (payload) => !('mutation_id' in payload),
  idempotency: (payload) => ('mutation_id' in payload ? payload.mutation_id : null),
  check: reply,
  handler(call) {
    const { context, payload } = call;
    if (payload.action === 'hub') return workHub(call, context, payload);
    if (payload.action === 'company_hub') return companyHub(call, context);
    if (payload.action === 'list_saved') return readSaved(call, payload);
    if (payload.action === 'interests') return readInterests(call, payload.job_ids);
    setMark(call, payload);
    return acknowledge(context, payload, false);
  },
  remember: () => ({}),
  // Only payloads with a mutation_id have an idempotency key, and those are the marks, so the cast
  // holds. Nothing has to be remembered, as the payload says it all.
  again: ({ context, payload }) => acknowledge(context, payload as Checked<typeof mark>, true),
});
