/*
 * Lists work agreements and the accepted applications that can still become one, shows a single
 * agreement, and carries out the commands that create it or take it further. The presence of
 * `mutation_id` divides reading from writing throughout: it decides the role needed, the key for
 * repeated commands and the branch in the handler. A command returns a row, of which just the id
 * is used; `detail` then reads the agreement afresh for the answer. Both lists share one paging
 * routine and differ in their SQL, values and item form.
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
  optional,
  record,
  text,
  timestamp,
  trimmed,
} from '#core/data/exact.ts';
import {
  agreementActions,
  type AgreementCandidate,
  agreementCandidate,
  type AgreementItem,
  agreementPageSize,
  agreementSummary,
  archivedAgreement,
  workAgreement,
} from '#features/jobs/agreements/agreement.records.ts';
import { receiptMembers } from '#features/jobs/applications/jobApplication.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import {
  agreementDetail,
  agreementItem,
  type AgreementRow,
  type Call,
  requireAgreement,
} from '../../domain/agreements/agreements.ts';
import { advanceAgreement, createAgreement } from '../../domain/agreements/commands.ts';
import { proposedTerms } from '../../domain/agreements/document.ts';
import {
  applicationRevision,
  type ApplicationRow,
} from '../../domain/applications/applications.ts';
import { changedJobOf, jobOf } from '../../domain/applications/terms.ts';
import { actingMembers, answerTo, mayAct, named } from '../../domain/contexts.ts';
import { readPage } from '../../domain/cursors.ts';
import { publicJobRecord } from '../../domain/jobs/announcements.ts';

const id = text(1, 120);
/**
 * 'list' stands for existing agreements, 'eligible' for applications to draft from. The mode is
 * part of the cursor too, since both lists page by date and id.
 */
const mode = oneOf('list', 'eligible');
const listing = exact({
  ...actingMembers,
  action: mode,
  limit: maybe(integer(1, agreementPageSize)),
  cursor: maybe(
    exact({ ...actingMembers, action: mode, id, created_date: timestamp, scope: record }),
  ),
});
const get = exact({ ...actingMembers, action: oneOf('get'), agreement_id: id });
/**
 * The members shared by the commands that write. `mutation_id` must stay out of the `listing` and
 * `get` shapes, because its presence is what marks a payload as a command.
 */
const attempt = { ...actingMembers, expected_revision: integer(1), mutation_id: attemptId };
const create = exact({
  ...attempt,
  action: oneOf('create'),
  application_id: id,
  terms: proposedTerms,
  notes: maybe(text(0, 2000)),
});
/**
 * 'report_payment' is taken out because it needs a method and a reference; left in, it could pass
 * in this shape without them.
 */
const step = exact({
  ...attempt,
  action: oneOf(...agreementActions.filter((action) => action !== 'report_payment')),
  agreement_id: id,
});
const payment = exact({
  ...attempt,
  action: oneOf('report_payment'),
  agreement_id: id,
  payment_method: text(1, 40),
  payment_reference: trimmed(4, 120),
});
const command = either(either(listing, get), either(create, either(step, payment)));
/**
 * Items take three forms: archived agreements, summaries, and candidates for the 'eligible' mode.
 */
const reply = having({
  ...receiptMembers,
  agreement: optional(either(archivedAgreement, workAgreement)),
  items: optional(list(either(either(archivedAgreement, agreementSummary), agreementCandidate))),
  mutation_id: optional(attemptId),
});

/**
 * One value comes before the paging ones here, so these start at ?2. The query for candidates
 * takes two, and there they start at ?3.
 */
const agreements = `SELECT * FROM work_agreement WHERE (worker_id = ?1 OR employer_id = ?1)
  AND (created_at, id) < (?2, ?3) ORDER BY created_at DESC, id DESC LIMIT ?4`;

/** Nobody drafts an agreement of their own. Across a block only refused terms are drafted again. */
const candidates = `SELECT a.*, w.full_name FROM job_application a
    JOIN worker w ON w.id = a.applicant_id AND w.account_id <> ?2
  WHERE a.job_author_id = ?1 AND a.status = 'accettata'
    AND a.id NOT IN (SELECT application_id FROM work_agreement WHERE status <> 'pending_employer')
    AND (w.id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
      OR a.id IN (SELECT application_id FROM work_agreement))
    AND (a.created_at, a.id) < (?3, ?4)
  ORDER BY a.created_at DESC, a.id DESC LIMIT ?5`;

/**
 * `full_name` is no column of the application: it comes from the join with `worker` in
 * `candidates`, so a row read in another way would leave the worker without a name. Title and
 * scope are taken from the public job record and thus agree with the `job` sent beside them.
 */
function candidateOf(call: Call, row: ApplicationRow & { full_name: string }): AgreementCandidate {
  const job = publicJobRecord(call, jobOf(call, row));
  const { title, opportunity_scope } = job;
  const worker = { context_type: 'worker', name: row.full_name } as const;
  const changed_job = changedJobOf(call, row);
  const revision = applicationRevision(row);
  return { id: row.id, revision, title, opportunity_scope, worker, job, changed_job };
}

/**
 * Reads one page of either list. Mode and context together form the cursor's scope, and a missing
 * limit becomes the full page size.
 */
function listPage(call: Call, { action, cursor, limit }: Checked<typeof listing>) {
  const { db, context, account } = call;
  const paging = { cursor, limit: limit ?? agreementPageSize, scope: { action, id: context.id } };
  function page<Row extends AgreementRow | ApplicationRow>(
    sql: string,
    values: string[],
    itemOf: (row: Row) => AgreementItem,
  ) {
    const { items, has_more, next_cursor } = readPage<Row>(db, sql, values, paging);
    // The next cursor gets the acting members and the mode added, as `listing` demands them when
    // it comes back. `can_create` goes out with both modes.
    return {
      ...answerTo(context),
      items: items.map(itemOf),
      has_more,
      can_create: mayAct(context),
      next_cursor: next_cursor && { ...next_cursor, ...named(context), action },
    };
  }
  // The values follow the placeholders: the context first, then the account, by which `candidates`
  // leaves out workers who belong to the same account as the employer. An application whose
  // agreement is still 'pending_employer' stays a candidate; with an agreement in another status
  // it drops out.
  return action === 'list'
    ? page(agreements, [context.id], (row: AgreementRow) => agreementItem(call, row))
    : page(candidates, [context.id, account.id], (row: ApplicationRow & { full_name: string }) =>
        candidateOf(call, row),
      );
}

/**
 * Goes through `requireAgreement` even straight after a command, so that the answer shows the
 * stored agreement as this context may see it.
 */
const detail = (call: Call, agreementId: string) => ({
  ...answerTo(call.context),
  agreement: agreementDetail(call, requireAgreement(call.db, call.context, agreementId)),
});

export default defineProcedure({
  name: 'manage_work_agreements',
  actor: 'context',
  accepts: command,
  anyRole: (payload) => !('mutation_id' in payload),
  // Null for reading, which has no attempt to recognise again.
  idempotency: (payload) => ('mutation_id' in payload ? payload.mutation_id : null),
  check: reply,
  handler(call): Checked<typeof reply> & { replayed?: boolean } {
    const { payload } = call;
    // The order narrows the payload: after 'get', one without `mutation_id` can be nothing but a
    // listing, and what is left is 'create' or a step, with the payment among the steps.
    if (payload.action === 'get') return detail(call, payload.agreement_id);
    if (!('mutation_id' in payload)) return listPage(call, payload);
    const row =
      payload.action === 'create'
        ? createAgreement(call, payload)
        : advanceAgreement(call, payload);
    return { ...detail(call, row.id), mutation_id: payload.mutation_id, replayed: false };
  },
  // A repeated command gets today's record: the first reply could bring back what has been erased.
  remember: ({ agreement, mutation_id }) => ({ id: agreement!.id, mutation_id }),
  // `first` holds the two ids that `remember` kept and no agreement. The record is read again for
  // the present caller, so a repeated command also passes through `requireAgreement`.
  again: ({ first, ...call }) => ({
    ...detail(call, first.id),
    mutation_id: first.mutation_id,
    replayed: true,
  }),
});
