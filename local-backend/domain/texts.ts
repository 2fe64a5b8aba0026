import { also, type Rule, text } from '#core/data/exact.ts';
import { visibleLength, asLine } from '#core/data/visible.ts';

/** At least `min` of the signs can be seen. */
export const visibleProse = (min: number, max: number): Rule<string> =>
  also(text(min, max), (value) => visibleLength(value) >= min);

/** A name or title as it is stored. */
export const asTitle = (written: string): string => asLine(written).trim();

/** For names and titles, which also stand in the sentences and lists of others. */
export const visibleText = (min: number, max: number): Rule<string> =>
  also(visibleProse(min, max), (value) => value === asLine(value));
