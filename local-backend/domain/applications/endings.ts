import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { announceInAgendas } from '../agenda/hints.ts';
import { findJob, type JobRow } from '../jobs/announcements.ts';
import {
  applicantOf,
  type ApplicationRow,
  applicationState,
  areInContact,
  jobAuthorOf,
} from './applications.ts';
import { applicationsFor, authorOf, nameOf, tellOfApplication } from './notices.ts';

/** Of both sides, and with a title only those that have it. */
const putAwayNotices = ({ db, now }: Tools, { id }: ApplicationRow, title: string | null = null) =>
  db.run(
    `UPDATE notification SET is_read = 1, archived_at = ?1
     WHERE type = 'application_status' AND entity_id = ?2 AND archived_at IS NULL
       AND title = ifnull(?3, title)`,
    ...[now, id, title],
  );

export const endings = {
  application: 'La tua candidatura finisce qui.',
  collaboration_offer: 'La tua proposta finisce qui.',
  job_offer: 'La proposta che avevi ricevuto non è più valida.',
} as const;

/** Called before it closes. What was accepted stays, so nobody is told of that. */
export function tellOfClosing(tools: Tools, job: JobRow): void {
  const by = authorOf(job);
  for (const { row, status, history_reason } of applicationsFor(tools, job)) {
    if (status !== 'in_attesa' && history_reason !== 'job_unconfirmed') continue;
    // What was asked of either side has no answer any more, and what has lapsed does not return.
    putAwayNotices(tools, row);
    tellOfApplication(tools, {
      ...{ to: applicantOf(row), by, row, title: 'Annuncio chiuso' },
      message: `${nameOf(tools, by)} ha chiuso «${job.title}». ${endings[row.application_type]}`,
    });
  }
}

const lapsed = 'Annuncio non confermato';
const whatWaits = {
  application: 'La tua candidatura',
  collaboration_offer: 'La tua proposta',
  job_offer: 'La proposta che avevi ricevuto',
} as const;

/** What ended longer ago has been seen, or is no news any more. */
const unheard = `SELECT a.* FROM job_application a JOIN job_request j ON j.id = job_id
  WHERE decided_at IS NULL AND opportunity_scope = 'career' AND j.status = 'aperta'
    AND active_until <= ?1 AND active_until > ?2 AND NOT EXISTS (
      SELECT 1 FROM notification WHERE recipient_context_id = applicant_id AND entity_id = a.id
        AND title = ?3 AND notification.created_at >= active_until)`;

/** A lasting announcement that nobody confirms takes along whoever waits, as closing does. */
export function tellOfLapse(tools: Tools): void {
  const { db, now } = tools;
  const since = new Date(Date.parse(now) - 3 * day).toISOString();
  for (const row of db.all<ApplicationRow>(unheard, now, since, lapsed)) {
    const isTold = areInContact(db, row.applicant_id, row.job_author_id);
    if (!isTold || applicationState(tools, row).status !== 'scaduta') continue;
    const by = jobAuthorOf(row);
    const { title } = findJob(db, row.job_id)!;
    const message = `${nameOf(tools, by)} non ha confermato «${title}». ${whatWaits[row.application_type]} è scaduta, e torna valida se l’annuncio viene confermato.`;
    announceInAgendas(tools, row.applicant_id);
    tellOfApplication(tools, { to: applicantOf(row), by, row, title: lapsed, message });
  }
}

/** Called before a lasting announcement is confirmed or edited, for whoever read that they wait no more. */
export function tellOfReturn(tools: Tools, job: JobRow): void {
  const rows = tools.db.all<ApplicationRow>(
    `SELECT a.* FROM job_application a WHERE job_id = ?1 AND EXISTS (
       SELECT 1 FROM notification WHERE entity_id = a.id AND title = ?2 AND created_at >= ?3)`,
    ...[job.id, lapsed, job.active_until],
  );
  for (const row of rows) {
    const by = jobAuthorOf(row);
    const message = `${nameOf(tools, by)} ha confermato «${job.title}». ${whatWaits[row.application_type]} è di nuovo valida.`;
    putAwayNotices(tools, row, lapsed);
    announceInAgendas(tools, row.applicant_id);
    tellOfApplication(tools, {
      to: applicantOf(row),
      by,
      row,
      title: 'Annuncio confermato',
      message,
    });
  }
}
