/*
 * Turns the typed values of the publication form into messages keyed by field, for the first two
 * steps. The first step gathers a message or a falsy value per field and keeps the messages; the
 * second lays the records of the rule modules over each other and adds the checks of the
 * superminimum. After an edit, errorsAfterChange drops the marks that the edit may have made
 * stale. The functions hold no state, but the day and time checks also depend on the clock.
 */
import { validateCcnlSelection } from '#features/job-publication/rules/ccnlSelection.records.ts';
import {
  type FieldErrors,
  validateJobConditions,
} from '#features/job-publication/rules/conditions.records.ts';
import { isIsoDate, isOver } from '#features/job-publication/rules/values.records.ts';
import { parseSkillList } from '#features/job-publication/rules/skills.records.ts';
import { validateSpecificRequirements } from '#features/jobs/announcement/requirements.records.ts';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';
import { hasSuperminimum, type JobPublicationFormValues } from './formValues.records.ts';

const filled = (text: string, message: string) => (text.trim() ? null : message);

/**
 * Blank text is tested first, because Number('') is 0 and would get the message for a number that
 * is too low. Thus '0' gives tooLow, while '2.5' and 'abc' reach the last line: NaN < 1 is false,
 * and NaN is no integer.
 */
function wholeNumber(text: string, missing: string, tooLow: string): string | null {
  if (!text.trim()) return missing;
  if (Number(text) < 1) return tooLow;
  return Number.isInteger(Number(text)) ? null : 'Inserisci un numero intero';
}

/** A year typed as "26" is the year 26, which no backend takes. */
const isWholeDay = (day: string) => isIsoDate(day) && day >= '1';

/** A Flash job that has ended would be published and shown to nobody. A night shift outlasts its day. */
const overMessage = (values: JobPublicationFormValues, day: string) =>
  hasFlashEnded(values) && isOver(day) && 'Questo giorno è già passato';

/**
 * A past start day alone is no error. A Flash job from 2020-05-02 to 2999-05-04 has not ended, so
 * its start passes; with an end on 2020-05-04 it is refused.
 */
function dateError(values: JobPublicationFormValues) {
  return isWholeDay(values.date) ? overMessage(values, values.date) : 'Inserisci la data';
}

/**
 * ISO days compare correctly as text, so '2030-05-01' precedes '2030-05-02', and a job may end on
 * the day it starts. With an empty start nothing sorts before it, so the missing day is reported
 * once, by dateError.
 */
function endDateError(values: JobPublicationFormValues) {
  const { date, date_end } = values;
  if (!isWholeDay(date_end)) return 'Inserisci la data di fine';
  return date_end < date ? 'Non può precedere l’inizio' : overMessage(values, date_end);
}

/**
 * The time is blamed only when the day itself still stands. If the last day is missing or over,
 * false leaves the message to the day field, so the author does not see the same fault twice.
 */
function endTimeError(values: JobPublicationFormValues) {
  const lastDay = values.date_end || values.date;
  if (!values.time_end) return "Inserisci l'orario di fine";
  if (!isWholeDay(lastDay) || isOver(lastDay)) return false;
  return hasFlashEnded(values) && 'Questo orario è già passato';
}

/** Of the first step, in the order in which the author is led to them. */
export function jobStepErrors(values: JobPublicationFormValues): FieldErrors {
  const { contract_type: mode } = values;
  const asksExperience = mode === 'contratto' || mode === 'freelance';
  // Object.entries and Object.fromEntries keep the order of these keys, so moving one changes
  // which fault comes first. A check that does not apply to the mode yields false and is filtered
  // out below.
  const messages = {
    title: filled(values.title, 'Inserisci un titolo'),
    category: filled(values.category, 'Seleziona una categoria'),
    description: filled(values.description, 'Inserisci una descrizione'),
    location: filled(values.location, 'Inserisci il luogo'),
    date: dateError(values),
    workers_needed: wholeNumber(values.workers_needed, 'Inserisci il numero', 'Minimo 1'),
    time_start: filled(values.time_start, "Inserisci l'orario di inizio"),
    time_end: endTimeError(values),
    specific_requirements: validateSpecificRequirements(values.specific_requirements),
    date_end: mode === 'flash' && values.flashDuration === 'range' && endDateError(values),
    experience_requirement:
      asksExperience && filled(values.experience_requirement, 'Scegli il livello di esperienza'),
    min_experience_years:
      asksExperience &&
      values.experience_requirement === 'required' &&
      wholeNumber(
        values.min_experience_years,
        'Inserisci gli anni minimi',
        'Inserisci almeno 1 anno',
      ),
    required_skills_text:
      asksExperience &&
      parseSkillList(values.required_skills_text).length === 0 &&
      'Inserisci almeno una competenza',
  };
  return Object.fromEntries(
    Object.entries(messages).filter((entry): entry is [string, string] => !!entry[1]),
  );
}

/** Of the second step. A message of the CCNL replaces one of the conditions, in its place. */
export function conditionsStepErrors(
  values: JobPublicationFormValues,
  actorType: unknown,
): FieldErrors {
  // Where no superminimum applies, leftover text counts as 0 and cannot block the step. A blank
  // field is 0 too. '-5' fails the sign check and '150€' becomes NaN, which is not below 0, so at
  // most one of the two messages is added.
  const superminimum = hasSuperminimum(values) ? Number(values.superminimum_monthly) : 0;
  return {
    ...validateJobConditions(values, actorType),
    ...validateCcnlSelection({
      actorType,
      employmentRegime: values.employment_regime,
      collectiveAgreementId: values.collective_agreement_id,
      levelId: values.collective_agreement_level_id,
      nonApplicabilityReason: values.ccnl_not_applicable_reason,
      level: values.ccnl_level_snapshot,
    }),
    ...(superminimum < 0 && { superminimum_monthly: 'Il superminimo non può essere negativo.' }),
    // Sent as it is, it would be left out of the announcement.
    ...(Number.isNaN(superminimum) && {
      superminimum_monthly: 'Scrivi un importo, per esempio 150,50',
    }),
  };
}

/** A change takes away the marks of the fields that it concerns. */
export function errorsAfterChange(errors: FieldErrors, changed: readonly string[]): FieldErrors {
  // The conditions steer regime, pay period and CCNL through settleValues, so no earlier mark can
  // be relied on.
  if (changed.includes('conditions')) return {};
  // Dependent fields go with their source: a single amount copies the minimum to the maximum, and
  // a level belongs to its agreement. The false entries match no field name.
  const mended = [
    ...changed,
    changed.includes('compensation_min') && 'compensation_max',
    changed.includes('collective_agreement_id') && 'collective_agreement_level_id',
  ];
  return Object.fromEntries(Object.entries(errors).filter(([name]) => !mended.includes(name)));
}
