/*
 * Checks how stored levels and typed months are shown, and that each list refuses an incomplete
 * item.
 */
import { expect, it } from 'vitest';
import { monthLabel } from '#features/worker-profile/sections/sections.records.ts';
import {
  blankStructuredItem,
  type Item,
  monthFromTyped,
  normalizeEducationLevel,
  validateStructuredSection,
} from './items.records.ts';

// An unknown level loses only its outer spaces and keeps its accent; a missing one becomes an
// empty string.
it.each([
  ['LAUREA_TRIENNALE', 'Laurea triennale'],
  [' laurea  triennale ', 'Laurea triennale'],
  ['its / ifts', 'ITS / IFTS'],
  [' Baccalauréat ', 'Baccalauréat'],
  [null, ''],
])('shows the level %j as %j', (stored, shown) => {
  expect(normalizeEducationLevel(stored)).toBe(shown);
});

it.each([
  ['3/2019', 'mar 2019'],
  ['2022-05-14', 'mag 2022'],
  ['2019-13', '2019-13'],
  ['2019', '2019'],
])('shows the month typed as %s as %s', (typed, shown) => {
  expect(monthLabel(monthFromTyped(typed))).toBe(shown);
});

// Each complete sample fills only what its list requires, so a stricter rule would fail here. The
// incomplete item comes second, which proves that the check goes past the first one.
it.each([
  ['technical_skills', { name: ' ' }, { name: 'Saldatura' }],
  ['languages', {}, { name: 'Sardo' }],
  ['work_experiences', { title: 'Cuoca' }, { title: 'Cuoca', company: 'Da Pino' }],
  ['education', { level: 'Diploma' }, { school: 'Artusi' }],
  ['certifications', { issuer: 'ASL' }, { title: 'HACCP' }],
  ['portfolio_items', {}, { title: 'Pane' }],
] as const)('one incomplete item keeps %s from being saved', (list, incomplete, complete) => {
  const filled = (fields: Item) => ({ ...blankStructuredItem(list), ...fields });
  expect(validateStructuredSection(list, [filled(complete)])).toBeNull();
  expect(validateStructuredSection(list, [filled(complete), filled(incomplete)])).not.toBeNull();
});
