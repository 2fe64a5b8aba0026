/*
 * Defines what a skill gap record may contain and tests that its numbers agree with each other.
 * After the shape, `fitsSample` relates the job counts and per-skill demand to the sample, and
 * `addsUp` relates the requirement counts to their percentages. Both must pass, so views can print
 * shares and totals without recalculating them.
 */
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  flag,
  list,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { emptyList, no, none, percentOf } from '../figures/figures.records.ts';

/**
 * Also serves as the sole accepted `sample_limit`, and as the count a truncated sample must have
 * reached.
 */
export const sampleLimit = 200;
/** From the lowest to the highest. */
export const skillLevels = ['base', 'intermedio', 'avanzato', 'esperto'] as const;

const name = text(0, 120);
const share = nullable(count);
const declaredLevel = nullable(text(0, 40));
const required_level = oneOf(null, ...skillLevels);
const priority = oneOf('high', 'medium', 'low');
/**
 * Spread into missing skills, level gaps and strengths, so that `fitsSample` can run one demand
 * check over all three lists.
 */
const demand = { name, demand_count: count };

const shape = exact({
  market_scope: oneOf('visible_career_sample'),
  alignment_band: none,
  confidence: none,
  analyzed_jobs_count: count,
  structured_jobs_count: count,
  sampled_open_jobs_count: count,
  sample_limit: oneOf(sampleLimit),
  sample_truncated: flag,
  lists_truncated: flag,
  coverage: exact({
    total_requirements: count,
    satisfied: count,
    partial: count,
    missing: count,
    satisfied_percent: share,
    partial_percent: share,
  }),
  market_alignment: share,
  methodology: exact({
    version: oneOf('native_declared_skill_sample'),
    definition: text(0, 1000),
    arbitrary_weights: no,
    social_activity_weight: oneOf(0),
    ranking_effect: oneOf('none'),
  }),
  current_skills: distinct(
    wholeList(
      exact({
        key: text(0, 180),
        name,
        category: nullable(name),
        level: declaredLevel,
        verified: no,
        origin: oneOf('profile', 'legacy'),
      }),
    ),
    ({ key }) => key,
  ),
  missing_skills: list(
    exact({
      ...demand,
      demand_share: share,
      mandatory_count: count,
      required_level,
      priority,
      reason: text(0, 400),
    }),
    8,
  ),
  level_gaps: list(exact({ ...demand, current_level: declaredLevel, required_level, priority }), 6),
  strengths: list(exact({ ...demand, demand_share: share, verified: no }), 6),
  top_market_skills: emptyList,
});

/** Declared skills beside what a sample of visible Career jobs asks for. */
export type SkillGap = Checked<typeof shape>;

/**
 * Demand counts jobs, so none can exceed the number analysed, nor can the jobs that make a skill
 * mandatory exceed those asking for it. A truncated sample must hold exactly 200 jobs; 150 marked
 * as truncated is refused. Level gaps skip the share check because they carry no `demand_share`.
 */
function fitsSample(gap: SkillGap): boolean {
  const { analyzed_jobs_count: analyzed, sampled_open_jobs_count: sampled } = gap;
  const { missing_skills, level_gaps, strengths } = gap;
  return (
    gap.structured_jobs_count === analyzed &&
    analyzed <= sampled &&
    (gap.sample_truncated ? sampled === sampleLimit : sampled <= sampleLimit) &&
    [...missing_skills, ...level_gaps, ...strengths].every((one) => one.demand_count <= analyzed) &&
    [...missing_skills, ...strengths].every(
      (one) => one.demand_share === percentOf(one.demand_count, analyzed),
    ) &&
    missing_skills.every((one) => one.mandatory_count <= one.demand_count)
  );
}

/**
 * Each requirement falls into one of three groups: 6 satisfied, 3 partial and 1 missing must total
 * 10, with an alignment of 60 and a partial share of 30. Alignment and `satisfied_percent` are the
 * same figure under two names, so they have to match, null included.
 */
function addsUp({ coverage, market_alignment }: SkillGap): boolean {
  const { total_requirements: total, satisfied, partial, missing } = coverage;
  return (
    satisfied + partial + missing === total &&
    market_alignment === percentOf(satisfied, total) &&
    coverage.satisfied_percent === market_alignment &&
    coverage.partial_percent === percentOf(partial, total)
  );
}

export const validateSkillGap = also(shape, (gap) => fitsSample(gap) && addsUp(gap));
