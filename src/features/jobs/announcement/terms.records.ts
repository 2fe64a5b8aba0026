import { employmentRegimes } from '#features/job-publication/rules/modes.records.ts';
import type { jobPublicationFields } from '../adapter/publication.records.ts';
import { conditionLines } from './conditionLines.records.ts';
import type { JobDetails } from './job.records.ts';
import { formatJobDates, formatJobPay, formatPayAmount, trimText } from './labels.records.ts';
import { dedupeRequirements } from './requirements.records.ts';
import { paysForItsDays, promisedOn } from './workDays.records.ts';

/** One of the things that people count on who said yes to an announcement. */
export interface ChangedTerm {
  label: string;
  before: string;
  after: string;
}

type Terms = Readonly<Record<string, string>>;

const hoursOf = ({ time_start, time_end }: JobDetails) =>
  [time_start, time_end].filter(Boolean).join('–');

const days = (job: JobDetails): Terms => ({ Quando: formatJobDates(job) });
const hours = (job: JobDetails): Terms => ({ Orario: hoursOf(job) });
const pay = (job: JobDetails): Terms => ({ Compenso: formatJobPay(job, { missingLabel: '' }) });

function superminimum(job: JobDetails): Terms {
  const amount = formatPayAmount(job.superminimum_monthly);
  const absorbed = job.superminimum_absorbable ? 'assorbibile' : 'non assorbibile';
  return { 'Superminimo mensile': amount ? `€${amount} · ${absorbed}` : '' };
}

const relationship = ({ employment_regime }: JobDetails): Terms => ({
  Rapporto: employmentRegimes.find(({ id }) => id === employment_regime)?.label ?? '',
});

const conditions = (job: JobDetails): Terms =>
  Object.fromEntries(conditionLines(job).map(({ label, text }) => [label, text]));

const needs = ({ specific_requirements }: JobDetails): Terms => ({
  'Requisiti obbligatori': dedupeRequirements(specific_requirements)
    .filter(({ importance }) => importance === 'required')
    .map(({ kind, name }) => (kind === 'license' ? `Patente ${name}` : name))
    .join(', '),
});

/**
 * What each member of a publication means to whoever does the work. Null for what only describes the
 * job or helps to find somebody: its change is told to nobody.
 */
const termsOfMember: Record<
  (typeof jobPublicationFields)[number],
  ((job: JobDetails) => Terms) | null
> = {
  date: days,
  date_end: days,
  time_start: hours,
  time_end: hours,
  location: (job) => ({ Luogo: trimText(job.location) }),
  compensation_min: pay,
  compensation_max: pay,
  compensation_period: pay,
  superminimum_monthly: superminimum,
  superminimum_absorbable: superminimum,
  variable_compensation_note: (job) => ({
    'Compenso variabile': trimText(job.variable_compensation_note),
  }),
  employment_regime: relationship,
  collective_agreement_id: (job) => ({ CCNL: trimText(job.ccnl_name || job.ccnl_code) }),
  collective_agreement_level_id: (job) => ({
    Livello: trimText(job.ccnl_level_name || job.ccnl_level_code),
  }),
  // The same level may have other figures since the announcement was last edited.
  expected_level_revision: (job) => ({ Mensilità: trimText(job.ccnl_monthly_payments) }),
  conditions,
  specific_requirements: needs,
  training_provided: (job) => ({ Formazione: job.training_provided ? 'prevista' : '' }),

  title: null,
  description: null,
  category: null,
  opportunity_scope: null,
  // The relationship and the conditions follow it.
  contract_type: null,
  required_skills: null,
  workers_needed: null,
  expected_agreement_revision: null,
  expected_company_link_revision: null,
  ccnl_not_applicable_reason: null,
  experience_requirement: null,
  min_experience_years: null,
  open_to_junior: null,
  open_to_career_switcher: null,
  urgency: null,
  latitude: null,
  longitude: null,
  location_coordinates_confirmed: null,
};

/** All that somebody says yes to with an announcement, by its name on screen. */
const termsOf = (job: JobDetails): Terms =>
  Object.assign({}, ...Object.values(termsOfMember).map((read) => read?.(job)));

const labelsOf = (job: JobDetails, ...keys: string[]) =>
  conditionLines(job).flatMap(({ key, label }) => (keys.includes(key) ? label : []));

/** What an agreement takes from the announcement as it is by then; all else stays as it was accepted. */
const movableTerms = (job: JobDetails) => [
  ...['Quando', 'Orario', 'Luogo'],
  ...labelsOf(job, 'end_date'),
];

/** What the facts of an agreement's sheet don't say: expenses, times of payment, hours a week and so on. */
export function promisesOf(job: JobDetails): { label: string; text: string }[] {
  const facts = ['Compenso', 'CCNL', 'Livello', ...labelsOf(job, 'arrangement')];
  const left = new Set([...facts, ...movableTerms(job)]);
  return Object.entries(termsOf(job))
    .filter(([label, text]) => text && !left.has(label))
    .map(([label, text]) => ({ label, text }));
}

/** Terms that are no longer what they were. */
export function changedTerms(before: JobDetails, after: JobDetails): ChangedTerm[] {
  const [old, now] = [termsOf(before), termsOf(after)];
  const missing = 'non indicato';
  return Object.keys({ ...old, ...now })
    .filter((label) => (old[label] ?? '') !== (now[label] ?? ''))
    .map((label) => ({
      label,
      before: old[label] || missing,
      after: now[label] || missing,
    }));
}

/** Of what was promised, all that today's announcement says otherwise: the promise holds. A total sum goes with its days. */
export const keptTerms = (promised: JobDetails, today: JobDetails): ChangedTerm[] =>
  changedTerms(today, promisedOn(promised, today)).filter(
    ({ label }) => !movableTerms(promised).includes(label),
  );

/** Stands behind kept terms. */
export const describeShare = (promised: JobDetails, kept: readonly ChangedTerm[]) =>
  paysForItsDays(promised) && kept.some(({ label }) => label === 'Compenso')
    ? ' Una somma totale è in proporzione ai giorni.'
    : '';

/** A notice is cut off at its end: what is too long for it is named there, and read in the details. */
export function describeChanges(changes: readonly ChangedTerm[]): string {
  let left = 1200;
  const named: string[] = [];
  const told = changes.flatMap(({ label, ...change }) => {
    const [before, after] = [change.before, change.after].map((one) => one.replace(/\.$/, ''));
    const sentence = `${label}: prima ${before}, adesso ${after}.`;
    if (sentence.length > left) {
      named.push(label);
      return [];
    }
    left -= sentence.length;
    return sentence;
  });
  if (named.length > 0) told.push(`Da rileggere nei dettagli: ${named.join(', ')}.`);
  return told.join(' ');
}

/** "gio 7 gennaio 2027, 18:00–23:00, Torino, €100 /giorno" */
export const describeTerms = (job: JobDetails) =>
  [formatJobDates(job), hoursOf(job), job.location, formatJobPay(job, { missingLabel: '' })]
    .filter(Boolean)
    .join(', ');

/** Two readings of an announcement with the same text offer the same work on the same terms. */
export const offerText = (job: JobDetails) =>
  JSON.stringify([job.title, job.description, termsOf(job)]);
