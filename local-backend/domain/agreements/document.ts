/*
 * Checks the terms an employer proposes and builds the document that an agreement keeps.
 * `proposedTerms` tests the form of the input; `termsOf` then holds it against two readings of the
 * announcement, the accepted one and today's. The days are settled before the pay, because
 * `promisedOn` needs them to give the job whose pay, scope and description enter the terms. Days,
 * hours or a place that fit neither reading end in a 409, too little pay in a 400.
 */
import {
  also,
  between,
  type Checked,
  exact,
  maybe,
  nullable,
  optional,
  text,
} from '#core/data/exact.ts';
import { isIsoDate } from '#features/job-publication/rules/values.records.ts';
import type { WorkAgreement } from '#features/jobs/agreements/agreement.records.ts';
import { agreedSum, toCents } from '#features/jobs/agreements/sum.records.ts';
import type { JobDetails, JobRequest } from '#features/jobs/announcement/job.records.ts';
import { promisesOf } from '#features/jobs/announcement/terms.records.ts';
import { promisedOn } from '#features/jobs/announcement/workDays.records.ts';
import { lastDayOf } from '#features/jobs/announcement/workHours.records.ts';
import { refuse } from '../../core/refusal.ts';
import { visibleText } from '../texts.ts';

/** What both parties agree on; the rest of an agreement says how far they have come. */
export type AgreementDocument = Pick<
  WorkAgreement,
  'worker' | 'employer' | 'terms' | 'notes' | 'document_snapshot'
>;

const isoDate = also(text(), isIsoDate);

/**
 * Tests each field by itself. What depends on the announcement waits for `termsOf`: `total_hours`
 * of 0 passes here and is refused there if the pay is hourly.
 */
export const proposedTerms = exact({
  date: isoDate,
  /** Null for a single day, or for no end. Without it, the last day that goes with the first one. */
  date_end: optional(nullable(isoDate)),
  time_start: text(5, 5, /^(?:[01]\d|2[0-3]):[0-5]\d$/),
  time_end: maybe(text(0, 5, /^(?:(?:[01]\d|2[0-3]):[0-5]\d)?$/)),
  location: visibleText(1, 500),
  unit_amount: between(0, 100_000_000),
  total_hours: between(0, 100_000),
});
type Proposed = Checked<typeof proposedTerms>;

/**
 * Copied into each document when it is drafted, so a new wording reaches agreements drafted
 * afterwards and leaves the stored ones as they are.
 */
const notice =
  'Questa scheda registra i termini condivisi e le dichiarazioni delle parti. Non è un contratto né una firma elettronica, e non attiva il rapporto di lavoro. Quillorant non trasferisce denaro.';

/** The accepted announcement, or today's, with the proposed days: they are moved together. */
function sourceOfDays(accepted: JobRequest, today: JobRequest, proposed: Proposed): JobDetails {
  const { date, date_end } = proposed;
  const end = date_end === undefined ? undefined : lastDayOf({ date, date_end });
  // First and last day must come from the same reading. With 2 to 4 March accepted and 9 to 11
  // March today, a proposal for 9 March without an end takes today's days, but 2 to 11 March fits
  // neither. If both readings fit, the accepted one wins.
  const source = [accepted, today].find(
    (job) => job.date === date && (end === undefined || lastDayOf(job) === end),
  );
  if (source) return source;
  // An accepted announcement without a date leaves the days to the proposal.
  return accepted.date ? refuse(409, 'job_changed') : { date, date_end };
}

/** Day, hours and place as they were accepted, or as the worker has been told since; never less pay. */
function termsOf(
  accepted: JobRequest,
  today: JobRequest,
  proposed: Proposed,
): AgreementDocument['terms'] {
  // A field left empty in the accepted announcement is open to agreement. Otherwise, with 08:00
  // accepted and 09:00 today, both hours pass and 10:00 is refused.
  for (const name of ['time_start', 'time_end', 'location'] as const) {
    const isKnown = accepted[name] === proposed[name] || today[name] === proposed[name];
    if (accepted[name] && !isKnown) refuse(409, 'job_changed');
  }
  const days = sourceOfDays(accepted, today, proposed);
  const job = promisedOn(accepted, days);
  const { date, time_start, time_end, location } = proposed;
  const arrangement = accepted.conditions?.arrangement as string | undefined;
  const unit_amount = toCents(proposed.unit_amount);
  // The floor comes from the accepted job on the settled days, not from today's reading; without a
  // minimum it is 0.
  if (unit_amount < (job.compensation_min ?? 0)) refuse(400, 'less_than_announced');
  if (job.compensation_period === 'hourly' && !proposed.total_hours) refuse(400, 'hours_required');
  return {
    ...{ date, time_start, time_end, location, unit_amount },
    ...agreedSum(job, unit_amount, proposed.total_hours),
    date_end: days.date_end ?? lastDayOf(days),
    compensation_period: job.compensation_period,
    legal_path: job.opportunity_scope === 'flash' ? arrangement : 'career',
    work_description: job.description,
    further_terms: promisesOf(accepted),
  };
}

export function draftDocument(
  job: JobRequest,
  today: JobRequest,
  workerName: string,
  proposed: Proposed,
  notes: string,
): AgreementDocument {
  const level = job.ccnl_level_name ?? job.ccnl_level_code;
  return {
    worker: { name: workerName },
    employer: { name: job._author?.name },
    terms: termsOf(job, today, proposed),
    notes: notes.trim(),
    document_snapshot: {
      notice,
      version: 'scheda-incarico-v1',
      ccnl: job.ccnl_name ? { name: job.ccnl_name, level } : null,
    },
  };
}
