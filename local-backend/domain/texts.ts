import { also, type Rule, text } from '#core/data/exact.ts';

/** White space, controls, lone accents, and the signs that are drawn as nothing. */
const unseen = /[\s\p{Cc}\p{Cf}\p{M}\p{Default_Ignorable_Code_Point}\u2800]/gu;

/** For names and titles: at least `min` of the signs can be seen. */
export const visibleText = (min: number, max: number): Rule<string> =>
  also(text(min, max), (value) => value.replace(unseen, '').length >= min);
