/*
 * Puts pairs of skill names through isCorrectedName in both orders, as the answer must not depend
 * on which name comes first.
 */
import { expect, it } from 'vitest';
import { isCorrectedName } from './skillNames.records.ts';

// Java and Lava differ by one letter, but words under five letters must match exactly.
it.each([
  ['Saldatra TIG', 'Saldatura TIG', true],
  ['Pyhton', 'Python', true],
  ['Elettricca civile', 'elettrica civile', true],
  ['Java Script', 'JavaScript', true],
  ['Saldatura TIG', 'Saldatura MIG', false],
  ['Saldatura', 'Saldatura TIG', false],
  ['HTML4', 'HTML5', false],
  ['C', 'C#', false],
  ['React', 'Preact', false],
  ['Cucina', 'Cucito', false],
  ['Java', 'Lava', false],
])('tells a corrected name from another skill: %s, %s', (name, other, isCorrected) => {
  expect(isCorrectedName(name, other)).toBe(isCorrected);
  expect(isCorrectedName(other, name)).toBe(isCorrected);
});
