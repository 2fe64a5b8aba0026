/*
 * Flattens a worker profile into the values the editor forms hold, and derives the `FormValues`
 * type from the result. Amounts become text and word lists one joined text, so that inputs can
 * hold them while they are being typed; the section patches turn them back on saving. Each gap in
 * the profile gets a default, so even an empty profile yields a complete form.
 */
import { joinWords } from '#core/data/writtenLists.ts';
import type { Numeric } from '#features/worker-profile/page/profile.records.ts';
import {
  contactKeys,
  socialLinkLabels,
  textsOf,
} from '#features/worker-profile/sections/sections.records.ts';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';

export const professionalModes = [
  {
    value: 'worker',
    title: 'Lavoratore',
    text: 'Per lavoro dipendente, occasionale o opportunità professionali generiche.',
  },
  {
    value: 'freelance',
    title: 'Freelance',
    text: 'Per progetti e collaborazioni autonome, anche senza partita IVA.',
  },
  {
    value: 'professional',
    title: 'Libero professionista',
    text: 'Per attività professionale con dati fiscali e partita IVA.',
  },
] as const;
/**
 * Follows the list above, so a mode added there is allowed here too.
 */
export type ProfessionalMode = (typeof professionalModes)[number]['value'];

/**
 * Anything outside the list, null included, counts as `worker`.
 */
export const normalizeProfessionalMode = (mode: unknown): ProfessionalMode =>
  professionalModes.find(({ value }) => value === mode)?.value ?? 'worker';

export const salaryPeriods = { annual: 'RAL annua', monthly: 'Retribuzione mensile' } as const;
/**
 * `Object.keys` is typed as plain strings; the cast restores the literal names that index the form
 * values.
 */
export const socialKeys = Object.keys(socialLinkLabels) as (keyof typeof socialLinkLabels)[];

/** As an `AmountField` holds it. */
const amount = (value: Numeric | undefined) => String(value ?? '');

/**
 * What the forms edit. It is flat, since a kept form tells field by field what was typed here and
 * what changed elsewhere.
 */
export function profileFormValues(profile: Partial<EditorProfile> = {}) {
  // A missing or null group becomes an empty object, so the reads below fall to their defaults
  // instead of throwing.
  const flash = profile.flash_profile ?? {};
  const goals = profile.career_goals ?? {};
  const preferences = profile.preferences ?? {};
  // Only the first range has fields in the form, and `preferencesOf` writes back one range at
  // most.
  const hours = preferences.preferred_time_ranges?.[0];
  // Defaults differ on purpose of the field: `=== true` leaves an untold flag off, `!== false`
  // leaves it on, and `?? null` keeps it unknown. Missing years and notice days show 0, while
  // other missing amounts stay empty. The salary falls back to `min_hourly_rate` only when it is
  // null or undefined, so a stored 0 is kept; the period uses `||`, so an empty text becomes
  // `annual` too.
  return {
    ...textsOf(['full_name', 'alias', 'job_title', 'bio', 'education_level'], profile),
    ...textsOf(contactKeys, profile),
    ...textsOf(socialKeys, profile.social_links),
    professional_mode: normalizeProfessionalMode(profile.professional_mode),
    categories_text: joinWords(profile.categories),

    available: profile.available === true,
    available_contract: profile.available_contract === true,
    available_for_flash: profile.available_for_flash === true,
    available_for_opportunities: profile.available_for_opportunities !== false,
    is_public: profile.is_public !== false,
    web_public: profile.web_public ?? null,
    professional_avatar_visible: profile.professional_avatar_visible ?? null,

    flash_categories_text: joinWords(flash.categories),
    flash_experience_years: amount(flash.experience_years ?? 0),
    flash_notice_days: amount(flash.notice_days ?? 0),
    flash_hourly_rate: amount(flash.hourly_rate),
    flash_max_distance_km: amount(flash.max_distance_km),
    flash_location: flash.location ?? '',

    ...textsOf(['desired_role', 'professional_goal', 'value_proposition'], goals),
    interest_sectors_text: joinWords(goals.interest_sectors),
    engagement_types: goals.engagement_types ?? [],
    work_modes: goals.work_modes ?? [],
    willing_to_relocate: goals.willing_to_relocate === true,

    preferred_location: preferences.preferred_location ?? '',
    max_distance_km: amount(preferences.max_distance_km),
    preferred_salary_amount: amount(
      preferences.preferred_salary_amount ?? preferences.min_hourly_rate,
    ),
    preferred_salary_period: preferences.preferred_salary_period || 'annual',
    willing_to_travel: preferences.willing_to_travel === true,
    preferred_work_days: preferences.preferred_work_days ?? [],
    preferred_shifts: preferences.preferred_shifts ?? [],
    preferred_time_from: hours?.from ?? '',
    preferred_time_to: hours?.to ?? '',
  };
}

/**
 * Inferred, so a field added to the object above reaches the controls and patches without a second
 * declaration.
 */
export type FormValues = ReturnType<typeof profileFormValues>;

/** Whoever works on their own account is open to such work. */
export function modeChoice(values: FormValues, mode: ProfessionalMode): Partial<FormValues> {
  // Going back to `worker` changes the mode alone: `available_contract` and a `freelance` entry
  // set earlier stay as they are.
  if (mode === 'worker') return { professional_mode: mode };
  // The set prevents a second `freelance`: an empty list gives [freelance], and a list that
  // already has it stays the same.
  const engagement_types = [...new Set([...values.engagement_types, 'freelance'])];
  return { professional_mode: mode, available_contract: true, engagement_types };
}
