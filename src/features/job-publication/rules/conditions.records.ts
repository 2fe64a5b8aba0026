/*
 * Judges whether a job's declared conditions and pay allow it to be published, and reduces stored
 * conditions to the answers that still apply. Both start from the job's path and walk the fields
 * that `conditionFields` gives for it. `cleanValue` turns one answer into its stored form;
 * sanitizing keeps that result, while validation adds stricter checks on the raw answer.
 * Validation then looks at the job as a whole: arrangement against actor and description, regime
 * against conditions, and finally pay.
 */
import { isRecord } from '#core/data/guards.ts';
import { type ConditionField, conditionFields } from './conditionFields.records.ts';
import { adviseFlashArrangement, passesAssessment } from './flashAdvisor.records.ts';
import {
  type ConditionedJob,
  type JobConditions,
  type JobWorkPath,
  jobWorkPath,
  regimeOfConditions,
} from './modes.records.ts';
import { allowedPayPeriods } from './payPeriods.records.ts';
import { isIsoDate, parseFiniteNumber } from './values.records.ts';

/** One message for each faulty field. The author is shown the first. */
export type FieldErrors = Record<string, string>;

interface PublishedJob extends ConditionedJob {
  title?: unknown;
  description?: unknown;
  category?: unknown;
  date?: unknown;
  employment_regime?: unknown;
  compensation_min?: unknown;
  compensation_max?: unknown;
  compensation_period?: unknown;
}

/**
 * Used for cleaning, checking and the message alike, so the limit an author reads is the one
 * applied.
 */
const limitOf = ({ type, max }: ConditionField) => max ?? (type === 'number' ? 100_000 : 2000);

/** The value as it is stored; undefined when the field cannot hold it. */
function cleanValue(field: ConditionField, value: unknown): string | number | true | undefined {
  switch (field.type) {
    case 'checkbox':
      // Anything but the boolean true becomes undefined, even the text "true".
      return value === true || undefined;
    case 'select':
      return field.options?.find((option) => option.value === value)?.value;
    case 'number': {
      // Unreadable input becomes 0 and is then refused by the same test as a real zero. The upper
      // limit itself is allowed.
      const number = parseFiniteNumber(value) ?? 0;
      return number > 0 && number <= limitOf(field) ? number : undefined;
    }
    case 'date':
      return isIsoDate(value) ? value : undefined;
    default:
      // Trims before cutting to the limit; a blank or non-text answer ends as undefined.
      return (typeof value === 'string' && value.trim().slice(0, limitOf(field))) || undefined;
  }
}

/** Stricter than cleaning, which must still show what older rules let through. */
function fieldError(field: ConditionField, value: unknown, start: unknown): string | null {
  // An unticked box counts as unanswered, so a required declaration gets the message to complete
  // it. Zero is not in this list and goes on to the number check.
  if (value === '' || value === undefined || value === null || value === false) {
    return field.required ? `Completa: ${field.label}` : null;
  }
  const clean = cleanValue(field, value);
  switch (field.type) {
    case 'checkbox':
      return clean ? null : 'Conferma esplicitamente questa dichiarazione.';
    case 'select':
      return clean ? null : 'Seleziona un’opzione valida.';
    case 'number':
      // `training_months` must be whole: 6 passes and 6.5 does not, whereas weekly hours may have
      // decimals.
      return clean && (field.key !== 'training_months' || Number.isInteger(clean))
        ? null
        : 'Inserisci un valore valido maggiore di zero.';
    case 'date':
      // ISO dates sort as text in calendar order, so comparing strings is enough. The start day
      // itself is allowed, and a job whose start is not a string skips the comparison.
      return clean && (typeof start !== 'string' || String(clean) >= start)
        ? null
        : 'La data deve essere valida e non precedere l’inizio.';
    default:
      // The raw length is measured because the cleaned text is already cut: 201 characters with a
      // limit of 200 would otherwise pass and be shortened without notice.
      return clean && (value as string).length <= limitOf(field)
        ? null
        : `Inserisci un testo valido (massimo ${limitOf(field)} caratteri).`;
  }
}

export const companyNeeded = 'Per questo percorso passa al profilo azienda / studio professionale.';

/** Employees and interns are taken on by companies only. */
export const isForCompanies = (path: JobWorkPath) => path === 'contratto' || path === 'stage';

/** The gravest reason comes first. */
function arrangementError(
  job: PublishedJob,
  path: JobWorkPath,
  { arrangement: chosen }: JobConditions,
  actorType: unknown,
): string | null {
  // Outside Flash an arrangement left in the conditions is ignored.
  const arrangement = path === 'flash' ? chosen : undefined;
  // Comes first because it depends on the work itself: a job titled "Cambio caldaia" is refused
  // for any arrangement but `professional_invoice`, whoever posts it.
  if (path === 'flash' && !passesAssessment(adviseFlashArrangement(job, actorType), arrangement)) {
    return 'Questo intervento può richiedere un professionista o un’impresa abilitata con fattura.';
  }
  const needsCompany =
    isForCompanies(path) || arrangement === 'subordinate' || arrangement === 'presto';
  if (needsCompany && actorType !== 'company') {
    return companyNeeded;
  }
  if (arrangement === 'autonomous_occasional' && actorType === 'company') {
    return 'Un’azienda non può scegliere il lavoro autonomo occasionale in questo percorso. Usa PrestO, contratto Flash o un professionista con fattura.';
  }
  if (arrangement === 'libretto_famiglia' && actorType !== 'worker') {
    return 'Il Libretto Famiglia è disponibile qui solo per annunci privati, non aziendali.';
  }
  return null;
}

function payErrors(job: PublishedJob, path: JobWorkPath, conditions: JobConditions): FieldErrors {
  const errors: FieldErrors = {};
  if (!allowedPayPeriods(path, conditions).some((period) => period === job.compensation_period)) {
    errors.compensation_period = 'Scegli un periodo coerente con questo rapporto.';
  }
  const min = parseFiniteNumber(job.compensation_min);
  const max = parseFiniteNumber(job.compensation_max);
  // Zero is accepted for a curricular internship alone, but a figure must still be given: a
  // missing amount is an error there too.
  const mayBeUnpaid = path === 'stage' && conditions.internship_kind === 'curricular';
  if (min === null || min < 0 || (min === 0 && !mayBeUnpaid)) {
    errors.compensation_min = mayBeUnpaid
      ? 'Indica l’indennità mensile, anche zero se non prevista.'
      : 'Inserisci un importo maggiore di zero.';
  }
  // Flash and internships carry one amount stored twice, so 1000 and 2000 are refused. Two
  // unreadable amounts are both null and thus equal; the next branch catches them.
  if ((path === 'flash' || path === 'stage') && min !== max) {
    errors.compensation_max = 'Questo percorso richiede un solo importo.';
  } else if (min === null || max === null || max < min) {
    errors.compensation_max = 'Il massimo non può essere inferiore al minimo.';
  }
  return errors;
}

/** Empty when the job may be published. A message that replaces another keeps its key's place. */
export function validateJobConditions(job: PublishedJob, actorType?: unknown): FieldErrors {
  const path = jobWorkPath(job);
  const { conditions } = job;
  if (!path || !isRecord(conditions)) {
    return { conditions: 'Completa le condizioni dell’opportunità con il modulo aggiornato.' };
  }
  const errors: FieldErrors = {};
  // The path of a Flash job comes from its scope alone, so a differing contract type has to be
  // caught here.
  if (path === 'flash' && job.contract_type !== 'flash') {
    errors.conditions = 'Il formato Flash deve corrispondere alla scelta iniziale.';
  }
  for (const field of conditionFields(path, conditions, actorType)) {
    const error = fieldError(field, conditions[field.key], job.date);
    if (error) errors[field.key] = error;
  }
  const refusal = arrangementError(job, path, conditions, actorType);
  // Replaces a message that the loop may have set for the same field, since this one explains the
  // refusal better than an invalid option does.
  if (refusal) errors.arrangement = refusal;
  if (job.employment_regime !== regimeOfConditions(path, conditions)) {
    errors.conditions = 'Il rapporto non corrisponde alle condizioni selezionate.';
  }
  return { ...errors, ...payErrors(job, path, conditions) };
}

/** Only what the job's path asks for: answers to questions that are no longer put are dropped. */
export function sanitizeJobConditions(
  job: ConditionedJob | null | undefined,
  includePrivate = false,
): Record<string, string | number | true> | null {
  const path = jobWorkPath(job);
  const conditions = job?.conditions;
  if (!path || !isRecord(conditions)) return null;
  // No actor is passed, so cleaning does not judge whether this author may use the arrangement.
  // Answers are read by field key, which drops unknown keys such as `notes`.
  const kept = conditionFields(path, conditions).flatMap((field) => {
    const value = cleanValue(field, conditions[field.key]);
    return value === undefined || (field.private && !includePrivate)
      ? []
      : [[field.key, value] as const];
  });
  return Object.fromEntries(kept);
}
