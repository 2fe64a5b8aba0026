import { formatEuro } from '#core/display/format.ts';
import { labelOf, periodUnitLabels } from '#features/jobs/agreements/labels.records.ts';
import { formatJobDates } from '#features/jobs/announcement/labels.records.ts';
import { changedTerms, describeChanges } from '#features/jobs/announcement/terms.records.ts';
import { workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { announceInAgendas } from '../agenda/hints.ts';
import { type AgreementRow, documentOf, hasBegun, isUnsettled } from '../agreements/agreements.ts';
import { returnOutdatedAgreement } from '../agreements/outdated.ts';
import type { Party } from '../contexts.ts';
import { identityCard, isPresent } from '../identities.ts';
import { findJob, type JobRow } from '../jobs/announcements.ts';
import { isApart } from '../network.ts';
import { type Notice, notify } from '../notifications.ts';
import {
  applicantOf,
  type ApplicationRow,
  applicationState,
  areInContact,
  counterpartOf,
  jobAuthorOf,
} from './applications.ts';
import { agreedTerms, jobOf, termDetails, termsOf } from './terms.ts';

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

const authorOf = (job: JobRow): Party => ({ type: job.author_type, id: job.author_id });
const nameOf = ({ db }: Tools, { type, id }: Party) => identityCard(db, type, id)?.name;

/** Whoever waits for an answer, holds an offer or was accepted. */
function applicationsFor(tools: Tools, job: JobRow) {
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

/** Of somebody who applied for more than the announcement pays now. */
function keptTerms(tools: Tools, row: ApplicationRow, job: JobRow): string {
  if (row.status !== 'in_attesa') return '';
  const kept = changedTerms(termDetails(job), termDetails(jobOf(tools, row)));
  const terms = kept.map(({ label, after }) => `${label}: ${after}`).join(', ');
  return terms && ` Per te vale ancora questo: ${terms}.`;
}

/**
 * Whoever was accepted would come on the old day, or confirm it. Terms confirmed in an agreement stay
 * as they are.
 */
export function tellOfNewTerms(tools: Tools, before: JobRow, after: JobRow): void {
  const { db } = tools;
  const message = tellable(tools, before, after);
  if (!message) return;
  for (const { row, status } of applicationsFor(tools, after)) {
    if (status !== 'in_attesa' && status !== 'accettata') continue;
    const isReturned = returnOutdatedAgreement(tools, row, termDetails(before), termDetails(after));
    if (isApart(db, row.applicant_id, row.job_author_id) || agreedTerms(tools, row)) continue;
    const agreement = isReturned
      ? ' La scheda d’incarico da confermare va preparata di nuovo.'
      : '';
    db.update('job_application', row.id, { told: termsOf(after) });
    tellOfChange(tools, row, message + keptTerms(tools, row, after) + agreement);
  }
}

/** Whoever never had an answer about days that are over may want to come on the new ones. */
export function tellOfNewDays(tools: Tools, left: JobRow, after: JobRow): void {
  const message = tellable(tools, left, after);
  for (const { row, status } of applicationsFor(tools, left)) {
    if (status !== 'scaduta') continue;
    const invitation = 'Per esserci serve una nuova candidatura: trovi l’annuncio in Esplora.';
    tellOfChange(tools, row, `${message} ${invitation}`);
  }
}

/** Of both sides, and with a title only those that have it. */
const putAwayNotices = ({ db, now }: Tools, { id }: ApplicationRow, title: string | null = null) =>
  db.run(
    `UPDATE notification SET is_read = 1, archived_at = ?1
     WHERE type = 'application_status' AND entity_id = ?2 AND archived_at IS NULL
       AND title = ifnull(?3, title)`,
    ...[now, id, title],
  );

const endings = {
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
    `SELECT a.* FROM job_application a WHERE job_id = ?1 AND id IN (
       SELECT entity_id FROM notification WHERE title = ?2 AND created_at >= ?3)`,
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

/** Neither a block nor the end of the work may keep anybody from hearing that their money is at stake. */
function tellWhoIsOwed(tools: Tools, employer: Party): void {
  const { db } = tools;
  const rows = db.all<AgreementRow>(
    'SELECT * FROM work_agreement WHERE employer_id = ?',
    employer.id,
  );
  for (const row of rows) {
    if (!isUnsettled(row) || !hasBegun(tools, row) || !isPresent(db, row.worker_id)) continue;
    const { terms } = documentOf(row);
    const { compensation_period, total_amount, unit_amount } = terms;
    const sum = total_amount
      ? formatEuro(total_amount)
      : `${formatEuro(unit_amount)} / ${labelOf(periodUnitLabels, compensation_period)}`;
    notify(tools, {
      to: { type: 'worker', id: row.worker_id },
      type: 'agreement_update',
      title: 'Compenso da verificare',
      message: `Chi ti aveva affidato un lavoro (${formatJobDates(terms)}, ${sum}) ha lasciato Quillorant, e non risulta ancora che tu abbia ricevuto la somma. Sentitevi direttamente. Quando arriva, confermala in Lavoro, sotto «Accordi».`,
      entity: { type: 'work_agreement', id: row.id },
      metadata: { agreement_id: row.id, status: row.status },
    });
  }
}

/**
 * Called before a worker is erased or a company closes, for whoever counts on them. It names nobody
 * and quotes no erased announcement, and is nobody's own: what an erased worker caused is deleted.
 */
export function tellOfLeaving(tools: Tools, party: Party): void {
  const { db, now } = tools;
  tellWhoIsOwed(tools, party);
  const rows = db.all<ApplicationRow>(
    "SELECT * FROM job_application WHERE ? IN (applicant_id, job_author_id) AND status <> 'rifiutata'",
    party.id,
  );
  for (const row of rows) {
    if (!areInContact(db, row.applicant_id, row.job_author_id)) continue;
    const job = findJob(db, row.job_id)!;
    const details = { ...termDetails(job), ...agreedTerms(tools, row) };
    const { status } = applicationState(tools, row);
    const isAuthor = row.job_author_id === party.id;
    const isAhead = (workEnds(details) ?? 0) > Date.parse(now);
    const to = counterpartOf(row, party);
    const days = formatJobDates(details);
    if (status === 'accettata' && isAhead) {
      const title = 'Lavoro da verificare';
      const message = isAuthor
        ? `Chi ti aveva accettato per un lavoro (${days}) ha lasciato Quillorant. Prima di contarci, sentitevi direttamente.`
        : `Chi avevi accettato per «${job.title}» (${days}) ha lasciato Quillorant. Verifica se puoi ancora contarci.`;
      tellOfApplication(tools, { to, row, title, message });
    }
    if (status === 'in_attesa' && isAuthor && party.type === 'worker') {
      const message = `Chi cercava per un lavoro (${days}) ha lasciato Quillorant. ${endings[row.application_type]}`;
      tellOfApplication(tools, { to, row, title: 'Annuncio chiuso', message });
    }
  }
}
