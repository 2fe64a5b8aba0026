/*
 * Describes the evidence record and recalculates its summary from the skill rows before accepting
 * it. Each row is checked for consistent counts, then `summarizeEvidence` derives the totals from
 * the rows' statuses, and each derived figure must equal the one supplied. The counters and
 * percentages shown to the worker therefore agree with the list they come from.
 */
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  nullable,
  oneOf,
  text,
  timestamp,
  wholeList,
} from '#core/data/exact.ts';
import { no, percentOf, yes } from '../figures/figures.records.ts';

/**
 * A skill row may name just these sources, and `coverage` must list them all. The pending types
 * below are declared apart, so a row that names one of those is refused.
 */
export const evidenceSourceTypes = [
  'work_experience',
  'portfolio',
  'certification',
  'education',
  'practical_test',
] as const;
export const pendingSourceTypes = ['review', 'professional_reference', 'endorsement'] as const;

/**
 * Demands each given value exactly once, in any order: the length is fixed to that of `values` and
 * repeats are refused, so nothing can be left out.
 */
const allOf = <const V extends readonly string[]>(values: V) =>
  distinct(wholeList(oneOf(...values), values.length, values.length));
const explanation = text(0, 1000);

/**
 * The three partial counts may overlap, so each is held against the total on its own, not their
 * sum. With 3 proofs, 2 verified and 3 public are fine, while 4 public are refused.
 */
const skill = also(
  exact({
    skill_key: text(0, 180),
    skill_name: text(0, 120),
    category: nullable(text(0, 120)),
    evidence_status: oneOf('verified', 'supported', 'unproven'),
    evidence_count: count,
    verified_evidence_count: count,
    matching_evidence_count: count,
    public_evidence_count: count,
    source_types: wholeList(oneOf(...evidenceSourceTypes)),
  }),
  (row) =>
    Math.max(row.verified_evidence_count, row.matching_evidence_count, row.public_evidence_count) <=
    row.evidence_count,
);
export type SkillEvidenceRow = Checked<typeof skill>;

/**
 * Of 10 skills with 2 verified and 3 supported, 5 have evidence, giving 50 and 20 percent. With no
 * skills, `percentOf` may yield null, and `?? 0` keeps the figure a number, as the summary
 * requires.
 */
export function summarizeEvidence(skills: readonly SkillEvidenceRow[]) {
  const counted = (status: SkillEvidenceRow['evidence_status']) =>
    skills.filter((row) => row.evidence_status === status).length;
  const [verified, supported] = [counted('verified'), counted('supported')];
  return {
    total_skills: skills.length,
    skills_with_evidence: verified + supported,
    verified_skills: verified,
    supported_skills: supported,
    unproven_skills: counted('unproven'),
    evidence_coverage_percent: percentOf(verified + supported, skills.length) ?? 0,
    verified_coverage_percent: percentOf(verified, skills.length) ?? 0,
  };
}

/**
 * Skill keys must be distinct, or a repeated skill would be counted twice in the totals. The final
 * check goes through the names that `summarizeEvidence` returns, so a figure added to the summary
 * shape must be returned there too, or it goes unchecked.
 */
export const evidenceAnalytics = also(
  exact({
    ok: yes,
    worker_profile_id: text(1),
    generated_at: timestamp,
    summary: exact({
      total_skills: count,
      skills_with_evidence: count,
      verified_skills: count,
      supported_skills: count,
      unproven_skills: count,
      evidence_coverage_percent: count,
      verified_coverage_percent: count,
    }),
    skills: distinct(wholeList(skill), (row) => row.skill_key),
    coverage: exact({
      complete: no,
      included_source_types: allOf(evidenceSourceTypes),
      pending_source_types: allOf(pendingSourceTypes),
    }),
    methodology: exact({
      evidence_coverage_percent: explanation,
      verified_coverage_percent: explanation,
      ranking_effect: explanation,
    }),
  }),
  ({ summary, skills }) =>
    Object.entries(summarizeEvidence(skills)).every(
      ([name, figure]) => summary[name as keyof typeof summary] === figure,
    ),
);

/** How many declared skills carry proofs. */
export type EvidenceAnalytics = Checked<typeof evidenceAnalytics>;
