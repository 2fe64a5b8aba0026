/*
 * Lists what a job declares about its conditions as labelled lines ready to show. The values are
 * sanitised first, then the job's work path and those values decide which fields apply, and each
 * field that has a value becomes a line.
 */
import { formatDate, formatNumber } from '#core/display/format.ts';
import {
  type ConditionField,
  conditionFields,
} from '#features/job-publication/rules/conditionFields.records.ts';
import { sanitizeJobConditions } from '#features/job-publication/rules/conditions.records.ts';
import { type ConditionedJob, jobWorkPath } from '#features/job-publication/rules/modes.records.ts';

/**
 * These keys only set `isMain`; the order of the lines is that of `conditionFields`.
 */
const mainKeys = [
  'arrangement',
  'contract_kind',
  'working_time',
  'weekly_hours',
  'engagement',
  'workplace_mode',
  'internship_kind',
];

export interface ConditionLine extends ConditionField {
  text: string;
  /** Short, and of use to whoever only glances at the announcement. */
  isMain: boolean;
}

/**
 * The date type is tested before the options; a value that matches no option is shown as stored.
 */
function textOf({ key, type, options }: ConditionField, value: string): string {
  if (type === 'date') return formatDate(value, 'short');
  if (key === 'weekly_hours') return `${formatNumber(value)} ore/settimana`;
  return options?.find((option) => option.value === value)?.label ?? value;
}

/** What an announcement declares, without the author's private declarations. */
export function conditionLines(job: ConditionedJob | null | undefined): ConditionLine[] {
  const values = sanitizeJobConditions(job);
  if (!values) return [];
  // A field can apply without having been filled in; the filter drops it, or its text would read
  // "undefined".
  return conditionFields(jobWorkPath(job), values)
    .filter(({ key }) => key in values)
    .map((field) => ({
      ...field,
      text: textOf(field, String(values[field.key])),
      isMain: mainKeys.includes(field.key),
    }));
}
