/*
 * Defines the arguments of the company intelligence call and the exact shape its reply must have.
 * The request part narrows the caller's input and fails with one refusal code. The reply is
 * checked in two layers: first the shape of each field, then the relations between fields, which a
 * shape alone cannot express. Those relations tie the job rows to the totals and the optional
 * figures to the coverage flags.
 */
import { needed, part, rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  flag,
  having,
  nullable,
  oneOf,
  text,
  trimmed,
  wholeList,
} from '#core/data/exact.ts';
import { requireFitting } from '../adapter/companyFields.records.ts';
import { analyticsPeriod, anyTime, periodMembers, sumOf } from './analytics.records.ts';

const refusal = 'INVALID_INTELLIGENCE_SCOPE';

export const intelligenceRequest = rpc('get_company_intelligence_data', refusal, [
  needed('companyId', trimmed(1, 120), refusal),
  part(['days', 'expected_account_id'], ({ days, expected_account_id }) => {
    // The account id is checked for its form but left out of the returned part; only days goes on,
    // and a missing or null value becomes 30.
    requireFitting(expected_account_id, text(1), refusal);
    return { days: requireFitting(days ?? 30, analyticsPeriod, refusal) };
  }),
]);

export const mostReportedJobs = 30;

export const jobStatusLabels = {
  aperta: 'aperto',
  in_corso: 'in corso',
  completata: 'completato',
  cancellata: 'cancellato',
} as const;

const none = oneOf(null);
const yes = oneOf(true);
const no = oneOf(false);
const applicationCounts = { applications: count, accepted_applications: count };
const acceptsNoMore = (row: { applications: number; accepted_applications: number }) =>
  row.accepted_applications <= row.applications;

const job = exact({
  id: text(1),
  title: text(),
  status: oneOf('aperta', 'in_corso', 'completata', 'cancellata'),
  ...applicationCounts,
});
export type ReportedJob = Checked<typeof job>;

const metrics = exact({
  open_jobs: count,
  total_jobs: count,
  ...applicationCounts,
  saved_workers: nullable(count),
  /** Figures without a complete source: never zero. */
  job_views: none,
  conversion_rate: none,
  completed_hires: none,
  avg_hiring_days: none,
  avg_pay_rate: none,
});

/**
 * The two partial counts may overlap, so each is held against the total and their sum is not:
 * total 5 with 3 and 4 passes, while 3 and 6 fails.
 */
const signals = also(
  exact({ total: count, hiring_intent: count, accepted: count }),
  ({ total, hiring_intent, accepted }) => Math.max(hiring_intent, accepted) <= total,
);

const report = having({
  ok: yes,
  version: oneOf('company-intelligence-v1'),
  company_id: text(1),
  days: analyticsPeriod,
  role: oneOf('owner', 'admin', 'recruiter'),
  generated_at: anyTime,
  period: exact(periodMembers),
  coverage: exact({
    jobs: yes,
    applications: yes,
    radar: flag,
    signals: flag,
    job_views: no,
    agreements: no,
    sector_trends: no,
  }),
  metrics,
  signal_metrics: nullable(signals),
  sector_trends: none,
  jobs_has_more: flag,
  job_performance: distinct(wholeList(job, mostReportedJobs), ({ id }) => id),
});
export type CompanyIntelligenceReport = Checked<typeof report>;

/**
 * Without more rows to come, the list must be complete: 12 total jobs need exactly 12 rows. With
 * more to come, the rows may only stay within the total.
 */
function addsUp({ metrics, job_performance: jobs, jobs_has_more }: CompanyIntelligenceReport) {
  return (
    metrics.open_jobs <= metrics.total_jobs &&
    [metrics, ...jobs].every(acceptsNoMore) &&
    (jobs_has_more ? jobs.length <= metrics.total_jobs : jobs.length === metrics.total_jobs) &&
    sumOf(jobs, 'applications') <= metrics.applications
  );
}

/**
 * Three conditions must equal the radar flag. With radar false, signals must be false and both
 * figures null; a single non-null figure rejects the reply.
 */
const keepsToCoverage = ({ coverage, metrics, signal_metrics }: CompanyIntelligenceReport) =>
  [coverage.signals, metrics.saved_workers !== null, signal_metrics !== null].every(
    (isCovered) => isCovered === coverage.radar,
  );

export const companyIntelligence = also(report, (one) => addsUp(one) && keepsToCoverage(one));
