import type { Visibility } from '#core/identity/userContext.ts';

/** The sections whose audience a worker chooses, and the audience until they do. */
export const defaultAudiences = {
  online_presence: 'followers',
  contact_info: 'private',
  social_links: 'public',
  flash_profile: 'public',
  career_goals: 'public',
  availability: 'public',
  hourly_rate: 'public',
  availability_calendar: 'public',
  professional_references: 'public',
  technical_skills: 'public',
  languages: 'public',
  certifications: 'public',
  work_experiences: 'public',
  education: 'public',
  portfolio: 'public',
  reviews: 'public',
  posts: 'public',
} as const satisfies Record<string, Visibility>;

export type SectionKey = keyof typeof defaultAudiences;
export const sectionKeys = Object.keys(defaultAudiences) as SectionKey[];

/** Which sections a viewer may see. Music has no audience here: its link has a consent of its own. */
export type SectionAccess = Record<SectionKey | 'spotify', boolean>;

const levels: readonly unknown[] = ['public', 'followers', 'private'];

export function normalizeSectionVisibility(stored?: Readonly<Record<string, unknown>> | null) {
  const audienceOf = (key: SectionKey) =>
    levels.includes(stored?.[key]) ? stored?.[key] : defaultAudiences[key];
  const entries = sectionKeys.map((key) => [key, audienceOf(key)]);
  return Object.fromEntries(entries) as Record<SectionKey, Visibility>;
}

/** Only `true` opens a section: not the text "true", not 1. */
export function grantsOf(access: Readonly<Record<string, unknown>>): SectionAccess {
  const entries = [...sectionKeys, 'spotify'].map((key) => [key, access[key] === true]);
  return Object.fromEntries(entries) as SectionAccess;
}
