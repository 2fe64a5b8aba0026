/*
 * Reduces a worker's analytics to the report that the skill views need, and checks it.
 * toSkillMatching copies the chosen fields and ends in validateSkillMatching, which also checks
 * saved copies, so fresh and stored reports meet the same rule. That rule covers sizes, unique
 * names and whether the numbers agree.
 */
import { codeError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  count,
  exact,
  flag,
  integer,
  list,
  nullable,
  oneOf,
  type Rule,
  text,
  timestamp,
} from '#core/data/exact.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import type { WorkerAnalytics } from '../analytics/analytics.records.ts';

/** One line of at most `max` characters. */
const line = (max: number, min = 0) => text(min, max, /^[^\p{Cc}]*$/u);
/**
 * The length alone would admit a name made of spaces. Trimming is just for the test; the name
 * keeps its outer spaces.
 */
const name = also(line(120, 1), (value) => value.trim() !== '');
const level = nullable(line(40));

/**
 * Upper and lower case do not tell names apart: 'React' and 'react' make a set of one for two
 * items, so the list fails. The views depend on this for their row keys.
 */
const named = <T extends { name: string }>(item: Rule<T>, max: number) =>
  also(
    list(item, max),
    (items) => new Set(items.map((one) => one.name.toLowerCase())).size === items.length,
  );

/**
 * With 200 jobs and 40 analyzed, truncated may be true and no skill may count more than 40
 * announcements; with 150 jobs truncated must be false. Coverage must add up, as 5 + 2 + 3 = 10.
 * It is not compared with the lengths of the lists, which are capped at 8, 6 and 6.
 */
const report = also(
  exact({
    ok: oneOf(true),
    context_type: oneOf('worker'),
    context_id: text(1),
    generated_at: timestamp,
    skills: named(exact({ name, level }), 200),
    sample: exact({
      jobs: integer(0, 200),
      analyzed: count,
      truncated: flag,
      lists_truncated: flag,
    }),
    coverage: exact({ total: count, satisfied: count, partial: count, missing: count }),
    missing: named(exact({ name, reason: line(400), count, level }), 8),
    gaps: named(exact({ name, count, current: level, required: level }), 6),
    strengths: named(exact({ name, count }), 6),
  }),
  ({ sample, coverage, missing, gaps, strengths }) =>
    sample.analyzed <= sample.jobs &&
    (!sample.truncated || sample.jobs === 200) &&
    coverage.total === coverage.satisfied + coverage.partial + coverage.missing &&
    [...missing, ...gaps, ...strengths].every((skill) => skill.count <= sample.analyzed),
);

/** How a worker's skills compare with what announcements ask for. */
export type SkillMatchingReport = Checked<typeof report>;

/**
 * The report must be for a worker and carry the id of the scope that is asking. The clone gives
 * the caller its own copy, so later changes to the input do not reach it.
 */
export function validateSkillMatching(value: unknown, scope: ScopeRef): SkillMatchingReport {
  const isTheirs = scope.context_type === 'worker' && report(value);
  if (!isTheirs || value.context_id !== scope.context_id) throw codeError('INVALID_SKILL_MATCHING');
  return structuredClone(value);
}

export function toSkillMatching(analytics: WorkerAnalytics, scope: ScopeRef): SkillMatchingReport {
  const { context_type, context_id, generated_at, skill_gap: gap } = analytics;
  // Analytics without this section is an error and not an empty report, which would look like a
  // worker with no skills.
  if (!gap) throw codeError('INVALID_SKILL_MATCHING');
  const { total_requirements: total, satisfied, partial, missing } = gap.coverage;
  const demand = (skill: { name: string; demand_count: number }) => ({
    name: skill.name,
    count: skill.demand_count,
  });
  // Fields are named one by one, so other analytics data stays out of the report and of its saved
  // copy.
  const reduced: SkillMatchingReport = {
    ok: true,
    context_type,
    context_id,
    generated_at,
    skills: gap.current_skills.map((skill) => ({ name: skill.name, level: skill.level })),
    sample: {
      jobs: gap.sampled_open_jobs_count,
      analyzed: gap.analyzed_jobs_count,
      truncated: gap.sample_truncated,
      lists_truncated: gap.lists_truncated,
    },
    coverage: { total, satisfied, partial, missing },
    missing: gap.missing_skills.map((skill) => ({
      ...demand(skill),
      reason: skill.reason,
      level: skill.required_level,
    })),
    gaps: gap.level_gaps.map((skill) => ({
      ...demand(skill),
      current: skill.current_level,
      required: skill.required_level,
    })),
    strengths: gap.strengths.map(demand),
  };
  // Analytics that belong to another worker pass through the mapping and are refused here.
  return validateSkillMatching(reduced, scope);
}
