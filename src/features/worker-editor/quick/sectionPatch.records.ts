/*
 * Turns form values into the patch that saves one section, and tells why a section cannot be sent.
 * `buildSectionPatch` picks the builder by section key; each builder trims texts, splits word
 * lists and turns amounts into numbers. Nested groups such as goals and preferences are built
 * whole, not field by field. The baseline serves where only a difference counts: a new mode,
 * changed visibility flags and the links.
 */
import { splitWords } from '#core/data/writtenLists.ts';
import { trimmedTexts } from '#core/data/textLength.ts';
import { completeLinks } from '#core/routing/writtenLinks.ts';
import {
  isRemoteOnly,
  shiftLabels,
  workDayLabels,
} from '#features/worker-profile/hero/offers.records.ts';
import { contactKeys, textsOf } from '#features/worker-profile/sections/sections.records.ts';
import type { ProfilePatch } from '../adapter/editorProfile.records.ts';
import { type FormValues, socialKeys } from './formValues.records.ts';
import type { QuickSection } from './sections.records.ts';

/** The form is not sent while a field holds no amount. */
const amountOf = (value: string) => Number(value) || 0;

/**
 * Walks the table and not the keys, so labels come out in table order however the chips were
 * clicked, and a key the table lacks is dropped.
 */
const labelsOf = (table: Readonly<Record<string, string>>, keys: readonly string[]) =>
  Object.entries(table).flatMap(([key, label]) => (keys.includes(key) ? label : []));

/**
 * Shared by the goals and contract sections and by a change of mode in the basic one, so a goal
 * added here is sent by all three.
 */
const goalsOf = (values: FormValues) => ({
  desired_role: values.desired_role.trim(),
  professional_goal: values.professional_goal.trim(),
  value_proposition: values.value_proposition.trim(),
  interest_sectors: splitWords(values.interest_sectors_text),
  engagement_types: values.engagement_types,
  work_modes: values.work_modes,
  willing_to_relocate: values.willing_to_relocate,
});

function preferencesOf(values: FormValues) {
  const { preferred_work_days, preferred_shifts } = values;
  const { preferred_time_from: from, preferred_time_to: to } = values;
  // Remote-only work blanks place, distance and travel in the patch, even though the form may
  // still hold what was typed.
  const isRemote = isRemoteOnly(values.work_modes);
  // `min_hourly_rate` is reset because the form has read it as the salary's fallback: a stored 12
  // with no salary shows as 12 and is saved as `preferred_salary_amount` 12. The readable times
  // join the days into one entry, so 09:00 and 13:00 add `09:00–13:00`; `filter` removes the empty
  // texts left by no days or a missing hour.
  return {
    preferred_location: isRemote ? '' : values.preferred_location.trim(),
    max_distance_km: isRemote ? 0 : amountOf(values.max_distance_km),
    min_hourly_rate: 0,
    preferred_salary_amount: amountOf(values.preferred_salary_amount),
    preferred_salary_period: values.preferred_salary_period,
    willing_to_travel: !isRemote && values.willing_to_travel,
    preferred_work_times: [
      labelsOf(workDayLabels, preferred_work_days).join(', '),
      from && to && `${from}–${to}`,
      ...labelsOf(shiftLabels, preferred_shifts),
    ].filter(Boolean),
    preferred_work_days,
    preferred_time_ranges: from && to ? [{ from, to }] : [],
    preferred_shifts,
  };
}

const visibilityFlags = ['is_public', 'web_public', 'professional_avatar_visible'] as const;

/** A flag that the backend did not tell is never sent. */
export function visibilityFlagChanges(values: FormValues, baseline: FormValues): ProfilePatch {
  // Switching `is_public` from true to false yields just that flag; with nothing switched the
  // patch is empty.
  const changed = visibilityFlags.filter(
    (name) => values[name] !== null && values[name] !== baseline[name],
  );
  return Object.fromEntries(changed.map((name) => [name, values[name]]));
}

type Build = (values: FormValues, baseline: FormValues, alias: string) => ProfilePatch;

/**
 * Keyed by `QuickSection`, so the type check asks for a builder when a section is added.
 */
const patches: Readonly<Record<QuickSection, Build>> = {
  basic(values, baseline, alias) {
    // From `worker` to `freelance`, or from `freelance` to `professional`, `opens` is true; an
    // unchanged mode or a return to `worker` gives false.
    const { professional_mode, job_title, bio } = values;
    // Only with a new mode: a corrected name must not reopen the profile to collaborations.
    const opens =
      professional_mode !== 'worker' && professional_mode !== baseline.professional_mode;
    // The alias is the argument and not `values.alias`, so the caller decides which form of it is
    // sent. Spreading a false `opens` adds nothing.
    return {
      full_name: values.full_name.trim(),
      professional_mode,
      ...trimmedTexts({ job_title, bio }),
      alias,
      ...(opens && { available_contract: true, career_goals: goalsOf(values) }),
    };
  },
  goals: (values) => ({ career_goals: goalsOf(values) }),
  flash: (values) => ({
    available_for_flash: values.available_for_flash,
    flash_profile: {
      categories: splitWords(values.flash_categories_text),
      experience_years: amountOf(values.flash_experience_years),
      hourly_rate: amountOf(values.flash_hourly_rate),
      notice_days: amountOf(values.flash_notice_days),
      location: values.flash_location.trim(),
      max_distance_km: amountOf(values.flash_max_distance_km),
    },
  }),
  // Goals travel with the preferences, because `preferencesOf` depends on `work_modes`: saving
  // both keeps the blanked place and distance in step with the modes.
  contract: (values) => ({
    available_contract: values.available_contract,
    available_for_opportunities: values.available_for_opportunities,
    career_goals: goalsOf(values),
    preferences: preferencesOf(values),
  }),
  education: ({ education_level, categories_text }) => ({
    education_level,
    categories: splitWords(categories_text),
  }),
  contacts: (values) => trimmedTexts(textsOf(contactKeys, values)),
  social(values, baseline) {
    const [links, saved] = [textsOf(socialKeys, values), textsOf(socialKeys, baseline)];
    return { social_links: completeLinks(links, saved, 'worker') };
  },
  // The visibility flags go only when changed, while the four availability switches are sent each
  // time.
  availability: (values, baseline) => ({
    ...visibilityFlagChanges(values, baseline),
    available: values.available,
    available_for_flash: values.available_for_flash,
    available_contract: values.available_contract,
    available_for_opportunities: values.available_for_opportunities,
  }),
};

/**
 * The arguments are taken from `Build`, so they follow any change to its signature.
 */
export const buildSectionPatch = (section: QuickSection, ...given: Parameters<Build>) =>
  patches[section](...given);

/** Why a section cannot be sent. `opened` is what the form showed when it opened. */
export function sectionFault(
  section: QuickSection,
  values: FormValues,
  baseline: FormValues,
  opened: FormValues,
): string | null {
  // Trimmed as in the `basic` builder, so a name made of spaces is stopped here instead of being
  // sent empty.
  if (section === 'basic' && !values.full_name.trim()) return 'Inserisci nome e cognome';
  // Both conditions must hold. If `web_public` was switched here while the baseline of `is_public`
  // moved after opening, the save stops; the same outside change without a switch of one's own
  // does not block it, since no flag would be sent.
  const isStale =
    Object.keys(visibilityFlagChanges(values, baseline)).length > 0 &&
    visibilityFlags.some((name) => baseline[name] !== opened[name]);
  return isStale
    ? 'Le preferenze di visibilità sono cambiate. La bozza è conservata: chiudi e riapri la sezione prima di salvare.'
    : null;
}
