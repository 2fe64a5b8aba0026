/*
 * Defines the shape of the publication form and builds its values for a blank form, a job under
 * edit or a stored draft. Opening goes through initialValues, which picks the mode, lays job and
 * draft over the blank values, and ends in settleValues. That last step restores the dependencies
 * between mode, conditions, regime, CCNL and pay, and has to run again whenever one of them
 * changes. Each function returns new values and leaves its input as it was. The predicates on
 * amounts and superminimum let checks and payload judge a field by the same rule.
 */
import { between, type Checked, having, text } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { joinWords } from '#core/data/writtenLists.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { normalizeJobCategory } from '#features/job-publication/rules/categories.records.ts';
import {
  findPublicationMode,
  type JobConditions,
  type JobWorkPath,
  regimeOfConditions,
  regimeOfMode,
} from '#features/job-publication/rules/modes.records.ts';
import {
  allowedPayPeriods,
  defaultPayPeriod,
} from '#features/job-publication/rules/payPeriods.records.ts';
import type { CcnlAgreementRow, CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import {
  compactRequirementDrafts,
  type SpecificRequirement,
} from '#features/jobs/announcement/requirements.records.ts';

/**
 * Serves as the runtime check and as the source of the type. A draft's position is unchecked data
 * until it has passed this in initialValues.
 */
const jobPosition = having({
  key: text(),
  latitude: between(-90, 90),
  longitude: between(-180, 180),
});
/** Coordinates, with the `locationKey` of the place for which they were taken. */
export type JobPosition = Checked<typeof jobPosition>;

/**
 * An array in JSON keeps the parts apart even when one contains a separator. Account, profile and
 * exact text all count, so 'Bari' and 'Bari ' have different keys and a position does not carry
 * over.
 */
export const locationKey = (accountId: string, actor: ProfileTarget, location: string) =>
  JSON.stringify([accountId, actor.context_type, actor.context_id, location]);

/**
 * Ids and snapshots are cleared together, so that no snapshot outlives the id it belongs to.
 */
export const noCcnl = {
  collective_agreement_id: '',
  collective_agreement_snapshot: null as CcnlAgreementRow | null,
  collective_agreement_level_id: '',
  ccnl_level_snapshot: null as CcnlLevelRow | null,
};

/** All that depends on the mode. `contract_type` is the mode's own id. */
function modeValues(mode: JobWorkPath) {
  // The assertion relies on findPublicationMode knowing each JobWorkPath; a mode without an entry
  // would throw here.
  const { opportunity_scope, urgency } = findPublicationMode(mode)!;
  return {
    ...noCcnl,
    contract_type: mode,
    opportunity_scope,
    urgency,
    employment_regime: regimeOfMode(mode) as string,
    conditions: {} as JobConditions,
    ccnl_not_applicable_reason: '',
    compensation_min: '',
    compensation_max: '',
    compensation_period: defaultPayPeriod(mode) as string,
    superminimum_monthly: '',
    variable_compensation_note: '',
    experience_requirement: mode === 'stage' ? 'not_required' : 'preferred',
    training_provided: mode === 'stage',
    open_to_junior: mode === 'stage',
    date_end: '',
    flashDuration: 'single' as 'single' | 'range',
    amountRange: false,
  };
}

/** A form opened on "Carriera" starts with annual pay, one switched to it with monthly pay. */
export const resetForMode = (mode: JobWorkPath) => ({
  ...modeValues(mode),
  ...(mode === 'contratto' && { compensation_period: 'monthly' }),
});

/**
 * These keys are also the list of what can be restored: layOver walks them, so a field missing
 * here is ignored in a job or draft. The type of each default decides which stored values fit.
 */
const blankValues = (mode: JobWorkPath) => ({
  ...modeValues(mode),
  title: '',
  description: '',
  category: '',
  location: '',
  date: '',
  time_start: '',
  time_end: '',
  workers_needed: '1',
  superminimum_absorbable: false,
  min_experience_years: '0',
  open_to_career_switcher: false,
  required_skills_text: '',
  /** What stands in the field for skills, not yet added. */
  skillDraft: '',
  specific_requirements: [] as SpecificRequirement[],
  position: null as JobPosition | null,
});

/** Numbers are held as they are typed. */
export type JobPublicationFormValues = ReturnType<typeof blankValues>;
type Values = JobPublicationFormValues;

/**
 * Flash and stage have one amount whatever amountRange says. For the others, a minimum of '1500'
 * without a range makes settleValues set the maximum to '1500' as well.
 */
export const isSingleAmount = (values: Pick<Values, 'contract_type' | 'amountRange'>) =>
  values.contract_type === 'flash' || values.contract_type === 'stage' || !values.amountRange;

export const isHourlyOnly = (values: Pick<Values, 'contract_type' | 'conditions'>) =>
  values.contract_type === 'flash' || values.conditions.contract_kind === 'intermittent';

/**
 * Reads the regime as stored, so the values must have been settled after the last change of
 * conditions.
 */
export const hasSuperminimum = (values: Pick<Values, 'employment_regime' | 'conditions'>) =>
  values.employment_regime === 'subordinate' && values.conditions.contract_kind !== 'intermittent';

/** Brings regime, CCNL, pay and experience in line with the mode and its conditions. */
export function settleValues(values: Values): Values {
  const { contract_type: mode, conditions } = values;
  // Derived afresh from mode and conditions; the regime already in the values is not consulted.
  // Leaving 'subordinate' therefore wipes the CCNL choice, and returning does not bring it back.
  const regime = regimeOfConditions(mode, conditions);
  // A period that is not allowed gives way to the first of this list, so the list must not be
  // empty and its order matters.
  const periods: string[] = allowedPayPeriods(mode, conditions);
  return {
    ...values,
    employment_regime: regime,
    ...(regime !== 'subordinate' && noCcnl),
    ...(!periods.includes(values.compensation_period) && { compensation_period: periods[0] }),
    ...(isSingleAmount(values) && { compensation_max: values.compensation_min }),
    ...(mode === 'stage' && { experience_requirement: 'not_required', min_experience_years: '0' }),
  };
}

/** Takes over what has the type of its field: a job has nulls, and a draft can hold anything. */
function layOver(values: Values, stored: PlainRecord): Values {
  // Numbers become text first, since the form holds them as typed: 2 workers turn into '2'. A
  // title of ['x'] is an object where a string is expected, so the default stays. Defaults that
  // are objects or null skip this path; conditions and requirements are handled below, the
  // position in initialValues.
  const fitting = Object.entries(values).map(([name, usual]) => {
    const value = typeof stored[name] === 'number' ? String(stored[name]) : stored[name];
    return [name, typeof usual !== 'object' && typeof value === typeof usual ? value : usual];
  });
  const { conditions, specific_requirements: requirements } = stored;
  return {
    ...(Object.fromEntries(fitting) as Values),
    ...(isRecord(conditions) && { conditions }),
    ...(Array.isArray(requirements) && {
      specific_requirements: compactRequirementDrafts(requirements),
    }),
  };
}

function valuesOfJob(job: JobRequest): PlainRecord {
  // A skill can be a plain string or a record with its name; the form edits both as one text.
  const skills = (job.required_skills ?? []).map((one) =>
    typeof one === 'string' ? one : one.skill_name,
  );
  return {
    ...job,
    category: job.category && normalizeJobCategory(job.category),
    required_skills_text: joinWords(skills),
  };
}

function modeOfJob(job: JobRequest | undefined): JobWorkPath {
  // The scope decides before contract_type is looked at. A job whose contract type matches no mode
  // opens as 'contratto'.
  if (!job || job.opportunity_scope === 'flash') return 'flash';
  return findPublicationMode(job.contract_type)?.id ?? 'contratto';
}

/** The draft over the job that is edited, over a blank form. */
export function initialValues(
  job: JobRequest | undefined,
  draft: { values: PlainRecord; mode?: unknown; position?: unknown } | null,
  keyOf: (location: string) => string,
): Values {
  // An unknown mode in the draft falls back to that of the job. The mode has to be settled first,
  // because it selects the defaults underneath.
  const mode = findPublicationMode(draft?.mode)?.id ?? modeOfJob(job);
  const blank = blankValues(mode);
  // The later layer wins field by field, but conditions are replaced whole: those of the draft are
  // not merged with those of the job.
  const values = layOver(layOver(blank, job ? valuesOfJob(job) : {}), draft?.values ?? {});
  // Coordinates that nobody confirmed may be those of an earlier place.
  const published = job?.location_coordinates_confirmed && {
    key: keyOf(job.location ?? ''),
    latitude: job.latitude,
    longitude: job.longitude,
  };
  // A draft that holds position: null keeps it null. Only a draft without that key falls back to
  // the published coordinates.
  const position = draft && 'position' in draft ? draft.position : published;
  // Mode, scope and urgency are set again because the layers may have carried other strings. The
  // range flag must exist before settling: with '12' and '20' it is true, whereas false would
  // overwrite '20' with '12'. Amounts are compared as numbers, since as text '9' exceeds '12'. A
  // position taken for 'Napoli' is dropped once the location reads 'Milano'.
  return settleValues({
    ...values,
    contract_type: mode,
    opportunity_scope: blank.opportunity_scope,
    urgency: blank.urgency,
    flashDuration: values.date_end ? 'range' : 'single',
    amountRange: Number(values.compensation_max) > Number(values.compensation_min),
    position: jobPosition(position) && position.key === keyOf(values.location) ? position : null,
  });
}
