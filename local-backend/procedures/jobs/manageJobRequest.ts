/*
 * Lets the acting context list and read its own jobs, close one, or confirm that one is still
 * active. The payload takes one of four shapes, told apart by `action`. The handler answers the
 * two reads at once and takes both changes through the same revision check and announcements
 * before they part. Reads and closings reply with the acting context's rights beside the job,
 * while a confirmation replies with a receipt. A repeated confirmation goes through `again`, which
 * changes nothing and builds its receipt from the payload and the stored row.
 */
import {
  attemptId,
  type Checked,
  contextType,
  either,
  exact,
  integer,
  maybe,
  oneOf,
  record,
  text,
  timestamp,
} from '#core/data/exact.ts';
import { publicationReceipt } from '#features/job-publication/rules/receipts.records.ts';
import {
  ownedJobAnswer,
  ownedJobsPage,
  ownedJobsPageSize,
} from '#features/jobs/adapter/ownedJobs.records.ts';
import { jobStatuses } from '#features/jobs/announcement/job.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { announceJobInAgendas } from '../../domain/agenda/hints.ts';
import { tellOfClosing, tellOfReturn } from '../../domain/applications/endings.ts';
import { announceOnCompanyPage } from '../../domain/companies/announce.ts';
import { isResting } from '../../domain/companies/profiles.ts';
import { actingMembers, answerTo, type Context, mayAct, named } from '../../domain/contexts.ts';
import { activeUntil } from '../../domain/jobs/activity.ts';
import {
  changeJob,
  type JobRow,
  jobReceipt,
  type Moment,
  ownJobRecord,
  ownJobRecords,
  requireOwnJob,
  requireUnchangedJob,
} from '../../domain/jobs/announcements.ts';
import { requireCcnlBinding } from '../../domain/jobs/ccnlBinding.ts';
import { readOwnJobs } from '../../domain/jobs/search.ts';

const list = exact({
  ...actingMembers,
  action: oneOf('list'),
  status: maybe(oneOf('all', ...jobStatuses)),
  scope: maybe(oneOf('all', 'flash', 'career')),
  category: maybe(text(0, 120)),
  search: maybe(text(0, 2000)),
  limit: maybe(integer(1, ownedJobsPageSize)),
  cursor: maybe(
    exact({
      context_type: contextType,
      context_id: text(1),
      id: text(1),
      created_date: timestamp,
      scope: record,
    }),
  ),
});
const ofJob = { ...actingMembers, job_id: text(1, 120) };
const get = exact({ ...ofJob, action: oneOf('get') });
/**
 * Both changes must carry the revision the client last read, so that a screen gone stale cannot
 * overwrite a newer state.
 */
const close = exact({ ...ofJob, action: oneOf('close'), expected_revision: integer(1) });
const confirm = exact({
  ...ofJob,
  action: oneOf('confirm_active'),
  expected_revision: integer(1),
  mutation_id: attemptId,
});
/**
 * `either` joins two shapes at a time, hence the nesting.
 */
const command = either(either(list, get), either(close, confirm));
const reply = either(either(ownedJobsPage, ownedJobAnswer), publicationReceipt);

type Call = Moment & { context: Context };

const answer = ({ db, context }: Call) => ({
  ...answerTo(context),
  can_manage: mayAct(context),
  is_paused: isResting(db, context.id),
});

function listJobs(
  call: Call,
  { status, scope, category, search, cursor, limit }: Checked<typeof list>,
) {
  // Without a limit the page takes `ownedJobsPageSize`, which is also the largest limit the
  // payload accepts.
  const { items, has_more, next_cursor } = readOwnJobs(
    call,
    call.context.id,
    { status, scope, category, search },
    { cursor, limit: limit ?? ownedJobsPageSize },
  );
  // The cursor gets the acting context's name added, because the payload demands `context_type`
  // and `context_id` in it when it comes back. On the last page there is no cursor to extend, and
  // the empty value passes through.
  return {
    ...answer(call),
    jobs: ownJobRecords(call, items),
    has_more,
    next_cursor: next_cursor && { ...next_cursor, ...named(call.context) },
  };
}

/** What could not be published today needs an edit, not a confirmation. */
function confirmJob(call: Call, row: JobRow): JobRow {
  const job = ownJobRecord(call, row);
  // Only subordinate employment has to pass the binding check; the other regimes go straight to
  // the end date.
  if (job.employment_regime === 'subordinate')
    requireCcnlBinding(call.db, row.author_id, job, call.now);
  const active_until = activeUntil(job, call.now);
  // An end that falls exactly on the present moment already counts as over.
  if (active_until <= call.now) refuse(409, 'job_ended');
  return changeJob(call, row, { active_until });
}

export default defineProcedure({
  name: 'manage_job_request',
  actor: 'context',
  accepts: command,
  // Reading is open to any role in the context; closing and confirming are not.
  anyRole: ({ action }) => action === 'list' || action === 'get',
  // Only a confirmation carries a `mutation_id`. A closing sent twice runs twice, and its second
  // run has to pass the revision check again.
  idempotency: (payload) => (payload.action === 'confirm_active' ? payload.mutation_id : null),
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    if (payload.action === 'list') return listJobs(call, payload);
    const oneJob = (row: JobRow) => ({ ...answer(call), job: ownJobRecord(call, row) });
    if (payload.action === 'get') return oneJob(requireOwnJob(db, context.id, payload.job_id));
    // This comes before any announcement, so a job that is not the context's own, or has changed
    // since, is refused before anybody is told.
    const job = requireUnchangedJob(db, context.id, payload.job_id, payload.expected_revision);
    announceOnCompanyPage(call, context, 'jobs');
    announceJobInAgendas(call, context.id, job.id);
    // What was asked about it leaves their inbox.
    call.hint(notifications, context.id);
    if (payload.action !== 'close') {
      tellOfReturn(call, job);
      return jobReceipt(call, confirmJob(call, job), false);
    }
    tellOfClosing(call, job);
    return oneJob(changeJob(call, job, { status: 'cancellata' }));
  },
  // Only a confirmation is ever repeated, and its payload says all that the reply needs.
  remember: () => ({}),
  // The revision is worked out from the payload: a confirmation sent with 4 is answered with 5
  // each time, whatever has happened to the row since.
  again(call) {
    const { job_id, expected_revision } = call.payload as Checked<typeof confirm>;
    return jobReceipt(
      call,
      requireOwnJob(call.db, call.context.id, job_id),
      true,
      expected_revision + 1,
    );
  },
});
