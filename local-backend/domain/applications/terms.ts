import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { changedTerms, offerText } from '#features/jobs/announcement/terms.records.ts';
import { onDays } from '#features/jobs/announcement/workDays.records.ts';
import { type AgreementRow, documentOf, isConfirmed } from '../agreements/agreements.ts';
import { findJob, type JobRow, type Moment, publicJobRecord } from '../jobs/announcements.ts';
import { asJoined } from '../jobs/shifts.ts';
import { type ApplicationRow, areInContact } from './applications.ts';
import { neverLessPay } from './pay.ts';

/** What the column `terms` holds of an announcement. */
export const termsOf = (job: JobRow) => {
  const { title, description, category, contract_type, location, details } = job;
  return { title, description, category, contract_type, location, details };
};

/** For comparing and describing terms. */
export const termDetails = (job: JobRow): JobDetails => ({
  ...(JSON.parse(job.details) as JobDetails),
  ...{ title: job.title, description: job.description, location: job.location },
  ...{ opportunity_scope: job.opportunity_scope, contract_type: job.contract_type },
});

export const asKept = (job: JobRow, { terms }: Pick<ApplicationRow, 'terms'>): JobRow => ({
  ...job,
  ...(JSON.parse(terms) as Partial<JobRow>),
});

/** What somebody applied for, or was offered and has read. */
const appliedTerms = (job: JobRow, row: Pick<ApplicationRow, 'terms'>) =>
  termDetails(asKept(job, row));

/** What can't be compared stays as they applied for it, and whoever accepts them reads that. The work moves all the same. */
function asAppliedFor(job: JobRow, row: Pick<ApplicationRow, 'terms'>): JobRow {
  const applied = asKept(job, row);
  const today = JSON.parse(job.details) as JobDetails;
  const old = onDays(JSON.parse(applied.details) as JobDetails, today);
  const details = neverLessPay(old, today);
  if (details) return { ...job, details: JSON.stringify(details) };
  const { time_start, time_end } = today;
  const moved = { ...old, time_start, time_end };
  return { ...applied, location: job.location, details: JSON.stringify(moved) };
}

/**
 * The announcement that an application is about: as it was agreed on or accepted, else as it would be
 * today. An offer is made on today's terms only, and read before it is accepted.
 */
export function jobOf(
  { db }: Pick<Moment, 'db'>,
  row: Known & Pick<ApplicationRow, 'id' | 'application_type'> & { status: string },
): JobRow {
  const job = knownJobOf(db, row);
  if (row.status === 'accettata') return asAgreed(asKept(job, row), agreedTerms({ db }, row));
  const isOwn = row.status === 'in_attesa' && row.application_type !== 'job_offer';
  return isOwn ? asAppliedFor(job, row) : job;
}

function asAgreed(job: JobRow, terms: ReturnType<typeof agreedTerms>): JobRow {
  if (!terms) return job;
  const { date, date_end, time_start, time_end, location, unit_amount } = terms;
  const details = JSON.parse(job.details) as JobDetails;
  const lastDay =
    job.opportunity_scope === 'flash'
      ? { date_end }
      : { conditions: { ...details.conditions, end_date: date_end } };
  const pay = { compensation_min: unit_amount, compensation_max: unit_amount };
  return {
    ...job,
    location: location ?? job.location,
    details: JSON.stringify({ ...details, date, time_start, time_end, ...lastDay, ...pay }),
  };
}

type Known = Pick<
  ApplicationRow,
  'job_id' | 'terms' | 'told' | 'applicant_id' | 'job_author_id' | 'joined_on' | 'decided_at'
>;

/** As its applicant last heard of it. */
export const toldJobOf = (db: Moment['db'], row: Known) =>
  asKept(findJob(db, row.job_id)!, { terms: row.told ?? row.terms });

/** The announcement of today, except across a block: whoever waits there does not hear that it has moved. */
export function knownJobOf(db: Moment['db'], row: Known): JobRow {
  const isToday = areInContact(db, row.applicant_id, row.job_author_id);
  return asJoined(isToday ? findJob(db, row.job_id)! : toldJobOf(db, row), row);
}

/** Once both sides have confirmed them, they hold, whatever the announcement says later. */
export function agreedTerms({ db }: Pick<Moment, 'db'>, row: Pick<ApplicationRow, 'id'>) {
  const agreement = db.get<AgreementRow>(
    "SELECT * FROM work_agreement WHERE application_id = ? AND status <> 'archived_redacted'",
    row.id,
  );
  return agreement && isConfirmed(agreement) ? documentOf(agreement).terms : undefined;
}

/** The announcement with its new terms, where the application has others: see `jobOf`. */
export function changedJobOf(moment: Moment, row: ApplicationRow) {
  if (agreedTerms(moment, row)) return undefined;
  const job = knownJobOf(moment.db, row);
  const hasChanged = changedTerms(termDetails(jobOf(moment, row)), termDetails(job)).length > 0;
  return hasChanged ? publicJobRecord(moment, job) : undefined;
}

/** Whoever is offered a job has read it, as it is now. */
export function noteReading({ db }: Pick<Moment, 'db'>, row: ApplicationRow): void {
  if (row.application_type !== 'job_offer' || row.status !== 'in_attesa') return;
  const terms = JSON.stringify(termsOf(findJob(db, row.job_id)!));
  if (terms !== row.terms) db.update('job_application', row.id, { terms, told: null });
}

/** An author knows the own announcement; a yes to an offer is given to what was read. */
export function isAsRead({ db }: Pick<Moment, 'db'>, row: ApplicationRow): boolean {
  const job = findJob(db, row.job_id)!;
  return (
    row.application_type !== 'job_offer' ||
    offerText(appliedTerms(job, row)) === offerText(termDetails(job))
  );
}
