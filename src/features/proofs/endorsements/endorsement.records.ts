/*
 * Describes what an endorsement, a list of them and a receipt must look like, and checks that a
 * list answers the question that was asked. The rules for shape come first, and the types are
 * derived from them, so the two change together. endorsementListFor then adds what shape alone
 * cannot tell: the asking context, the mode, the worker, and whether each row belongs in that
 * list.
 */
import {
  also,
  type Checked,
  contextType,
  distinct,
  flag,
  having,
  integer,
  maybe,
  nullable,
  oneOf,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { isLeftOut } from '../workflow/workflow.records.ts';

export const invalidEndorsementReceipt = 'INVALID_ENDORSEMENT_RECEIPT';

export const endorsementStatuses = ['pending', 'approved', 'rejected', 'revoked'] as const;
export type EndorsementStatus = (typeof endorsementStatuses)[number];
export const endorsementStatusLabels: Record<EndorsementStatus, string> = {
  pending: 'Da valutare',
  approved: 'Accettata',
  rejected: 'Rifiutata',
  revoked: 'Ritirata',
};

export const endorsementMode = oneOf(
  'list_target',
  'list_incoming',
  'list_authored',
  'list_public',
);
export type EndorsementMode = Checked<typeof endorsementMode>;

const isEndorsementId = text(1, 120, /^[A-Za-z0-9_-]+$/);
export const endorsementComment = text(0, 1000);

/**
 * Kept apart from the rule built on it, because the check on authored rows also needs the bare
 * names of the fields.
 */
const members = {
  id: isEndorsementId,
  revision: integer(1),
  worker_profile_id: isEndorsementId,
  skill_key: text(),
  comment: endorsementComment,
  status: oneOf(...endorsementStatuses),
  is_public: flag,
  skill_name: nullable(text()),
  /** The worker still declares the skill. */
  skill_current: flag,
  /** The connection still stands. */
  is_verified_relationship: flag,
  verified_work: oneOf(false),
  independent_skill_verification: oneOf(false),
  author: having({
    context_type: contextType,
    context_id: isEndorsementId,
    name: text(),
    avatar: maybe(text()),
  }),
  updated_at: text(),
};
const endorsementKeys = Object.keys(members);

/**
 * Only an approved endorsement may be public: a pending, rejected or revoked row with is_public
 * true does not pass.
 */
const isSkillEndorsement = also(
  having(members),
  ({ is_public, status }) => !is_public || status === 'approved',
);
export type SkillEndorsement = Checked<typeof isSkillEndorsement>;

/** One that was rejected or withdrawn makes room for the next. */
export const isStanding = ({ status }: Pick<SkillEndorsement, 'status'>) =>
  status === 'pending' || status === 'approved';

/** Only then may it be accepted or shown. */
export const hasItsSource = (one: SkillEndorsement) =>
  one.skill_current && one.is_verified_relationship;

const declaredSkill = having({ skill_key: text(1), skill_name: text(1), verified: oneOf(false) });

export const endorsementList = having({
  ok: oneOf(true),
  source_scope: oneOf('connections'),
  context: having({ context_type: contextType, context_id: text(1) }),
  worker_profile_id: nullable(text(1)),
  mode: endorsementMode,
  skills: distinct(wholeList(declaredSkill, 80), ({ skill_key }) => skill_key),
  endorsements: distinct(wholeList(isSkillEndorsement, 1000), ({ id }) => id),
  coverage: having({
    connections: oneOf(true),
    agreements: oneOf(false),
    matching: oneOf(false),
    skill_evidence: oneOf(false),
    push_notifications: oneOf(false),
  }),
});
export type EndorsementList = Checked<typeof endorsementList>;

/**
 * The inherited context is the one that asks; worker_profile_id names whose endorsements are
 * meant. An authored list spans several workers and leaves it out.
 */
export interface EndorsementQuestion extends ProfileTarget {
  action: EndorsementMode;
  worker_profile_id?: string;
  preview_as_visitor?: boolean;
}

function belongsIn(asked: EndorsementQuestion, row: SkillEndorsement): boolean {
  const isMine = isSameContext(row.author, asked);
  const isOfWorker = row.worker_profile_id === asked.worker_profile_id;
  switch (asked.action) {
    case 'list_target':
      // The sender sees only its own endorsements of this worker, not those written by others.
      return isOfWorker && isMine;
    case 'list_incoming':
      return isOfWorker;
    case 'list_public':
      return (
        isOfWorker &&
        row.is_public &&
        hasItsSource(row) &&
        Boolean(row.skill_name) &&
        isLeftOut(row.author.avatar)
      );
    // It is read without a connection, so it may tell nothing of the worker as they are now.
    case 'list_authored':
      // The name must be null and both flags false, whatever the real state is, so hasItsSource is
      // false for such rows and says nothing about the source. A top-level field beyond the known
      // ones also fails the row.
      return (
        isMine &&
        row.skill_name === null &&
        !row.skill_current &&
        !row.is_verified_relationship &&
        isLeftOut(row.author.avatar) &&
        Object.keys(row).every((key) => endorsementKeys.includes(key))
      );
  }
}

/**
 * A question without a worker expects null in the reply, not a missing match. Skills may come only
 * with list_target and list_incoming. A single row that does not belong fails the entire reply,
 * while an empty list passes.
 */
export const endorsementListFor = (asked: EndorsementQuestion): Rule<EndorsementList> =>
  also(
    endorsementList,
    ({ context, mode, worker_profile_id, skills, endorsements }) =>
      isSameContext(context, asked) &&
      mode === asked.action &&
      worker_profile_id === (asked.worker_profile_id ?? null) &&
      (skills.length === 0 || mode === 'list_target' || mode === 'list_incoming') &&
      endorsements.every((row) => belongsIn(asked, row)),
  );

/**
 * Checks shape only; whether the row is the result of the command sent is compared in confirms.
 */
export const endorsementReceipt = having({
  ok: oneOf(true),
  source_scope: oneOf('connections'),
  endorsement: isSkillEndorsement,
});
