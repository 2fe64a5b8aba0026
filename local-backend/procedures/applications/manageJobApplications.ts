/*
 * Answers what a person or company may ask about job applications, and passes their submissions
 * and decisions on to the domain. A payload is matched against the shapes joined in `command`, and
 * its `action` then picks the branch in the handler. Reading goes through `readApplication`,
 * `listApplications` or `eligibility`. Applying, offering and deciding go to the domain commands,
 * which hand back a row that is answered in the same form as a read one. The acting context runs
 * through all of it: it limits the rows found and opens the answer.
 */
import {
  attemptId,
  type Checked,
  either,
  exact,
  having,
  integer,
  list,
  maybe,
  oneOf,
  opportunityScope,
  record,
  text,
  timestamp,
} from '#core/data/exact.ts';
import {
  applicationDecision,
  applicationMessageLimit,
  applicationPageSize,
  jobApplication,
  receiptMembers,
} from '#features/jobs/applications/jobApplication.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account } from '../../core/tools.ts';
import {
  type ApplicationRow,
  findApplication,
  requireApplication,
} from '../../domain/applications/applications.ts';
import {
  decideApplication,
  jobOpenTo,
  submitApplication,
} from '../../domain/applications/commands.ts';
import { applicationDetail, applicationItem } from '../../domain/applications/records.ts';
import { noteReading } from '../../domain/applications/terms.ts';
import { isBehind } from '../../domain/applications/usedAgain.ts';
import {
  actingMembers,
  answerTo,
  type Context,
  mayAct,
  named,
  type Party,
} from '../../domain/contexts.ts';
import { readPage } from '../../domain/cursors.ts';
import type { Moment } from '../../domain/jobs/announcements.ts';

const id = text(1, 120);
const ofJob = { ...actingMembers, job_request_id: id, opportunity_scope: opportunityScope };
/**
 * The extra `worker_profile_id` is what sets an offer apart from an application later on:
 * `applicantIn` looks for this key, not at the action.
 */
const ofOffer = { ...ofJob, worker_profile_id: id };
const submission = {
  expected_revision: integer(1),
  submission_id: attemptId,
  message: maybe(text(0, applicationMessageLimit)),
};

/**
 * A cursor has to come back with the acting members beside its own position and scope, which is
 * why `listApplications` adds them to the one it gives out.
 */
const listing = exact({
  ...actingMembers,
  action: oneOf('list'),
  job_request_id: maybe(id),
  opportunity_scope: maybe(oneOf('all', 'flash', 'career')),
  direction: maybe(oneOf('all', 'received', 'sent')),
  limit: maybe(integer(1, applicationPageSize)),
  cursor: maybe(exact({ ...actingMembers, id, created_date: timestamp, scope: record })),
});
const get = exact({ ...actingMembers, action: oneOf('get'), application_id: id });
const existing = either(
  exact({ ...ofJob, action: oneOf('existing') }),
  exact({ ...ofOffer, action: oneOf('existing_offer') }),
);
const submit = either(
  exact({ ...ofJob, ...submission, action: oneOf('apply') }),
  exact({ ...ofOffer, ...submission, action: oneOf('offer') }),
);
const decide = exact({
  ...actingMembers,
  action: oneOf('decide'),
  application_id: id,
  status: applicationDecision,
  mutation_id: attemptId,
  expected_revision: integer(1),
});
const command = either(either(listing, either(get, existing)), either(submit, decide));
/**
 * One shape serves both lists and single answers, so `application` and `items` may each be
 * missing. `eligibility` also sends a null `application`.
 */
const reply = having({
  ...receiptMembers,
  application: maybe(jobApplication),
  items: maybe(list(jobApplication, applicationPageSize)),
});

type Call = Moment & { account: Account; context: Context };

/**
 * The reading is noted when the applicant is the one who looks, and not when the job's author
 * opens the same application. This happens before the handler builds the detail from the row.
 */
function readApplication(call: Call, application_id: string): ApplicationRow {
  const row = requireApplication(call.db, call.context, application_id);
  if (row.applicant_id === call.context.id) noteReading(call, row);
  return row;
}

/**
 * A null ?2 compares `job_id` with itself and so filters nothing; 'all' in ?3 or ?4 matches the
 * literal in its list. The direction compares two truths: an author looking at a 'job_offer' gives
 * 1 = 1, 'sent'; the worker who got that offer gives 0 = 1, 'received'; an applicant looking at
 * their own application gives 0 = 0, 'sent'. The pair (created_at, id) keeps rows of the same
 * instant in a fixed order, so that a page boundary between them neither repeats nor skips one.
 */
const page = `SELECT a.* FROM job_application a JOIN job_request j ON j.id = a.job_id
  WHERE (a.applicant_id = ?1 OR a.job_author_id = ?1) AND a.job_id = ifnull(?2, a.job_id)
    AND ?3 IN ('all', j.opportunity_scope)
    AND ?4 IN ('all', iif((a.job_author_id = ?1) = (application_type = 'job_offer'), 'sent', 'received'))
    AND (a.created_at, a.id) < (?5, ?6)
  ORDER BY a.created_at DESC, a.id DESC LIMIT ?7`;

function listApplications(call: Call, asked: Checked<typeof listing>) {
  const { db, context } = call;
  const { job_request_id = null, opportunity_scope, direction, cursor, limit } = asked;
  // The order is that of ?1 to ?4 in `page`; `readPage` supplies what follows. The same values
  // form the cursor's scope, so a new filter belongs in here as well as in the SQL.
  const values = [context.id, job_request_id, opportunity_scope ?? 'all', direction ?? 'all'];
  const { items, has_more, next_cursor } = readPage<ApplicationRow>(db, page, values, {
    cursor,
    limit: limit ?? applicationPageSize,
    scope: { values },
  });
  return {
    ...answerTo(context),
    items: items.map((row) => applicationItem(call, context, row)),
    has_more,
    next_cursor: next_cursor && { ...next_cursor, ...named(context) },
  };
}

/**
 * Whoever applies is the applicant; whoever offers names one, and must be a company. The type is
 * checked first, so a worker who names their own id gets 403 and not 400.
 */
function applicantIn(context: Context, asked: Checked<typeof existing | typeof submit>): Party {
  if (!('worker_profile_id' in asked)) return context;
  if (context.type !== 'company') refuse(403, 'company_required');
  if (asked.worker_profile_id === context.id) refuse(400, 'invalid_payload');
  return { type: 'worker', id: asked.worker_profile_id };
}

/**
 * Tells whether a submission would be possible now, without making one. An earlier application
 * that `isBehind` counts as none, both for the flag and for the answer; another one closes the
 * flag whatever its status.
 */
function eligibility(call: Call, asked: Checked<typeof existing>) {
  const { db, context } = call;
  // `action` stays out of the echo, while the ids and the scope asked about go back with the
  // answer.
  const { action, ...echo } = asked;
  const applicant = applicantIn(context, asked);
  const earlier = findApplication(db, asked.job_request_id, applicant.id);
  const found = earlier && isBehind(call, earlier) ? undefined : earlier;
  // Who applied where is nobody's business but the job's author's.
  const own = found && [found.applicant_id, found.job_author_id].includes(context.id) && found;
  const isOpen = jobOpenTo(call, context, applicant, asked.job_request_id) !== undefined;
  return {
    ...echo,
    ...answerTo(context),
    [action === 'existing' ? 'can_apply' : 'can_offer']: isOpen && !found && mayAct(context),
    application: own ? applicationDetail(call, context, own) : null,
  };
}

export default defineProcedure({
  name: 'manage_job_applications',
  actor: 'context',
  accepts: command,
  // True for the reading actions. A new action that writes has to be added to this list, or it
  // would count as one for any role.
  anyRole: ({ action }) => !['apply', 'offer', 'decide'].includes(action),
  check: reply,
  // No receipts: the application itself remembers the ids of the commands that made and decided it.
  handler(call) {
    const { context, payload } = call;
    const detail = (row: ApplicationRow) => ({
      ...answerTo(context),
      application: applicationDetail(call, context, row),
    });
    // The default branch takes 'apply' and 'offer'. For the first, `applicantIn` returns the
    // context itself; for the second, the worker named in the payload.
    switch (payload.action) {
      case 'list':
        return listApplications(call, payload);
      case 'get':
        return detail(readApplication(call, payload.application_id));
      case 'existing':
      case 'existing_offer':
        return eligibility(call, payload);
      case 'decide':
        return detail(decideApplication(call, context, payload));
      default:
        return detail(submitApplication(call, context, applicantIn(context, payload), payload));
    }
  },
});
