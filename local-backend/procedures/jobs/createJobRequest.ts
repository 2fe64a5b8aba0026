/*
 * Publishes a new job or edits one, told apart by edit_job_id. An edit needs the job at the
 * revision its author last saw, and may turn out to use the job again, which goes through
 * publishAgain instead of changeJob. A publication first looks for a job with the same
 * publication_id, so a repeated attempt does not make a second one. Repeats known to the reply
 * memory are answered by again with the job as it is now.
 */
import { attemptId, either, exact, integer, text } from '#core/data/exact.ts';
import { publicationReceipt } from '#features/job-publication/rules/receipts.records.ts';
import { firstDayLeft } from '#features/jobs/announcement/workDays.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { announceJobInAgendas } from '../../domain/agenda/hints.ts';
import { tellOfReturn } from '../../domain/applications/endings.ts';
import { tellOfNewTerms } from '../../domain/applications/notices.ts';
import { isUsedAgain, publishAgain } from '../../domain/applications/usedAgain.ts';
import { announceOnCompanyPage } from '../../domain/companies/announce.ts';
import { isResting } from '../../domain/companies/profiles.ts';
import { actingMembers } from '../../domain/contexts.ts';
import {
  changeJob,
  type JobRow,
  jobReceipt,
  requireOwnJob,
  requireUnchangedJob,
} from '../../domain/jobs/announcements.ts';
import { tellNearby, tellOfNewTown } from '../../domain/jobs/flashNotices.ts';
import { jobFields, lawfulJobColumns } from '../../domain/jobs/publishing.ts';
import { pastShifts } from '../../domain/jobs/shifts.ts';

const publication = exact({ ...actingMembers, ...jobFields, publication_id: attemptId });
const edit = exact({
  ...actingMembers,
  ...jobFields,
  edit_job_id: text(1, 120),
  expected_revision: integer(1),
  mutation_id: attemptId,
});
const command = either(publication, edit);

export default defineProcedure({
  name: 'create_job_request',
  actor: 'context',
  accepts: command,
  // An edit goes by its mutation_id and a publication by its publication_id, which is stored with
  // the job as well.
  idempotency: (payload) =>
    'mutation_id' in payload ? payload.mutation_id : payload.publication_id,
  check: publicationReceipt,
  handler(call) {
    const { db, now, context, payload } = call;
    announceOnCompanyPage(call, context, 'jobs');
    // A new job has no id yet, so undefined is passed for it.
    announceJobInAgendas(
      call,
      context.id,
      'edit_job_id' in payload ? payload.edit_job_id : undefined,
    );
    if ('edit_job_id' in payload) {
      const job = requireUnchangedJob(
        db,
        context.id,
        payload.edit_job_id,
        payload.expected_revision,
      );
      // Applications and shared links name the scope beside the id.
      if (job.opportunity_scope !== payload.opportunity_scope) refuse(400, 'job_scope_fixed');
      const columns = lawfulJobColumns(call, context, payload);
      // This and isUsedAgain take the job as it was, so they come before the row is changed. What
      // is told further down needs both the old job and the changed one.
      tellOfReturn(call, job);
      const isAgain = isUsedAgain(call, job, payload);
      // A job used again gets the first day that is left as its date and no past shifts. In a
      // plain edit the shifts past by now are taken from the old job, whose dates the new details
      // may replace.
      const details = isAgain
        ? { ...columns.details, date: firstDayLeft(columns.details, Date.parse(now)) }
        : { ...columns.details, past_shifts: pastShifts(now, job) };
      const changed = (isAgain ? publishAgain : changeJob)(call, job, { ...columns, details });
      if (!isAgain) tellOfNewTown(call, job, changed);
      tellOfNewTerms(call, job, changed);
      // It is as good as confirmed, so nobody is asked about it any more. Colleagues may have one of
      // its applications open.
      call.hint(notifications, context.id);
      return jobReceipt(call, changed, false);
    }

    // Finds a repeat in the jobs themselves, even when the stored reply is gone. It comes before
    // the check for a pause, so that an attempt that got through earlier is still answered with
    // its job. The applied revision is 1, as a publication creates the first one.
    const { publication_id } = payload;
    const earlier = db.get<JobRow>(
      'SELECT * FROM job_request WHERE author_id = ? AND publication_id = ?',
      context.id,
      publication_id,
    );
    if (earlier) return jobReceipt(call, earlier, true, 1);
    // Whoever heard of it would find nothing.
    if (isResting(db, context.id)) refuse(403, 'company_paused');
    const id = newId();
    db.insert('job_request', {
      ...lawfulJobColumns(call, context, payload),
      id,
      publication_id,
      author_type: context.type,
      author_id: context.id,
      created_at: now,
      updated_at: now,
    });
    // The row is read back, so the notices and the receipt work with what was stored, including
    // columns the insert did not name.
    const job = requireOwnJob(db, context.id, id);
    tellNearby(call, job);
    return jobReceipt(call, job, false);
  },
  // Remembers what the command did, not the job itself. After an edit to revision 2 and a later
  // one to 3, a repeat of the first gives applied_revision 2 with the job at 3.
  remember: ({ job, applied_revision }) => ({ job_id: job.id, revision: applied_revision ?? 1 }),
  again: ({ first, ...call }) =>
    jobReceipt(call, requireOwnJob(call.db, call.context.id, first.job_id), true, first.revision),
});
