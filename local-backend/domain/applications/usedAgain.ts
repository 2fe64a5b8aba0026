import {
  workBegins,
  workEnds,
  type WorkHours,
} from '#features/jobs/announcement/workHours.records.ts';
import type { Value } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { isResting } from '../companies/profiles.ts';
import { changeJob, type JobRow, type Moment } from '../jobs/announcements.ts';
import { tellNearby } from '../jobs/flashNotices.ts';
import { tellOfNewDays } from './notices.ts';

const hasTaken = "SELECT 1 FROM job_application WHERE job_id = ? AND status = 'accettata'";

/**
 * Whether an edit announces other work. What has begun cannot move any more: days after its end are for
 * whoever says yes to them. A lasting search that has found nobody goes on, whatever its first day.
 */
export function isUsedAgain({ db, now }: Moment, job: JobRow, edited: WorkHours): boolean {
  const announced = JSON.parse(job.details) as WorkHours;
  const [begun, ended, next] = [workBegins(announced), workEnds(announced), workBegins(edited)];
  if (begun === null || ended === null || next === null) return false;
  const isOther = begun <= Date.parse(now) && next >= ended;
  return isOther && (job.opportunity_scope === 'flash' || db.get(hasTaken, job.id) !== undefined);
}

/**
 * The work that has come stays with those who did it, completed and under an id of its own. Whoever waits
 * for an answer about a lasting job waits on; about Flash days that are over nobody will give one.
 */
function leaveBehind({ db, now }: Tools, job: JobRow): JobRow {
  const id = newId();
  const active_until = job.active_until < now ? job.active_until : now;
  const left = { ...job, id, status: 'completata', active_until } as const;
  db.insert('job_request', { ...left, publication_id: id });
  db.run(
    `UPDATE job_application SET job_id = ?1
     WHERE job_id = ?2 AND (decided_at IS NOT NULL OR ?3 = 'flash')`,
    ...[id, job.id, job.opportunity_scope],
  );
  db.run('UPDATE work_agreement SET job_id = ? WHERE job_id = ?', id, job.id);
  // What was said of the old days says nothing of the new ones.
  db.run(
    "UPDATE notification SET entity_id = ? WHERE entity_type = 'job_request' AND entity_id = ?",
    ...[id, job.id],
  );
  return left;
}

/** Found and told of like a new announcement, at the address that others already have. */
export function publishAgain(tools: Tools, job: JobRow, columns: Record<string, Value>): JobRow {
  const { db, now } = tools;
  const isFlash = job.opportunity_scope === 'flash';
  if (isFlash && isResting(db, job.author_id)) refuse(403, 'company_paused');
  const left = leaveBehind(tools, job);
  const again = changeJob(tools, job, { ...columns, created_at: now });
  tellOfNewDays(tools, left, again);
  tellNearby(tools, again);
  return again;
}
