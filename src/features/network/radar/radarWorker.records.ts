/*
 * Defines what a worker, a focus, evidence and a comparison must look like in a Radar reply, and
 * derives their types from those rules. Shape comes first and agreement second: `checkRadarWorker`
 * checks the worker and any evidence, then `checkRadarComparison` recomputes each skill's evidence
 * status and refuses a comparison that says otherwise. The second step trusts the worker it gets,
 * so it has to run after the first. Failures throw an error with a code of their own.
 */
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  exact,
  having,
  list,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { createBackendError } from '#core/data/errors.ts';
import { plain } from '#core/data/plain.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';

/* A worker as the Talent Radar shows them to a company, and what they are compared with. */

export const focusType = oneOf('need', 'job', 'project');
/**
 * The revision is part of the identity, so an edited opportunity no longer matches a comparison
 * made before the edit. `focusKey` leaves it out on purpose for lists.
 */
export const focusIdentity = having({ type: focusType, id: text(1), revision: text(1) });
export type FocusIdentity = Checked<typeof focusIdentity>;

export const radarFocus = having({
  type: focusType,
  id: text(1),
  revision: text(1),
  opportunity_scope: opportunityScope,
  title: text(),
  categories: list(anything),
  requirements: list(anything),
});
export type RadarFocus = Checked<typeof radarFocus>;

type MaybeFocus = FocusIdentity | null | undefined;

/**
 * Copies the three members in a fixed order and drops the rest. That lets `sameRadarFocus` compare
 * JSON strings, whatever the key order or extra members of its arguments, and makes null equal to
 * undefined.
 */
export const radarFocusIdentity = (focus: MaybeFocus): FocusIdentity | null =>
  focus ? { type: focus.type, id: focus.id, revision: focus.revision } : null;

export const sameRadarFocus = (one: MaybeFocus, other: MaybeFocus) =>
  JSON.stringify(radarFocusIdentity(one)) === JSON.stringify(radarFocusIdentity(other));

/** The same for all revisions of one opportunity. */
export const focusKey = ({ type, id }: Pick<FocusIdentity, 'type' | 'id'>) => `${type}:${id}`;

export const checkRadarFocus = (focus: unknown, path: RadarPath): RadarFocus =>
  checkReply(
    also(radarFocus, (one) => one.opportunity_scope === path),
    focus,
    'INVALID_RADAR_FOCUS',
  );

const evidenceStatus = oneOf('supported', 'verified');
/**
 * Status and basis must agree.
 */
const evidenceSource = also(
  exact({
    type: oneOf('work_experience', 'portfolio', 'certification', 'education', 'practical_test'),
    title: text(0, 160),
    status: evidenceStatus,
    verification_basis: oneOf(null, 'human_test', 'admin_review'),
  }),
  ({ type, status, verification_basis }) => {
    // A verified practical test needs 'human_test' and any other verified type needs
    // 'admin_review', so a verified portfolio with 'human_test' fails. A supported source must
    // have null, since nobody has verified it.
    const verifiedBy = type === 'practical_test' ? 'human_test' : 'admin_review';
    return verification_basis === (status === 'verified' ? verifiedBy : null);
  },
);
export type EvidenceSource = Checked<typeof evidenceSource>;

/**
 * The skill's status has to follow from its sources: 'verified' exactly when at least one source
 * is. Three supported sources cannot add up to a verified skill, and one verified source cannot be
 * reported as merely supported.
 */
const evidencedSkill = also(
  exact({ name: text(), status: evidenceStatus, sources: wholeList(evidenceSource, 5, 1) }),
  ({ status, sources }) =>
    (status === 'verified') === sources.some((source) => source.status === 'verified'),
);
const radarEvidence = exact({
  state: oneOf('available', 'unavailable'),
  skills: distinct(wholeList(evidencedSkill, 50), ({ name }) => name),
});
export type RadarEvidence = Checked<typeof radarEvidence>;

/**
 * Members ruled by `anything` are not vouched for here. `evidence_status` is settled in
 * `checkRadarComparison` for skills; code that shows the others must cope with whatever value
 * arrives.
 */
const criterion = having({
  kind: oneOf('categories', 'location', 'skill'),
  label: text(),
  status: oneOf('unknown', 'same', 'different', 'declared', 'declared_at_least', 'declared_below'),
  evidence_status: optional(anything),
  expected: optional(anything),
  actual: optional(anything),
  mandatory: optional(anything),
  evidence_required: optional(anything),
});
export type RadarCriterion = Checked<typeof criterion>;
const radarComparison = having({ focus: focusIdentity, criteria: wholeList(criterion, 132) });
export type RadarComparison = Checked<typeof radarComparison>;

export const radarWorker = having({
  id: text(1),
  context_type: oneOf('worker'),
  context_id: text(1),
  opportunity_scope: opportunityScope,
  full_name: text(),
  avatar_asset_id: maybe(text()),
  available: oneOf(true),
  categories: wholeList(text()),
  technical_skills: wholeList(having({ name: text(), level: nullable(text()) })),
  job_title: optional(anything),
  location: optional(anything),
});
/**
 * These two lie outside the `radarWorker` rule and have checks of their own, so having passed that
 * rule says nothing about them.
 */
export type RadarWorker = Checked<typeof radarWorker> & {
  evidence?: RadarEvidence;
  comparison?: RadarComparison;
};

/**
 * Without an `id` the first test compares the worker with itself and passes, which suits a page,
 * where no particular worker was asked for. On a path other than 'career' the job title must be
 * null and the skills empty, so career details cannot slip into a Flash reply.
 */
export function checkRadarWorker(value: unknown, path: RadarPath, id?: string | null): RadarWorker {
  const rule = also(
    radarWorker,
    (one) =>
      one.id === (id ?? one.id) &&
      one.context_id === one.id &&
      one.opportunity_scope === path &&
      (path === 'career' || (one.job_title === null && one.technical_skills.length === 0)),
  );
  const worker = checkReply(rule, value, 'INVALID_RADAR_WORKER');
  // Presence counts, not value: a worker without the key passes, while `evidence: null` is checked
  // and fails.
  if ('evidence' in worker) checkRadarEvidence(worker as RadarWorker);
  return worker;
}

/**
 * Available evidence is allowed on the career path alone, and each skill in it must match exactly
 * one declared skill by its exact name. Unavailable evidence must list no skills, so nothing is
 * disclosed by accident.
 */
export function checkRadarEvidence(worker: RadarWorker): RadarEvidence {
  const isDeclaredOnce = ({ name }: { name: string }) =>
    worker.technical_skills.filter((skill) => skill.name === name).length === 1;
  const rule = also(radarEvidence, ({ state, skills }) =>
    state === 'available'
      ? worker.opportunity_scope === 'career' && skills.every(isDeclaredOnce)
      : skills.length === 0,
  );
  return checkReply(rule, worker.evidence, 'INVALID_RADAR_EVIDENCE');
}

/** The declared skill that a requirement means; none when two could be meant. */
export function declaredSkill({ technical_skills }: RadarWorker, label: string) {
  // Both sides pass through `plain`, so the label ' haccp ' finds 'HACCP'. If 'HACCP' and 'haccp'
  // are both declared, two match and the result is undefined.
  const found = technical_skills.filter(({ name }) => plain(name) === plain(label));
  return found.length === 1 ? found[0] : undefined;
}

/**
 * Goes from the requirement's label to the declared skill, and from its exact name to the
 * evidence. ' haccp ' leads to 'HACCP' and then to that entry's status. A label with no single
 * match, or a skill without evidence, ends as 'unknown'.
 */
export function radarSkillEvidenceStatus(worker: RadarWorker, label: string) {
  const { opportunity_scope, evidence } = worker;
  if (opportunity_scope !== 'career' || evidence?.state !== 'available') return 'unknown';
  const declared = declaredSkill(worker, label);
  return evidence.skills.find(({ name }) => name === declared?.name)?.status ?? 'unknown';
}

/**
 * Focus and comparison must come together: a comparison nobody asked for throws, and so does a
 * missing one when a focus was sent.
 */
export function checkRadarComparison(worker: RadarWorker, focus: MaybeFocus): RadarWorker {
  if (!focus) {
    if (worker.comparison) throw createBackendError(503, 'UNEXPECTED_RADAR_COMPARISON');
    return worker;
  }
  // Criteria on categories and location pass as they are. A skill must repeat the status worked
  // out from the worker's evidence, and off the career path its comparison must stay 'unknown',
  // because no skills are shared there.
  const isSound = ({ kind, label, status, evidence_status }: RadarCriterion) =>
    kind !== 'skill' ||
    (evidence_status === radarSkillEvidenceStatus(worker, label) &&
      (worker.opportunity_scope === 'career' || status === 'unknown'));
  const rule = also(
    radarComparison,
    (one) => sameRadarFocus(one.focus, focus) && one.criteria.every(isSound),
  );
  checkReply(rule, worker.comparison, 'INVALID_RADAR_COMPARISON');
  return worker;
}
