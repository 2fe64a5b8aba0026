/*
 * Compares the skills a worker declares with the requirements of a sample of open Career jobs.
 * Names are reduced to keys first, so that spelling variants meet, and each requirement then gets
 * a verdict: satisfied, partial or missing. `ranked` gathers the verdicts by skill into the lists
 * of strengths, level gaps and missing skills, while the coverage figures count single
 * requirements. Sectors help to meet a requirement but are not reported as skills of the worker.
 */
import { plain } from '#core/data/plain.ts';
import { counted } from '#core/display/format.ts';
import {
  sampleLimit,
  type SkillGap,
  skillLevels,
} from '#features/career/analytics/skillGap.records.ts';
import { percentOf } from '#features/career/figures/figures.records.ts';
import type { Database } from '../../core/database.ts';
import type { Moment } from '../jobs/announcements.ts';
import { allOpenJobs } from '../jobs/search.ts';
import { jobOpportunity, type Requirement } from '../radar/opportunities.ts';
import { profileDetails } from '../workers/profiles.ts';

const maxSkills = 200;

/**
 * Line breaks, tabs and control characters become one space, so " Team \n work " gives "Team
 * work". Null gives an empty text.
 */
const oneLine = (text: string | null | undefined, max: number) =>
  (text ?? '')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim()
    .slice(0, max);

/** "Excel" and "excel" are one skill; "C++" and "C#" are two. */
const skillKey = (name: string | null | undefined) => plain(oneLine(name, 120)).slice(0, 180);

/**
 * The first of several equal keys wins, with its level and spelling, and names that leave no key
 * are dropped. Order is kept, which `withSectors` and the limit in `declaredSkills` rely on.
 */
function eachOnce<T extends { name?: string | null }>(skills: readonly T[]) {
  const byKey = new Map<string, T & { key: string; name: string }>();
  for (const skill of skills) {
    const key = skillKey(skill.name);
    if (key && !byKey.has(key)) byKey.set(key, { ...skill, key, name: oneLine(skill.name, 120) });
  }
  return [...byKey.values()];
}

/**
 * The limit applies after duplicates are removed, so repeated names do not use up places. Blank
 * categories and levels become null.
 */
export const declaredSkills = (db: Database, workerId: string) =>
  eachOnce(profileDetails(db, workerId)!.technical_skills)
    .slice(0, maxSkills)
    .map(({ key, name, category, level }) => ({
      ...{ key, name },
      category: oneLine(category, 120) || null,
      level: oneLine(level, 40) || null,
    }));

/** Sectors count too, as on the CV: no carpenter is told that "Falegnameria" is missing. */
function withSectors(db: Database, workerId: string, skills: ReturnType<typeof declaredSkills>) {
  const { categories } = profileDetails(db, workerId)!;
  // Placed after the skills, so a declared skill with the same key keeps its level. A sector has
  // none, and gives only a partial match where a known level is required.
  const sectors = categories.map((name) => ({ name, category: null, level: null }));
  return eachOnce([...skills, ...sectors]);
}

/** -1 for no level, and for one that cannot be compared. */
const rankOf = (level?: string | null) => skillLevels.findIndex((one) => one === skillKey(level));

type Verdict = 'satisfied' | 'partial' | 'missing';
type Demand = Requirement & { key: string; verdict: Verdict; current_level: string | null };

/** The skills with this verdict, those that most jobs ask for first. */
function ranked(demands: readonly Demand[], verdict: Verdict, jobs: number) {
  // Each job contributes a key at most once, thanks to `eachOnce`, so the size of a group is the
  // number of jobs that ask for the skill.
  const bySkill = Map.groupBy(
    demands.filter((demand) => demand.verdict === verdict),
    ({ key }) => key,
  );
  // The first requirement in the group gives the displayed name. Equal demand is settled by the
  // number of mandatory requests, then by name in Italian order.
  return [...bySkill.values()]
    .map((asked) => {
      // Not null here: a demand exists only if some job has requirements, so `jobs` is at least 1.
      const share = percentOf(asked.length, jobs)!;
      // The highest level asked for by any job, with `skillLevels` read from low to high. If none
      // names a known level this is -1, which finds no entry and becomes null.
      const highest = Math.max(...asked.map((one) => rankOf(one.required_level)));
      return {
        name: asked[0]!.name,
        current_level: asked[0]!.current_level,
        demand_count: asked.length,
        demand_share: share,
        mandatory_count: asked.filter((one) => one.mandatory).length,
        required_level: skillLevels[highest] ?? null,
        priority: priorityOf(share),
      };
    })
    .toSorted(
      (one, other) =>
        other.demand_count - one.demand_count ||
        other.mandatory_count - one.mandatory_count ||
        one.name.localeCompare(other.name, 'it'),
    );
}

/**
 * Takes a percentage: 30 is already high, 29 is medium, 15 is still medium and 14 is low.
 */
function priorityOf(share: number): 'high' | 'medium' | 'low' {
  if (share >= 30) return 'high';
  return share >= 15 ? 'medium' : 'low';
}

/** Declared skills beside the requirements of the newest Career jobs that the worker can see. */
export function skillGapOf(moment: Moment, workerId: string): SkillGap {
  const skills = declaredSkills(moment.db, workerId);
  const compared = withSectors(moment.db, workerId, skills);
  // The worker's own announcements are left out, since they say nothing of what others ask for.
  const visible = allOpenJobs(moment, workerId).filter(
    (job) => job.opportunity_scope === 'career' && job.author_id !== workerId,
  );
  const sample = visible.slice(0, sampleLimit);
  const asked = sample.map((job) => eachOnce(jobOpportunity(job).requirements));
  // Jobs without requirements do not count in the shares: with 20 sampled and 12 that list any, a
  // skill asked for by 3 is measured against 12.
  const jobs = asked.filter((requirements) => requirements.length > 0).length;

  const demands = asked.flat().map((wanted): Demand => {
    const own = compared.find(({ key }) => key === wanted.key);
    if (!own) return { ...wanted, verdict: 'missing', current_level: null };
    // A requirement with no known level ranks -1, so having the skill at all is enough. A skill
    // without a level, against a known required one, is only partial.
    const isEnough = rankOf(own.level) >= rankOf(wanted.required_level);
    return { ...wanted, verdict: isEnough ? 'satisfied' : 'partial', current_level: own.level };
  });
  const total = (verdict: Verdict) => demands.filter((one) => one.verdict === verdict).length;
  // Counts requirements, not distinct skills: one skill asked for by three jobs weighs three
  // times. Partial matches add nothing.
  const alignment = percentOf(total('satisfied'), demands.length);
  const missing = ranked(demands, 'missing', jobs);
  const gaps = ranked(demands, 'partial', jobs);
  // Removes strengths that were met only through a sector, which the worker never listed as a
  // skill.
  const isDeclared = ({ name }: { name: string }) =>
    skills.some(({ key }) => key === skillKey(name));
  const strengths = ranked(demands, 'satisfied', jobs).filter(isDeclared);

  // The lists are cut here to 8, 6 and 6 entries, and `lists_truncated` compares the same limits,
  // so both must change together. Coverage is computed before the cut and is not affected by it.
  return {
    market_scope: 'visible_career_sample',
    alignment_band: null,
    confidence: null,
    analyzed_jobs_count: jobs,
    structured_jobs_count: jobs,
    sampled_open_jobs_count: sample.length,
    sample_limit: sampleLimit,
    sample_truncated: visible.length > sample.length,
    lists_truncated: missing.length > 8 || gaps.length > 6 || strengths.length > 6,
    coverage: {
      total_requirements: demands.length,
      satisfied: total('satisfied'),
      partial: total('partial'),
      missing: total('missing'),
      satisfied_percent: alignment,
      partial_percent: percentOf(total('partial'), demands.length),
    },
    market_alignment: alignment,
    methodology: {
      version: 'native_declared_skill_sample',
      definition:
        'Quota dei requisiti del campione che le tue competenze dichiarate soddisfano, livello compreso.',
      arbitrary_weights: false,
      social_activity_weight: 0,
      ranking_effect: 'none',
    },
    current_skills: skills.map((skill) => ({ ...skill, verified: false, origin: 'profile' })),
    missing_skills: missing.slice(0, 8).map(({ current_level: _none, ...skill }) => ({
      ...skill,
      reason: `Richiesta in ${counted(skill.demand_count, 'annuncio', 'annunci')} su ${jobs}, non indicata nel profilo.`,
    })),
    level_gaps: gaps
      .slice(0, 6)
      .map(({ demand_share: _share, mandatory_count: _mandatory, ...skill }) => skill),
    strengths: strengths.slice(0, 6).map(({ name, demand_count, demand_share }) => ({
      ...{ name, demand_count, demand_share },
      verified: false,
    })),
    top_market_skills: [],
  };
}
