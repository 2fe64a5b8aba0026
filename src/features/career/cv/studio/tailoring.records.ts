/*
 * Makes a reordered copy of a profile for a job, together with an explanation of what matched. The
 * required skills become keys once, and a single matching test then orders the profile lists and
 * picks the relevant skills and experiences. Within each group the incoming order is kept, so a
 * profile sorted by withNewestFirst beforehand stays newest first among its matches.
 */
import { isRecord } from '#core/data/guards.ts';
import { skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import { newestFirst } from '#features/worker-profile/sections/sections.records.ts';
import { allSkills, type CvProfile, listOf } from '../templates/cv.records.ts';
import { skillLabel, textOf } from '../templates/cvTexts.records.ts';

export interface CvJob {
  id?: string | null;
  title?: string | null;
  required_skills?: readonly unknown[] | null;
}

/** A text itself, or what a record holds under these names. */
const textsOf = (item: unknown, names: readonly string[]) =>
  (isRecord(item) ? names.map((name) => item[name]) : [item]).filter(
    (value): value is string => typeof value === 'string' && value !== '',
  );

/** As on the profile. */
export const withNewestFirst = <P extends CvProfile>(profile: P): P => ({
  ...profile,
  work_experiences: newestFirst(listOf(profile.work_experiences)),
  education: newestFirst(listOf(profile.education)),
});

/** Moves up what mentions a required skill. Nothing is added, removed or rewritten. */
export function reorderCvForJob<P extends CvProfile>(profile: P, job: CvJob) {
  // A required skill may be a text or a record; anything else yields no text and is dropped by the
  // filter below.
  const names = listOf(job.required_skills).map((skill) =>
    textOf(...textsOf(skill, ['name', 'skill_name', 'skill'])),
  );
  const required_skills = [...new Set(names.filter(Boolean))];
  // An empty key has to go, because every text includes the empty string and would match.
  const keys = required_skills.map(skillKey).filter(Boolean);

  // Looks both ways: a required 'Excel' finds 'Microsoft Excel', and a required 'Microsoft Excel'
  // finds 'Excel'. An item without text is refused first, since every key includes an empty text.
  function matches(item: unknown): boolean {
    const words = textsOf(item, ['name', 'title', 'description', 'company', 'issuer']);
    const text = skillKey(words.join(' '));
    return text !== '' && keys.some((key) => text.includes(key) || key.includes(text));
  }
  // Splits instead of sorting, so neither group is shuffled: A, B, C with only C matching becomes
  // C, A, B. A missing list comes out as an array.
  const reordered = <T>(items: readonly T[] | null | undefined) => [
    ...listOf(items).filter(matches),
    ...listOf(items).filter((item) => !matches(item)),
  ];

  const tailored: P = {
    ...profile,
    technical_skills: reordered(profile.technical_skills),
    skills: reordered(profile.skills),
    categories: reordered(profile.categories),
    work_experiences: reordered(profile.work_experiences),
    portfolio_items: reordered(profile.portfolio_items),
    certifications: reordered(profile.certifications),
  };
  const explanation = {
    job_request_id: job.id ?? null,
    job_title: textOf(job.title) || null,
    required_skills,
    relevant_skills: allSkills(profile).filter(matches).map(skillLabel).filter(Boolean),
    relevant_experiences: listOf(profile.work_experiences)
      .filter(matches)
      .flatMap(({ title }) => textOf(title) || []),
    method: 'existing-profile-content-reordered-only' as const,
  };
  return { profile: tailored, explanation };
}

export type CvTailoringExplanation = ReturnType<typeof reorderCvForJob>['explanation'];
