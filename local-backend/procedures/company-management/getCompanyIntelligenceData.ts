/*
 * Reports on a company's jobs, the applications to them and its part in the Radar over a period of
 * days. Once the caller's role is settled, the job figures come from one grouped query and the
 * Radar figures from radarFigures, whose null passes into the saved workers, the signals and their
 * coverage flags alike. A reader can so tell a company that takes no part from one that has
 * nothing to count.
 */
import { sumOf } from '#features/company-management/figures/analytics.records.ts';
import {
  companyIntelligence,
  type CompanyIntelligenceReport,
  mostReportedJobs,
  type ReportedJob,
} from '#features/company-management/figures/intelligence.records.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { figuresQuestion, periodOf, requireAnalyst } from '../../domain/companies/figures.ts';
import { countOpenJobs } from '../../domain/jobs/search.ts';
import { savedTalents } from '../../domain/radar/pipeline.ts';
import { signalsOf } from '../../domain/radar/signals.ts';
import { companyRadar } from '../../domain/radar/talents.ts';

/** The company's own offers are no applications that it received. */
const jobsWithCounts = `SELECT job.id, job.title, job.status, count(sent.id) AS applications,
    count(iif(sent.status = 'accettata', 1, NULL)) AS accepted_applications
  FROM job_request job LEFT JOIN job_application sent
    ON sent.job_id = job.id AND application_type <> 'job_offer' AND sent.created_at >= ?2
  WHERE job.author_id = ?1 GROUP BY job.id ORDER BY job.created_at DESC, job.id DESC`;

/** Counts only whom the company may still see. Null while it takes no part in the Radar. */
function radarFigures(db: Database, id: string, from: string) {
  if (companyRadar(db, id).participation !== 'active') return null;
  // A worker saved in both lists counts once, because the ids go through a Set. The period does
  // not limit the saved ones, only the signals below.
  const saved = [...savedTalents(db, id, 'career'), ...savedTalents(db, id, 'flash')];
  const sent = signalsOf(db, { type: 'company', id }).filter(({ sent_at }) => sent_at >= from);
  return {
    workers: new Set(saved.map((item) => item.worker_profile_id)).size,
    signals: {
      total: sent.length,
      hiring_intent: sent.filter(({ signal_type }) => signal_type === 'hiring_intent').length,
      accepted: sent.filter(({ status }) => status === 'accepted').length,
    },
  };
}

export default defineProcedure({
  name: 'get_company_intelligence_data',
  actor: 'account',
  accepts: figuresQuestion,
  check: companyIntelligence,
  handler({ db, account, now, payload: { companyId, days = 30 } }): CompanyIntelligenceReport {
    const role = requireAnalyst(db, account.id, companyId);
    const { period } = periodOf(now, days);
    // The company's jobs come back whatever their age; the period limits only the applications.
    // That condition stands in the ON clause, so a job without applications is kept with 0, where
    // a WHERE would drop it.
    const jobs = db.all<ReportedJob>(jobsWithCounts, companyId, period.from);
    const radar = radarFigures(db, companyId, period.from);
    // Totals are taken over all the jobs read, and only the list is cut to mostReportedJobs. With
    // jobs_has_more set, the rows shown can add up to less than the totals.
    return {
      ok: true,
      version: 'company-intelligence-v1',
      company_id: companyId,
      days,
      role,
      generated_at: now,
      period,
      coverage: {
        jobs: true,
        applications: true,
        radar: radar !== null,
        signals: radar !== null,
        job_views: false,
        agreements: false,
        sector_trends: false,
      },
      metrics: {
        open_jobs: countOpenJobs({ db, now }, companyId),
        total_jobs: jobs.length,
        applications: sumOf(jobs, 'applications'),
        accepted_applications: sumOf(jobs, 'accepted_applications'),
        saved_workers: radar?.workers ?? null,
        job_views: null,
        conversion_rate: null,
        completed_hires: null,
        avg_hiring_days: null,
        avg_pay_rate: null,
      },
      signal_metrics: radar?.signals ?? null,
      sector_trends: null,
      jobs_has_more: jobs.length > mostReportedJobs,
      job_performance: jobs.slice(0, mostReportedJobs),
    };
  },
});
