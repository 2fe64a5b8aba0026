/*
 * Checks the pure functions behind the profile editor: how typed form values become the patch of
 * one section, when a section is held back, and how visibility, fiscal and alias input is
 * normalised. Many cases start from profileFormValues, which turns a profile, here often a partial
 * one, into form values, and then lay a few typed fields over them. No service and no React form
 * takes part.
 */
import { expect, it } from 'vitest';
import { suggestAlias, validateAlias } from '#core/identity/aliasRules.ts';
import { normalizeSectionVisibility } from '#features/profile/page/audiences.records.ts';
import { taxEdit } from '../fiscal/taxForm.records.ts';
import {
  visibilityPanelChanges,
  widensAudience,
} from '#features/profile/sharing/visibility.records.ts';
import { type FormValues, modeChoice, profileFormValues } from './formValues.records.ts';
import { buildSectionPatch, sectionFault } from './sectionPatch.records.ts';
import { editorOfSection, type QuickSection } from './sections.records.ts';

/**
 * The typed fields lie over the base, and the same base is passed as what was seen, so a patch
 * differs from the baseline only by what the case types.
 */
const patchOf = (section: QuickSection, typed: Partial<FormValues>, base = profileFormValues()) =>
  buildSectionPatch(section, { ...base, ...typed }, base, 'sara');

it('reads lists as people write them, and a pay to the cent', () => {
  const categories = ['Taglio, cucito', 'Moda'];
  const { categories_text } = profileFormValues({ categories });
  expect(patchOf('education', { categories_text })).toMatchObject({ categories });
  // Empty entries between commas are dropped, while 'Taglio, cucito', which holds a comma itself,
  // must come back from its text form as one category.
  expect(patchOf('education', { categories_text: `, ,a, ${categories_text} ,` })).toMatchObject({
    categories: ['a', ...categories],
  });
  const salary = (preferences: object) =>
    profileFormValues({ preferences }).preferred_salary_amount;
  // A stored 0 counts as an amount and wins over the hourly rate of 12. When the preferred amount
  // is absent, the hourly rate fills the field, as 12.4 does next.
  expect(salary({ preferred_salary_amount: 0, min_hourly_rate: 12 })).toBe('0');
  expect(salary({ min_hourly_rate: 12.4 })).toBe('12.4');
});

it('opens a profile to collaborations only when the mode changes', () => {
  const worker = profileFormValues();
  expect(patchOf('basic', modeChoice(worker, 'freelance'))).toMatchObject({
    available_contract: true,
    career_goals: { engagement_types: ['freelance'] },
  });
  const freelancer = profileFormValues({ professional_mode: 'freelance' });
  // Neither form changes into freelance: the first keeps the mode and edits a name, the second
  // leaves freelance with available_contract typed as true. Both patches must leave out
  // available_contract and career_goals.
  for (const patch of [
    patchOf('basic', { full_name: 'Sara' }, freelancer),
    patchOf('basic', { professional_mode: 'worker', available_contract: true }, freelancer),
  ]) {
    // The comparison fixes the order of the keys as well as their set, so a field added to the
    // basic patch has to be added here too.
    expect(Object.keys(patch)).toEqual([
      'full_name',
      'professional_mode',
      'job_title',
      'bio',
      'alias',
    ]);
  }
});

it('composes the hours, and sends no place for remote work', () => {
  const typed = {
    preferred_location: 'Milano',
    max_distance_km: '20',
    preferred_work_days: ['ven', 'lun'],
    preferred_shifts: ['night', 'morning'],
    preferred_time_from: '09:00',
  };
  // Remote work alone clears the place and sets the distance to 0, although Milano and 20 were
  // typed. A start without an end makes no time range. The days keep their typed order in
  // preferred_work_days, but the readable preferred_work_times puts them in week order and the
  // morning before the night.
  expect(patchOf('contract', { ...typed, work_modes: ['remote'] }).preferences).toMatchObject({
    preferred_location: '',
    max_distance_km: 0,
    preferred_time_ranges: [],
    preferred_work_days: ['ven', 'lun'],
    preferred_work_times: ['Lun, Ven', 'Mattina', 'Notte'],
  });
  expect(patchOf('contract', { ...typed, preferred_time_to: '18:00' }).preferences).toMatchObject({
    max_distance_km: 20,
    preferred_work_times: ['Lun, Ven', '09:00–18:00', 'Mattina', 'Notte'],
  });
});

it('sends a visibility flag only when it was changed, and over what was seen', () => {
  expect(patchOf('availability', { available: true })).not.toHaveProperty('is_public');
  expect(patchOf('availability', { is_public: false })).not.toHaveProperty('web_public');
  const opened = profileFormValues({ web_public: true });
  const now = profileFormValues({ web_public: false });
  // The form was opened with web_public true and the profile now says false, so a change to
  // is_public is held back. A change to `available` alone passes under the same conditions.
  expect(sectionFault('availability', { ...now, is_public: false }, now, opened)).toMatch(
    /cambiate/,
  );
  expect(sectionFault('availability', { ...now, available: true }, now, opened)).toBeNull();
});

it('a panel saves its own sections, and knows a wider audience', () => {
  const baseline = normalizeSectionVisibility({ portfolio: 'private' });
  const draft = {
    ...baseline,
    online_presence: 'private',
    portfolio: 'followers',
    posts: 'private',
  } as const;
  const privacy = visibilityPanelChanges('privacy', baseline, draft);
  const publication = visibilityPanelChanges('publication', baseline, draft);
  expect([privacy, publication]).toEqual([
    { online_presence: 'private' },
    { portfolio: 'followers' },
  ]);
  // A move to private cannot widen an audience; portfolio goes from private to followers, which
  // does.
  expect([privacy, publication].map((one) => widensAudience(one, baseline))).toEqual([false, true]);
});

it('filters pasted fiscal codes, suggests valid aliases and ignores unknown sections', () => {
  expect(taxEdit('vat_number', 'IT 012 345 678 97')).toEqual({ vat_number: '01234567897' });
  expect(taxEdit('country', 'Svizzera')).toEqual({ country: 'SVIZZERA' });
  expect(taxEdit('pension_fund_code', '')).toEqual({
    pension_fund_code: '',
    pension_fund_name: '',
  });
  // A null from validateAlias means no complaint, so suggestAlias has to make a usable alias even
  // of an empty name, a name with a space and nineteen letters.
  expect(['', 'Sara Conti', 'a'.repeat(19)].map(suggestAlias).map(validateAlias)).toEqual([
    null,
    null,
    null,
  ]);
  // 'toString' is inherited by plain objects and must not pass for a list; 'languages' is a list,
  // but lacks the prefix that marks one.
  expect(['structured:toString', 'languages'].map(editorOfSection)).toEqual([null, null]);
});
