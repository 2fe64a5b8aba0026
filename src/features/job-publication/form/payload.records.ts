/*
 * Converts the settled form values into the data, position and target of a publication attempt.
 * Typed numbers become numbers, and fields that do not apply to the mode or regime become
 * undefined. It does not validate, so amounts that skipped the step checks could come out as NaN.
 * The source job, present for an edit, supplies the target, its earlier coordinates and its known
 * skills.
 */
import type { PlainRecord } from '#core/data/guards.ts';
import { trimmedTexts } from '#core/data/textLength.ts';
import { ccnlNotApplicableReason } from '#features/job-publication/rules/ccnlSelection.records.ts';
import type { PublicationAttempt } from '#features/job-publication/rules/attempt.records.ts';
import { sanitizeJobConditions } from '#features/job-publication/rules/conditions.records.ts';
import {
  parseSkillList,
  toRequiredSkills,
} from '#features/job-publication/rules/skills.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { hasSuperminimum, type JobPublicationFormValues } from './formValues.records.ts';

/** Of values that passed both steps. What is undefined here is not stored and not sent. */
export function publicationPayload(
  {
    position,
    flashDuration,
    amountRange: _range,
    required_skills_text,
    skillDraft: _skillDraft,
    ...values
  }: JobPublicationFormValues,
  ccnlRevisions: PlainRecord,
  sourceJob: JobRequest | undefined,
): PublicationAttempt['payload'] {
  const { experience_requirement: experience } = values;
  const isSubordinate = values.employment_regime === 'subordinate';
  // Blank must be told apart from zero here: Number('') is 0 and would be sent as an amount.
  const addsSuperminimum = hasSuperminimum(values) && values.superminimum_monthly !== '';
  // Later keys win, so the converted fields below have to follow the spread of trimmed texts, and
  // the revisions may replace form values. The coordinates are those the job already had; a newly
  // read position travels beside the data. For years of experience, '-2' and unreadable text both
  // end as 0.
  const data = {
    ...trimmedTexts(values),
    ...ccnlRevisions,
    latitude: sourceJob?.latitude ?? undefined,
    longitude: sourceJob?.longitude ?? undefined,
    conditions: sanitizeJobConditions(values, true),
    date_end:
      values.contract_type === 'flash' && flashDuration === 'range' ? values.date_end : undefined,
    workers_needed: Number(values.workers_needed),
    required_skills: toRequiredSkills(
      parseSkillList(required_skills_text),
      sourceJob?.required_skills,
      experience,
    ),
    min_experience_years:
      experience === 'not_required' ? 0 : Math.max(0, Number(values.min_experience_years) || 0),

    collective_agreement_id: values.collective_agreement_id || undefined,
    collective_agreement_level_id: values.collective_agreement_level_id || undefined,
    collective_agreement_snapshot: undefined,
    ccnl_level_snapshot: undefined,
    ccnl_not_applicable_reason: ccnlNotApplicableReason(values),

    compensation_min: Number(values.compensation_min),
    compensation_max: Number(values.compensation_max),
    compensation_currency: 'EUR',
    compensation_visible: true,
    pay_rate: values.compensation_period === 'hourly' ? Number(values.compensation_min) : undefined,
    superminimum_monthly: addsSuperminimum ? Number(values.superminimum_monthly) : undefined,
    superminimum_absorbable: addsSuperminimum ? values.superminimum_absorbable : undefined,
    variable_compensation_note: (isSubordinate && values.variable_compensation_note) || undefined,
  };
  // Undefined for a new announcement. For an edit, it fixes the revision on which the changes were
  // based, so a later retry still names that revision and not a newer one.
  const target = sourceJob && {
    id: sourceJob.id,
    revision: sourceJob.revision,
    opportunity_scope: sourceJob.opportunity_scope,
  };
  return { data, position, target };
}
