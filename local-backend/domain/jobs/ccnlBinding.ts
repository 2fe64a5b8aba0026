import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import { ccnlMinimumPay } from '#features/jobs/announcement/pay.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import {
  agreementLevels,
  companyLinks,
  findAgreement,
  isAppliedLink,
  isValidOn,
} from './catalog.ts';

/** The agreement and level under which a company may hire for this job; 409 when it may not. */
export function requireCcnlBinding(db: Database, companyId: string, job: JobDetails, now: string) {
  // A job that has begun is judged by today's tables, as the form does.
  const today = now.slice(0, 10);
  const day = job.date && job.date > today ? job.date : today;
  const agreement = findAgreement(db, job.collective_agreement_id ?? '');
  if (
    agreement?.status !== 'official' ||
    !agreement.is_primary_selectable ||
    !isValidOn(day, agreement)
  ) {
    refuse(409, 'ccnl_not_available');
  }
  const link = companyLinks(db, companyId).find(
    (one) => one.collective_agreement_id === agreement.id,
  );
  if (!link || !isAppliedLink(link) || link.catalog_changed) refuse(409, 'ccnl_not_declared');
  const level = agreementLevels(db, agreement.id, day).find(
    ({ id }) => id === job.collective_agreement_level_id,
  );
  if (!level?.verified_economic_data || !level.effective_on_requested_date) {
    refuse(409, 'ccnl_level_not_available');
  }
  return { agreement, level, link };
}

type Binding = ReturnType<typeof requireCcnlBinding>;

/** Pay is compared with the minimum of its own period only: any conversion would be a guess. */
function complianceOf(job: JobDetails, { agreement, level }: Binding) {
  const column = `minimum_${job.compensation_period}_gross` as 'minimum_monthly_gross';
  const table = { [column]: level[column], weekly_hours: level.weekly_hours };
  const least = ccnlMinimumPay(table, { conditions: job.conditions, agreement });
  if (!least) return 'pending_review';
  return (job.compensation_min ?? 0) >= least.minimum ? 'compliant' : 'non_compliant';
}

/** Copied into the job, which keeps saying what it was published under when the catalogue changes. */
export function ccnlDetails(job: JobDetails, binding: Binding): JobDetails {
  const { agreement, level } = binding;
  return {
    collective_agreement_id: agreement.id,
    collective_agreement_level_id: level.id,
    ccnl_code: agreement.cnel_code,
    ccnl_name: agreement.name,
    ccnl_source_url: agreement.source_url,
    ccnl_level_code: level.level_code,
    ccnl_level_name: level.level_name,
    ccnl_role_summary: level.role_summary,
    ccnl_minimum_monthly_gross: level.minimum_monthly_gross,
    ccnl_minimum_annual_gross: level.minimum_annual_gross,
    ccnl_minimum_hourly_gross: level.minimum_hourly_gross,
    ccnl_monthly_payments: level.monthly_payments,
    ccnl_weekly_hours: level.weekly_hours ?? agreement.default_weekly_hours,
    ccnl_verification_status: level.verification_status,
    ccnl_compliance_status: complianceOf(job, binding),
  };
}
