/*
 * Checks what an author says of a job and turns it into the columns to be stored. `jobFields`
 * limits each field by itself; `lawfulJobColumns` then applies the rules that span several fields,
 * the end of the job and its position. Only after these does `detailsOf` gather the remaining
 * details, which for employees includes the check of agreement and level against the catalogue.
 * Nothing is written here, and status, revision and author are left to the caller.
 */
import {
  also,
  anything,
  between,
  type Checked,
  exact,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  opportunityScope,
  optional,
  record,
  text,
} from '#core/data/exact.ts';
import { plain } from '#core/data/plain.ts';
import {
  findJobCategory,
  jobCategoryIds,
} from '#features/job-publication/rules/categories.records.ts';
import { ccnlNotApplicableReason } from '#features/job-publication/rules/ccnlSelection.records.ts';
import {
  sanitizeJobConditions,
  validateJobConditions,
} from '#features/job-publication/rules/conditions.records.ts';
import { conditionFields } from '#features/job-publication/rules/conditionFields.records.ts';
import { findPublicationMode, jobWorkPath } from '#features/job-publication/rules/modes.records.ts';
import { maxRequiredSkills } from '#features/job-publication/rules/skills.records.ts';
import { isIsoDate } from '#features/job-publication/rules/values.records.ts';
import type { JobDetails } from '#features/jobs/announcement/job.records.ts';
import {
  dedupeRequirements,
  validateSpecificRequirements,
} from '#features/jobs/announcement/requirements.records.ts';
import { workPathOfJob } from '#features/jobs/discovery/workPaths.records.ts';
import { searchable } from '../../core/wordForms.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { regionOf } from '../places.ts';
import { visibleProse, visibleText } from '../texts.ts';
import { activeUntil } from './activity.ts';
import type { Moment } from './announcements.ts';
import { ccnlDetails, requireCcnlBinding } from './ccnlBinding.ts';

/**
 * The pattern looks only at the first character and leaves the rest to `isIsoDate`. The fixed
 * length lets dates be compared as strings, as the check of `date_end` does.
 */
const date = also(text(10, 10, /^[12]/), isIsoDate);
/**
 * From 00:00 to 23:59, always with two digits: 24:00 and 9:30 are refused.
 */
const time = text(5, 5, /^(?:[01]\d|2[0-3]):[0-5]\d$/);
const euro = between(0, 100_000_000);
const skill = exact({
  skill_name: visibleText(1, 120),
  required_level: text(1, 40),
  is_mandatory: flag,
  learnable_on_job: flag,
});

/** What an author says of a job. The limits of texts are generous, since the form names none. */
export const jobFields = {
  title: visibleText(1, 500),
  description: visibleProse(1, 50_000),
  category: oneOf(...jobCategoryIds),
  location: visibleText(1, 500),
  date,
  date_end: maybe(date),
  time_start: time,
  time_end: time,
  opportunity_scope: opportunityScope,
  contract_type: text(1, 40),
  employment_regime: text(1, 40),
  conditions: record,
  specific_requirements: optional(also(anything, (value) => !validateSpecificRequirements(value))),
  required_skills: maybe(list(skill, maxRequiredSkills)),
  workers_needed: integer(1, 100_000),
  compensation_min: euro,
  compensation_max: euro,
  compensation_period: text(1, 40),
  collective_agreement_id: maybe(text(0, 120)),
  collective_agreement_level_id: maybe(text(0, 120)),
  expected_agreement_revision: maybe(integer(1)),
  expected_level_revision: maybe(integer(1)),
  expected_company_link_revision: maybe(integer(1)),
  ccnl_not_applicable_reason: maybe(text(0, 5000)),
  superminimum_monthly: maybe(euro),
  superminimum_absorbable: maybe(flag),
  variable_compensation_note: maybe(text(0, 5000)),
  experience_requirement: maybe(oneOf('required', 'preferred', 'not_required')),
  min_experience_years: maybe(integer(0, 100)),
  training_provided: maybe(flag),
  open_to_junior: maybe(flag),
  open_to_career_switcher: maybe(flag),
  urgency: maybe(oneOf('alta', 'media', 'bassa')),
  latitude: maybe(between(-90, 90)),
  longitude: maybe(between(-180, 180)),
  location_coordinates_confirmed: maybe(flag),
};
/**
 * Derived from `jobFields`, so a field added there is typed here as well. `having<typeof
 * jobFields>` only fixes the type argument; nothing is called.
 */
export type JobFields = Checked<ReturnType<typeof having<typeof jobFields>>>;

/** The CCNL and the pay that only employees have. */
function employmentDetails({ db, now }: Moment, author: Party, job: JobFields): JobDetails {
  // Both fields accept an empty text, which counts as missing here and is never looked up.
  if (!job.collective_agreement_id || !job.collective_agreement_level_id)
    refuse(400, 'ccnl_required');
  // Comes before the comparison of revisions, so an agreement that is no longer available is
  // reported as such and not as changed.
  const binding = requireCcnlBinding(db, author.id, job, now);
  // All three must match what the author's form had read. If the level is now at revision 4 and
  // the form expected 3, the job is refused; an expected revision left out equals no number and is
  // refused too.
  const isAsRead =
    binding.agreement.record_version === job.expected_agreement_revision &&
    binding.level.record_version === job.expected_level_revision &&
    binding.link.record_version === job.expected_company_link_revision;
  if (!isAsRead) refuse(409, 'ccnl_changed');
  const { superminimum_monthly, superminimum_absorbable } = job;
  // A superminimum of 0 counts as given, null does not. For intermittent work it is left out
  // without an error.
  const hasSuperminimum =
    typeof superminimum_monthly === 'number' && job.conditions.contract_kind !== 'intermittent';
  // Spreading `false` adds nothing, so without a superminimum both of its members are absent. A
  // note of spaces only becomes undefined.
  return {
    ...ccnlDetails(job, binding),
    ...(hasSuperminimum && {
      superminimum_monthly,
      superminimum_absorbable: superminimum_absorbable === true,
    }),
    variable_compensation_note: job.variable_compensation_note?.trim() || undefined,
  };
}

function detailsOf(moment: Moment, author: Party, job: JobFields): JobDetails {
  const { date, date_end, time_start, time_end, workers_needed, employment_regime } = job;
  const { compensation_min, compensation_max, compensation_period } = job;
  // Silence means preferred, not required. With 3 years given and no requirement, the 3 are kept;
  // with `not_required` they become 0.
  const experience = job.experience_requirement ?? 'preferred';
  // The author's own urgency wins over that of the publication mode. Only a subordinate job passes
  // through the CCNL checks, which may still refuse it at this point; any other regime records why
  // no agreement applies.
  return {
    ...{ date, time_start, time_end, workers_needed, employment_regime },
    ...{ compensation_min, compensation_max, compensation_period },
    date_end: date_end ?? undefined,
    urgency: job.urgency ?? findPublicationMode(job.contract_type)?.urgency,
    conditions: sanitizeJobConditions(job, true),
    specific_requirements: dedupeRequirements(job.specific_requirements),
    required_skills: job.required_skills ?? [],
    experience_requirement: experience,
    min_experience_years: experience === 'not_required' ? 0 : (job.min_experience_years ?? 0),
    training_provided: job.training_provided === true,
    open_to_junior: job.open_to_junior === true,
    open_to_career_switcher: job.open_to_career_switcher === true,
    ...(employment_regime === 'subordinate'
      ? employmentDetails(moment, author, job)
      : { ccnl_not_applicable_reason: ccnlNotApplicableReason(job) }),
  };
}

/** What the job is called on its cards, and what people call it: "lavoro junior", "part time". */
function kindOf(job: JobFields): string[] {
  const { conditions, open_to_junior, training_provided } = job;
  // Adds the labels of the chosen options, since the stored values are not what people type.
  // Conditions without a list of options add nothing.
  const choices = conditionFields(jobWorkPath(job), conditions).flatMap(({ key, options }) =>
    (options ?? []).filter(({ value }) => value === conditions[key]).map(({ label }) => label),
  );
  // These words go only into `search_text`. Part time appears in both spellings, and choices that
  // do not apply leave an empty string.
  return [
    'lavoro',
    workPathOfJob(job)?.label ?? '',
    ...choices,
    conditions.working_time === 'part_time' ? 'part-time part time' : '',
    open_to_junior ? 'junior' : '',
    training_provided ? 'formazione' : '',
  ];
}

/** The columns of a job that passes the form's own rules; any other is refused. */
export function lawfulJobColumns(moment: Moment, author: Party, job: JobFields) {
  // Only the first fault is reported, under its key: a fault in `title` becomes `invalid_title`.
  const [faulty] = Object.keys(validateJobConditions(job, author.type));
  if (faulty) refuse(400, `invalid_${faulty}`);
  // Only a Flash job may have an end date, and it may equal the first day. From 10 May to 10 May
  // passes, an end on 9 May does not; a career job is refused whatever the end.
  if (job.date_end && (job.opportunity_scope !== 'flash' || job.date_end < job.date)) {
    refuse(400, 'invalid_date_end');
  }
  const active_until = activeUntil(job, moment.now);
  // An end equal to now is already too late, in line with `activityOf`, which needs time left.
  // This concerns Flash jobs whose work is over, since otherwise the end lies thirty days ahead.
  if (active_until <= moment.now) refuse(400, 'job_ended');
  // An edit sends the old position unconfirmed: kept, it would lie in the place that the job left.
  const isPlaced = job.location_coordinates_confirmed === true;
  // Tests the type and not the truth of the value, because 0 is a real latitude and longitude.
  if (isPlaced && (typeof job.latitude !== 'number' || typeof job.longitude !== 'number')) {
    refuse(400, 'invalid_position');
  }
  const { opportunity_scope, contract_type, category, title, description, location } = job;
  const skills = job.required_skills?.map(({ skill_name }) => skill_name) ?? [];
  const sector = findJobCategory(category)?.fullLabel;
  // The region joins the written location in both search columns, so a job can be found by it even
  // if the author named only the town.
  const place = [location, regionOf(location)];
  return {
    opportunity_scope,
    contract_type,
    category,
    title: title.trim(),
    description: description.trim(),
    location: location.trim(),
    latitude: isPlaced ? job.latitude : null,
    longitude: isPlaced ? job.longitude : null,
    details: detailsOf(moment, author, job),
    search_text: searchable(place, [title, description, sector, ...skills, ...kindOf(job)]),
    search_place: plain(place.join(' ')),
    active_until,
  };
}
