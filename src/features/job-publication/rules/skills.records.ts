import { plain } from '#core/data/plain.ts';
import { splitWords } from '#core/data/writtenLists.ts';

export const maxRequiredSkills = 12;

export interface RequiredSkill {
  skill_name: string;
  required_level: string;
  is_mandatory: boolean;
  learnable_on_job: boolean;
}

/** Older jobs hold plain names, or rows with members missing. */
export type StoredSkill = string | { [K in keyof RequiredSkill]?: RequiredSkill[K] | null };

export const longestSkill = 120;

/** The names in a text with commas, each once, in the spelling that came first. */
export function skillNames(text: string | null | undefined): string[] {
  const names = new Map<string, string>();
  for (const name of splitWords(text ?? '')) {
    if (!names.has(plain(name))) names.set(plain(name), name);
  }
  return [...names.values()];
}

/** What the backend takes of an older list. */
export const parseSkillList = (text: string | null | undefined): string[] =>
  skillNames(text)
    .slice(0, maxRequiredSkills)
    .map((name) => name.slice(0, longestSkill));

/** Of the longest name in a text with commas. */
export const skillLength = (text: string): number =>
  Math.max(0, ...skillNames(text).map(({ length }) => length));

/** "Lavoro di squadra" gives #LavoroDiSquadra. */
export const skillHashtag = (name: string) =>
  `#${name.trim().replace(/(?:^|\s+)(\S)/gu, (_, first: string) => first.toLocaleUpperCase('it'))}`;

/** A skill that an edit keeps also keeps its level and flags, which the form does not show. */
export function toRequiredSkills(
  names: readonly string[],
  earlier: readonly StoredSkill[] | null | undefined,
  experienceRequirement: unknown,
): RequiredSkill[] {
  const required = experienceRequirement === 'required';
  const rows = (earlier ?? []).filter((row) => typeof row !== 'string');
  return names.map((name) => {
    const row = rows.find(({ skill_name }) => plain(skill_name ?? '') === plain(name));
    return {
      skill_name: name,
      required_level: row?.required_level || 'base',
      is_mandatory: row?.is_mandatory ?? required,
      learnable_on_job: row?.learnable_on_job ?? !required,
    };
  });
}
