import { plain } from '#core/data/plain.ts';
import { readableAddress } from '#core/routing/readableAddress.ts';
import { linkAddress, phoneLink } from '#core/routing/writtenLinks.ts';
import type { ExperienceItem } from '#features/worker-profile/page/profile.records.ts';
import {
  allSkills,
  type CvCertification,
  type CvConfig,
  type CvProfile,
  type CvSkill,
  defaultCvConfig,
} from './cv.records.ts';

type Value = string | number | null | undefined | false;

/** The first value that is there, trimmed. */
export const textOf = (...values: Value[]) => String(values.find(Boolean) ?? '').trim();

export const joined = (values: Value[], between = ' · ') =>
  values
    .map((value) => textOf(value))
    .filter(Boolean)
    .join(between);

export const nameOf = (of: CvProfile, otherwise: string) =>
  textOf(of.full_name, of.name, otherwise);
export const jobTitleOf = (of: CvProfile) =>
  textOf(of.job_title, of.career_goals?.desired_role, 'Professionista');
export const goalsOf = ({ career_goals: goals }: CvProfile, between?: string) =>
  joined([goals?.desired_role, goals?.professional_goal, goals?.value_proposition], between);

export function cvDateLabel(value: Value): string {
  const written = textOf(value);
  const date = new Date(written);
  // Browsers make a January of "2019", and also of "maggio 2019".
  if (!/^\d{4}-\d\d/.test(written) || Number.isNaN(date.getTime())) return written;
  // "2020-05" is read as UTC midnight, which west of Greenwich is still April.
  const timeZone = /^\d{4}(-\d\d){1,2}$/.test(written) ? 'UTC' : undefined;
  return date.toLocaleDateString('it-IT', { month: 'short', year: 'numeric', timeZone });
}

export const cvPeriodLabel = ({ start_date, end_date, current }: ExperienceItem) =>
  joined([cvDateLabel(start_date), current ? 'Presente' : cvDateLabel(end_date)], ' – ');

export const issueLabel = (item: CvCertification) => cvDateLabel(item.issue_date || item.date);

export const cvLinkLabel = (value: Value) =>
  textOf(value)
    .replace(/^https?:\/\//i, '')
    .replace(/^www\./i, '')
    .replace(/\/$/, '');

export const cvContactLabel = (value: Value) =>
  cvLinkLabel(textOf(value).replace(/^(mailto:)?(tel:)?/i, ''));

/** What a new CV begins with. Somebody has to be reached by it: without a mail, by the phone. */
export function startingCvConfig(profile: Pick<CvProfile, 'email' | 'phone'>): CvConfig {
  const phone = !textOf(profile.email) && textOf(profile.phone) !== '';
  return { ...defaultCvConfig, contact: { ...defaultCvConfig.contact, phone } };
}

export interface CvContactItem {
  label: string;
  url?: string | null;
}

export function buildCvContactItems(
  profile: CvProfile,
  { contact }: CvConfig,
  clean = cvLinkLabel,
): CvContactItem[] {
  const [email, phone] = [textOf(profile.email), textOf(profile.phone)];
  const links = (['linkedin', 'website'] as const).map((name) => {
    const link = contact[name] === false ? '' : textOf(profile.social_links?.[name]);
    return { label: clean(readableAddress(link)), url: linkAddress(name, link, 'worker') };
  });
  return [
    { label: contact.email ? email : '', url: `mailto:${email}` },
    { label: contact.phone ? phone : '', url: phoneLink(phone) },
    { label: contact.location ? textOf(profile.location, profile.city) : '' },
    ...links,
  ].filter(({ label }) => label);
}

export const skillLabel = (skill: CvSkill) =>
  typeof skill === 'string' ? textOf(skill) : textOf(skill.name, skill.title);

/** Of two names that compare the same the first is shown. */
export function cvSkillEntries(profile: CvProfile): CvSkill[] {
  const skills = allSkills(profile);
  const keys = skills.map((skill) => plain(skillLabel(skill)));
  return skills.filter((_, at) => keys[at] && keys.indexOf(keys[at]) === at);
}

export const cvSkillNames = (profile: CvProfile) => [
  ...new Set(allSkills(profile).map(skillLabel).filter(Boolean)),
];

export function cvSkillLevel(skill: CvSkill): { label: string; percentage?: number } {
  if (typeof skill === 'string') return { label: '' };
  const figure = Number(skill.percentage ?? skill.proficiency ?? skill.score);
  if (!Number.isFinite(figure) || figure <= 0) return { label: textOf(skill.level) };
  const percentage = Math.min(100, Math.round(figure));
  return { label: `${percentage}%`, percentage };
}
