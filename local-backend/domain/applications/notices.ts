import {
  changedTerms,
  describeChanges,
  describeShare,
  keptTerms,
} from '#features/jobs/announcement/terms.records.ts';
import type { Tools } from '../../core/tools.ts';
import { returnOutdatedAgreement } from '../agreements/outdated.ts';
import type { Party } from '../contexts.ts';
import { identityCard, isPresent } from '../identities.ts';
import { findJob, type JobRow } from '../jobs/announcements.ts';
import { asJoined } from '../jobs/shifts.ts';
import { clipped, type Notice, notify } from '../notifications.ts';
import {
  applicantOf,
  type ApplicationRow,
  applicationState,
  hearOfEachOther,
  jobAuthorOf,
} from './applications.ts';
import { agreedTerms, jobOf, termDetails, termsOf, toldJobOf } from './terms.ts';

/** What happened to an application, told to one of its two sides. */
export function tellOfApplication(
  tools: Tools,
  { row, ...notice }: Pick<Notice, 'to' | 'by' | 'title' | 'message'> & { row: ApplicationRow },
): void {
  notify(tools, {
    ...notice,
    type: 'application_status',
    entity: { type: 'job_application', id: row.id },
    metadata: { application_id: row.id, job_request_id: row.job_id, status: row.status },
  });
}

export const authorOf = (job: JobRow): Party => ({ type: job.author_type, id: job.author_id });
export const nameOf = ({ db }: Tools, { type, id }: Party) => identityCard(db, type, id)?.name;

/** Whoever waits for an answer, holds an offer or was accepted. */
export function applicationsFor(tools: Tools, job: JobRow) {
  const { db } = tools;
  return db
    .all<ApplicationRow>('SELECT * FROM job_application WHERE job_id = ?', job.id)
    .filter((row) => isPresent(db, row.applicant_id))
    .map((row) => ({ row, ...applicationState(tools, row) }));
}

/** Null where nothing has changed that people count on. */
function tellable(tools: Tools, before: JobRow, after: JobRow): string | null {
  const changes = changedTerms(termDetails(before), termDetails(after));
  const name = nameOf(tools, authorOf(after));
  return changes.length > 0
    ? `${name} ha cambiato «${after.title}». ${describeChanges(changes)}`
    : null;
}

const tellOfChange = (tools: Tools, row: ApplicationRow, message: string) =>
  tellOfApplication(tools, {
    to: applicantOf(row),
    by: jobAuthorOf(row),
    row,
    title: 'Condizioni cambiate',
    message,
  });

/** What the announcement says of pay, times of payment and so on binds nobody who was promised something else. */
function describeKept(tools: Tools, row: ApplicationRow, job: JobRow): string {
  const own = termDetails(jobOf(tools, row));
  const kept = keptTerms(own, termDetails(job));
  if (kept.length === 0) return '';
  const share = describeShare(own, kept);
  if (row.status === 'accettata')
    return ` Per te resta come accettato: ${kept.map(({ label }) => label).join(', ')}.${share}`;
  const terms = kept.map(({ label, after }) => `${label} ${after}`).join(', ');
  return ` Per te vale ancora: ${clipped(terms.replace(/\.$/, ''), 500)}.${share}`;
}

/** Terms confirmed in an agreement stay as they are; others that wait for the worker are drafted anew. */
function tellOfTerms(tools: Tools, row: ApplicationRow, known: JobRow, announced: JobRow): void {
  const { db } = tools;
  const [before, after] = [asJoined(known, row), asJoined(announced, row)];
  const message = tellable(tools, before, after);
  const { status } = applicationState(tools, row);
  if (!message || (status !== 'in_attesa' && status !== 'accettata')) return;
  const isReturned = returnOutdatedAgreement(tools, row, termDetails(before), termDetails(after));
  if (!hearOfEachOther(db, row) || agreedTerms(tools, row)) return;
  const agreement = isReturned ? ' La scheda d’incarico da confermare va preparata di nuovo.' : '';
  db.update('job_application', row.id, { told: termsOf(after) });
  tellOfChange(tools, row, message + describeKept(tools, row, after) + agreement);
}

/** Whoever was accepted would come on the old day, or confirm it. */
export function tellOfNewTerms(tools: Tools, before: JobRow, after: JobRow): void {
  for (const { row } of applicationsFor(tools, after)) tellOfTerms(tools, row, before, after);
}

/** Once no block lies between the two any more: across it, whoever waits did not hear that the work has moved. */
export function tellOfMissedTerms(tools: Tools, one: Party, other: Party): void {
  const { db } = tools;
  const rows = db.all<ApplicationRow>(
    `SELECT * FROM job_application
     WHERE ?1 IN (applicant_id, job_author_id) AND ?2 IN (applicant_id, job_author_id)`,
    one.id,
    other.id,
  );
  for (const row of rows) tellOfTerms(tools, row, toldJobOf(db, row), findJob(db, row.job_id)!);
}
