import { jobCategoryLabel } from '#features/job-publication/rules/categories.records.ts';
import notifications from '../../channels/notifications.ts';
import { day, hour } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { isAvailabilityPaused } from '../agenda/availability.ts';
import { isResting } from '../companies/profiles.ts';
import { notify } from '../notifications.ts';
import { isSameTown, sharedCategories } from '../radar/comparison.ts';
import type { JobRow } from './announcements.ts';

const remindsBefore = 6 * hour;

interface Candidate {
  id: string;
  location: string | null;
  categories: string;
}

/** A company's own team needs no notice of its jobs, and whoever has applied hears of what has changed. */
const offeringFlash = `SELECT id, coalesce(nullif(flash_profile ->> 'location', ''), city) AS location,
    json_array(json(categories), json(coalesce(flash_profile -> 'categories', '[]'))) AS categories
  FROM worker JOIN worker_profile USING (id)
  WHERE available_for_flash AND account_id IS NOT NULL
    AND account_id NOT IN (SELECT account_id FROM company_member WHERE company_id = ?)
    AND id NOT IN (SELECT applicant_id FROM job_application WHERE job_id = ?)`;

/** Whoever offers Flash work in the new job's town and sector hears of it. */
export function tellNearby(tools: Tools, job: JobRow): void {
  const { id, title, location, author_type, author_id } = job;
  if (job.opportunity_scope !== 'flash' || isResting(tools.db, author_id)) return;
  const wanted = { categories: [jobCategoryLabel(job.category)] };
  for (const worker of tools.db.all<Candidate>(offeringFlash, author_id, id)) {
    if (!isSameTown(worker, job)) continue;
    const categories = (JSON.parse(worker.categories) as string[][]).flat();
    if (sharedCategories({ categories }, wanted).length === 0) continue;
    if (isAvailabilityPaused(tools.db, worker.id)) continue;
    notify(tools, {
      to: { type: 'worker', id: worker.id },
      by: { type: author_type, id: author_id },
      type: 'flash_nearby',
      title: 'Nuovo Flash vicino a te',
      message: `«${title}», ${location}. Lo trovi in Esplora, tra i Flash.`,
      entity: { type: 'job_request', id },
    });
  }
}

/** Once for each end, also for whoever puts it away. Not for a job that was published this late: its author knows. */
const unreminded = `SELECT * FROM job_request
  WHERE status = 'aperta' AND opportunity_scope = 'flash' AND active_until > ?1
    AND author_id NOT IN company_resting AND active_until <= ?2 AND created_at <= ?3 AND NOT EXISTS (
      SELECT 1 FROM notification WHERE recipient_context_id = author_id AND type = 'flash_expiring'
        AND entity_id = job_request.id
        AND julianday(created_at) >= julianday(active_until) - ?4)`;

export function remindAuthors(tools: Tools): void {
  const { db, now } = tools;
  const ending = db.all<JobRow>(
    unreminded,
    now,
    new Date(Date.parse(now) + remindsBefore).toISOString(),
    new Date(Date.parse(now) - remindsBefore).toISOString(),
    remindsBefore / day,
  );
  for (const { id, title, author_type, author_id } of ending) {
    notify(tools, {
      to: { type: author_type, id: author_id },
      type: 'flash_expiring',
      title: 'Flash in scadenza',
      message: `«${title}» non si vedrà più tra poche ore. Se hai già trovato chi cercavi, puoi chiuderlo.`,
      entity: { type: 'job_request', id },
    });
  }
}

/** They leave the inbox, and stay in the history. ?1 is the time. */
function putAway({ db, now, hint }: Tools, condition: string, ...values: string[]): void {
  const settled = db.all<{ owner: string }>(
    `UPDATE notification SET is_read = 1, archived_at = ?1
     WHERE type IN ('flash_nearby', 'flash_expiring') AND archived_at IS NULL AND ${condition}
     RETURNING recipient_context_id AS owner`,
    now,
    ...values,
  );
  for (const owner of new Set(settled.map((notice) => notice.owner))) hint(notifications, owner);
}

/** Of jobs that are over. */
export const settleFlashNotices = (tools: Tools) =>
  putAway(
    tools,
    `entity_id IN (SELECT id FROM job_request WHERE status <> 'aperta' OR active_until <= ?1)`,
  );

/** Called after a change: in another town it is near other people. */
export function tellOfNewTown(tools: Tools, before: JobRow, after: JobRow): void {
  if (isSameTown(before, after)) return;
  putAway(tools, "type = 'flash_nearby' AND entity_id = ?2", after.id);
  tellNearby(tools, after);
}
