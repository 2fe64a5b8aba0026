/*
 * Turns the evidence records of a worker's skills into two lookups: by skill, for the badges in
 * the skills list, and by source, for the skills that an experience documents. Both depend on
 * keys: skill names go through one normaliser when stored and when looked up, and an experience
 * has to build exactly the reference its evidence carries. The functions are pure and accept
 * missing fields, dropping records that yield no key. Status and counts are worked out from the
 * items together with the status already on the record.
 */
import { plain } from '#core/data/plain.ts';
import { counted } from '#core/display/format.ts';
import type { ExperienceItem } from '../page/profile.records.ts';

export interface EvidenceItem {
  type?: string | null;
  source_ref?: string | null;
  title?: string | null;
  verification_status?: string | null;
  public_note?: string | null;
}

export interface EvidencedSkill {
  skill_key?: string | null;
  skill_name?: string | null;
  evidence_status?: string | null;
  evidence?: readonly EvidenceItem[] | null;
}

/**
 * `isSuccess` is what separates "read, and there is none" from "not read yet"; empty `data` alone
 * does not tell.
 */
export interface EvidenceQuery {
  data: { skills?: readonly EvidencedSkill[] } | null;
  isSuccess: boolean;
}

/**
 * The normalised form of `EvidencedSkill`: `evidence` is never null, and the verified and
 * supported counts add up to `evidence_count`. A null status means nothing backs the skill;
 * `unproven` is set by `skillEvidenceSummary` alone.
 */
export interface SkillSummary extends EvidencedSkill {
  evidence: readonly EvidenceItem[];
  evidence_status: 'verified' | 'supported' | 'unproven' | null;
  evidence_count: number;
  verified_evidence_count: number;
  supported_evidence_count: number;
}

export interface DocumentedSkill {
  skill_name: string;
  verification_status: 'verified' | 'linked';
}

export const evidenceTypeLabels = {
  work_experience: 'Esperienza',
  portfolio: 'Portfolio',
  certification: 'Certificazione',
  education: 'Formazione',
  review: 'Recensione verificata',
  professional_reference: 'Referenza professionale',
  endorsement: 'Conferma professionale',
  practical_test: 'Prova pratica',
} as const;

/** Names of a skill that differ only in accents, case or punctuation have one key. C# is not C. */
export const skillKey = (name: string | null | undefined): string =>
  plain(name ?? '')
    .replace(/[^a-z0-9+#.]+/g, ' ')
    .trim();

/**
 * Whether two names of a skill differ only in blanks, hyphens and capitals. What others have confirmed of a
 * skill follows it then, and no further: with one letter changed it may be another skill.
 */
export const isSameSkill = (name: string | null | undefined, other: string | null | undefined) =>
  skillKey(name).replaceAll(' ', '') === skillKey(other).replaceAll(' ', '');

export const isVerified = (item: EvidenceItem) => item.verification_status === 'verified';

/**
 * Takes the stronger of two sources: the items and the status on the record. Two items of which
 * one is verified give "verified" with counts 2, 1 and 1. A record marked "supported" without
 * items stays supported, with counts of 0. The spread comes first so that the computed fields
 * replace the raw ones.
 */
function summaryOf(skill: EvidencedSkill): SkillSummary {
  const evidence = skill.evidence ?? [];
  const verified = evidence.filter(isVerified).length;
  const isProved = verified > 0 || skill.evidence_status === 'verified';
  const isSupported = evidence.length > 0 || skill.evidence_status === 'supported';
  return {
    ...skill,
    evidence,
    evidence_status: isProved ? 'verified' : isSupported ? 'supported' : null,
    evidence_count: evidence.length,
    verified_evidence_count: verified,
    supported_evidence_count: evidence.length - verified,
  };
}

export function skillEvidenceMap(skills: readonly EvidencedSkill[] = []) {
  const summaries = new Map<string, SkillSummary>();
  for (const skill of skills) {
    // The key is normalised too, so it need not be stored in that form. The name serves when
    // `skill_key` is missing or empty; a record with neither is left out, and of two records with
    // the same key the last one stays.
    const key = skillKey(skill.skill_key || skill.skill_name);
    if (key) summaries.set(key, summaryOf(skill));
  }
  return summaries;
}

/** Only the owner is told that a skill has no evidence. */
export function skillEvidenceSummary(
  summaries: ReadonlyMap<string, SkillSummary>,
  name: string,
  isOwner: boolean,
): SkillSummary | null {
  // A record may exist and still have a null status, when it has neither items nor a known status.
  // It is then treated like a skill that was not found.
  const found = summaries.get(skillKey(name));
  if (found?.evidence_status) return found;
  if (!isOwner) return null;
  // Goes through `summaryOf` to get an empty list and zero counts, then replaces the null status,
  // which would otherwise mean that there is nothing to show.
  const empty = summaryOf({ skill_key: skillKey(name), skill_name: name.trim() });
  return { ...empty, evidence_status: 'unproven' };
}

/**
 * The number counts all the items, not just the verified ones: one verified out of two reads
 * "Verificata · 2 prove".
 */
export function skillEvidenceLabel({ evidence_status, evidence_count: n }: SkillSummary): string {
  if (evidence_status === 'verified') return `Verificata · ${counted(n, 'prova', 'prove')}`;
  if (evidence_status !== 'supported') return 'Non ancora dimostrata';
  return `Con prove · ${counted(n, 'evidenza', 'evidenze')}`;
}

/** How evidence names an experience. Old ones have no id, and are known by place and title. */
export function experienceSourceRef({ id, title }: ExperienceItem, index: number): string | null {
  if (id?.trim()) return `work_experience:${id.trim()}`;
  // The reference must match the one in the evidence letter for letter. "Cuoco di linea" at index
  // 0 gives "work_experience:legacy:work_experience:0:cuoco di linea". The position is part of it,
  // so `index` must be the one the reference was made with, not that of a sorted view.
  const key = skillKey(title).slice(0, 80);
  return key ? `work_experience:legacy:work_experience:${index}:${key}` : null;
}

/**
 * Maps each experience reference to the skills it documents, to be looked up with what
 * `experienceSourceRef` returns. Skills without a name are skipped, as there would be nothing to
 * show for them.
 */
export function experienceEvidenceMap(skills: readonly EvidencedSkill[] = []) {
  const documented = new Map<string, DocumentedSkill[]>();
  for (const skill of skills) {
    const skill_name = skill.skill_name?.trim();
    if (!skill_name) continue;
    for (const item of skill.evidence ?? []) {
      const source = item.source_ref?.trim();
      if (item.type !== 'work_experience' || !source?.startsWith('work_experience:')) continue;
      const known = documented.get(source) ?? [];
      // Several items may tie one skill to the same experience; it is listed once, with the status
      // of the first item met. Names are compared by key, so "Ricérca" and "ricerca" count as one.
      if (known.some((one) => skillKey(one.skill_name) === skillKey(skill_name))) continue;
      const verification_status = isVerified(item) ? 'verified' : 'linked';
      documented.set(source, [...known, { skill_name, verification_status }]);
    }
  }
  return documented;
}
