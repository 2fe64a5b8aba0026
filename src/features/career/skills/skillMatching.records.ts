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

/** One line of at most `max` characters. */
const line = (max: number, min = 0) => text(min, max, /^[^\p{Cc}]*$/u);
const name = also(line(120, 1), (value) => value.trim() !== '');
const level = nullable(line(40));

const named = <T extends { name: string }>(item: Rule<T>, max: number) =>
  also(
    list(item, max),
    (items) => new Set(items.map((one) => one.name.toLowerCase())).size === items.length,
  );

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
type SkillMatchingReport = Checked<typeof report>;

export function validateSkillMatching(value: unknown, scope: ScopeRef): SkillMatchingReport {
  const isTheirs = scope.context_type === 'worker' && report(value);
  if (!isTheirs || value.context_id !== scope.context_id) throw codeError('INVALID_SKILL_MATCHING');
  return structuredClone(value);
}
