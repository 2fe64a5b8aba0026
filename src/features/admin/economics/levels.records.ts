/*
 * Sets the rules for the pay levels of an agreement and turns them to and from the editor's text.
 * Single fields are checked first, then the level as a whole, then the list for duplicates;
 * `checkEconomicLevels` applies it all and throws an error with status 400 on failure.
 */
import {
  also,
  between,
  type Checked,
  distinct,
  exact,
  integer,
  maybe,
  type Rule,
  text,
  trimmed,
  wholeList,
} from '#core/data/exact.ts';
import { isStrictTimestamp } from '#core/data/time.ts';

/**
 * Midnight is added so that a bare day such as 2024-01-01 can pass the timestamp check. Days in
 * this form also sort correctly as text, which the comparison of `valid_to` with `valid_from`
 * relies on.
 */
const day = also(text(), (value) => isStrictTimestamp(`${value}T00:00:00Z`));

const euros = maybe(between(0, 100_000_000));
/**
 * An open end counts as the first day and so passes. One minimum must be above zero: a level with
 * only a monthly 0 is refused.
 */
const level = also(
  exact({
    // The colon parts the code from the day in keys.
    level_code: also(trimmed(1, 80), (code) => !/[:\p{Cc}]/u.test(code)),
    level_name: also(text(), (name) => name.trim() !== '' && name.trim().length <= 220),
    minimum_monthly_gross: euros,
    minimum_annual_gross: euros,
    minimum_hourly_gross: euros,
    monthly_payments: maybe(integer(12, 16)),
    weekly_hours: maybe(between(1, 60)),
    valid_from: day,
    valid_to: maybe(day),
  }),
  (given) =>
    (given.valid_to ?? given.valid_from) >= given.valid_from &&
    [given.minimum_monthly_gross, given.minimum_annual_gross, given.minimum_hourly_gross].some(
      (minimum) => minimum && minimum > 0,
    ),
);
/** A level of a collective agreement with its least pay. */
export type EconomicLevel = Checked<typeof level>;

/**
 * A code may come back with another first day, but `A` and `a` from 2024-01-01 give the same key
 * and clash.
 */
export const economicLevels: Rule<EconomicLevel[]> = distinct(
  wholeList(level, 100),
  ({ level_code, valid_from }) => `${level_code}:${valid_from}`.toLowerCase(),
);

export const invalidReview = () =>
  Object.assign(new Error('Dati della revisione non validi.'), { status: 400 });

export function checkEconomicLevels(given: unknown): EconomicLevel[] {
  if (economicLevels(given)) return given;
  throw invalidReview();
}

/** Levels as they stand in the editor. */
export const levelsText = (levels: readonly EconomicLevel[]) => JSON.stringify(levels, null, 2);
