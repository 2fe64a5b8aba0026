import {
  workBegins,
  workEnds,
  type WorkHours,
} from '#features/jobs/announcement/workHours.records.ts';
import type { Value } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { isResting } from '../companies/profiles.ts';
import { changeJob, findJob, type JobRow, type Moment } from '../jobs/announcements.ts';
import { tellNearby } from '../jobs/flashNotices.ts';
import { hasBegun } from '../jobs/shifts.ts';
import { forgetInterest } from '../radar/matches.ts';
import type { ApplicationRow } from './applications.ts';
import { agreedTerms, jobOf } from './terms.ts';

/** What has begun cannot move any more: days after its end are for whoever says yes to them. */
const isOtherWork = (now: string, known: WorkHours, announced: WorkHours) =>
  hasBegun(now, known) && (workBegins(announced) ?? 0) >= (workEnds(known) ?? Infinity);

const hasTaken = "SELECT 1 FROM job_application WHERE job_id = ? AND status = 'accettata'";

/** A lasting search that has found nobody goes on, whatever its first day. */
export function isUsedAgain({ db, now }: Moment, job: JobRow, edited: WorkHours): boolean {
  const known = JSON.parse(job.details) as WorkHours;
  const isOther = isOtherWork(now, known, edited);
  if (job.opportunity_scope !== 'flash') return isOther && db.get(hasTaken, job.id) !== undefined;
  // Moved, the days that were worked would leave the agenda of whoever did.
  const beginsLater = hasBegun(now, known) && (edited.date ?? '') > (known.date ?? '');
  return isOther || beginsLater || job.active_until <= now;
}

/** Of somebody who has worked on the days of an agreement, while the announcement went on to others. */
export function isBehind(moment: Moment, row: ApplicationRow): boolean {
  const agreed = agreedTerms(moment, row);
  const { details } = findJob(moment.db, row.job_id)!;
  return !!agreed && isOtherWork(moment.now, agreed, JSON.parse(details) as WorkHours);
}

/** The work that has come stays with those who did it, under an id of its own: completed, or closed if nobody came. */
function leaveBehind({ db, now }: Tools, job: JobRow, applicationIds: string[]): JobRow {
  const id = newId();
  const active_until = job.active_until < now ? job.active_until : now;
  const status = db.get(hasTaken, job.id) ? 'completata' : 'cancellata';
  const left = { ...job, id, status, active_until } as const;
  db.insert('job_request', { ...left, publication_id: id });
  for (const [table, name] of [
    ['job_application', 'id'],
    ['work_agreement', 'application_id'],
  ]) {
    const sql = `UPDATE ${table} SET job_id = ? WHERE ${name} IN (SELECT value FROM json_each(?))`;
    db.run(sql, id, applicationIds);
  }
  return left;
}

/** Called when one of them applies again. With all others who worked then, so that their work is listed once. */
export function leaveDoneWork(tools: Tools, row: ApplicationRow): void {
  const sql = 'SELECT * FROM job_application WHERE job_id = ?';
  const done = tools.db.all<ApplicationRow>(sql, row.job_id).filter((one) => isBehind(tools, one));
  const ids = done.map(({ id }) => id);
  leaveBehind(tools, jobOf(tools, row), ids);
}

/**
 * Found and told of like a new announcement, at the address that others already have. Whoever still waits for an
 * answer goes on waiting, and is told of the new days.
 */
export function publishAgain(tools: Tools, job: JobRow, columns: Record<string, Value>): JobRow {
  const { db, now } = tools;
  if (isResting(db, job.author_id)) refuse(403, 'company_paused');
  const answered = 'SELECT id FROM job_application WHERE job_id = ? AND decided_at IS NOT NULL';
  const ids = db.all<{ id: string }>(answered, job.id).map(({ id }) => id);
  const left = leaveBehind(tools, job, ids);
  // What was said of the old days says nothing of the new ones.
  db.run(
    "UPDATE notification SET entity_id = ? WHERE entity_type = 'job_request' AND entity_id = ?",
    left.id,
    job.id,
  );
  forgetInterest(db, job.id);
  const again = changeJob(tools, job, { ...columns, created_at: now });
  tellNearby(tools, again);
  return again;
}
