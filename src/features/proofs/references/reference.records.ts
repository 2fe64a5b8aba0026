/*
 * Holds the rules that replies about references must pass, the types derived from them, and the
 * labels and limits the forms use. `referencesData` checks the shape common to all reads;
 * `ownerReferences` and `publicReferences` add what must hold for an owner or a visitor.
 * `referenceReceipt` checks the shorter answer to a command. Since the types come from the rules
 * through `Checked`, changing a rule also changes what the other modules may read.
 */
import {
  also,
  type Checked,
  contextType,
  distinct,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { Tone } from '#core/display/tone.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { filledText, isLeftOut } from '../workflow/workflow.records.ts';

export const invalidReferenceReceipt = 'INVALID_REFERENCE_RECEIPT';

/**
 * `as const` keeps the literal names, from which both the type and the rule are made. A new status
 * makes the two records below fail to compile until they have an entry for it.
 */
export const referenceStatuses = [
  'requested',
  'submitted',
  'accepted',
  'rejected',
  'withdrawn',
] as const;
export type ReferenceStatus = (typeof referenceStatuses)[number];
const status = oneOf(...referenceStatuses);

export const referenceStatusLabel: Record<ReferenceStatus, string> = {
  requested: 'Richiesta inviata',
  submitted: 'Da approvare',
  accepted: 'Pubblicata',
  rejected: 'Rifiutata',
  withdrawn: 'Ritirata',
};
export const referenceStatusTone: Record<ReferenceStatus, Tone> = {
  requested: 'amber',
  submitted: 'sky',
  accepted: 'green',
  rejected: 'grey',
  withdrawn: 'grey',
};

export const relationshipTypes = {
  manager: 'Responsabile',
  colleague: 'Collega',
  client: 'Cliente',
  supplier: 'Fornitore',
  collaborator: 'Collaboratore',
  other: 'Altro',
};

/**
 * Both limits are shared by the writing form, the check before sending and the check on what
 * visitors are shown.
 */
export const referenceLength = { min: 80, max: 2600 };
/**
 * The minimum ignores outer spaces: 80 blanks are refused, as are 79 letters followed by a space.
 */
export const referenceText = also(
  text(0, referenceLength.max),
  (value) => value.trim().length >= referenceLength.min,
);
export const highlightedSkills = list(filledText(80), 8);
export const requestMessage = text(0, 600);

const words = maybe(text());
const identityMembers = {
  context_type: contextType,
  context_id: text(1),
  name: text(1),
  avatar: words,
  avatar_asset_id: words,
};

/**
 * The last condition ties two members together: a reference marked public must be accepted, so a
 * public one with status `submitted` is refused. Its text has no minimum here, because a merely
 * requested reference has none yet.
 */
const professionalReference = also(
  having({
    id: text(1),
    revision: integer(1),
    status,
    is_public: flag,
    independent_skill_verification: oneOf(false),
    /** The connection behind it still stands. */
    is_verified_relationship: flag,
    verification_source: words,
    author: having(identityMembers),
    /** The owner of those received; those to write are known by their author. */
    target_context_type: words,
    target_context_id: words,
    target_name: words,
    reference_text: text(),
    highlighted_skills: wholeList(text()),
    request_message: words,
    relationship_label: words,
    role_at_time: words,
    organization_name: words,
  }),
  (reference) => !reference.is_public || reference.status === 'accepted',
);
export type ProfessionalReference = Checked<typeof professionalReference>;

const eligibleAuthor = having({
  ...identityMembers,
  /** Of the pair's reference, which a new request takes up again; 0 without one. */
  reference_revision: integer(0),
  reference_status: maybe(status),
  relationship_source: oneOf('connection'),
});
export type EligibleAuthor = Checked<typeof eligibleAuthor>;

/**
 * Type and id together, so that `worker:7` and `company:7` remain two authors when the list is
 * checked for duplicates.
 */
export const authorKey = (author: ProfileTarget) => `${author.context_type}:${author.context_id}`;

/**
 * True without an earlier reference or after a rejected or withdrawn one. While one is requested,
 * submitted or accepted, the same author cannot be asked again.
 */
export const mayBeAsked = ({ reference_status: last }: Pick<EligibleAuthor, 'reference_status'>) =>
  !last || last === 'rejected' || last === 'withdrawn';

/**
 * Ids must be unique within one list, since rows are found by id and the first match is taken.
 */
const references = distinct(wholeList(professionalReference, 1000), ({ id }) => id);

export const referencesData = having({
  ok: oneOf(true),
  source_scope: oneOf('connections'),
  context: having({ context_type: contextType, context_id: text(1), name: words }),
  is_owner: flag,
  received: references,
  to_write: references,
  eligible_authors: distinct(wholeList(eligibleAuthor, 1000), authorKey),
  coverage: having({ connections: oneOf(true), agreements: oneOf(false) }),
});
export type ReferencesData = Checked<typeof referencesData>;

/**
 * A reference without a target is about nobody here: undefined never equals the worker's type or
 * id.
 */
export const isAbout = (
  reference: { target_context_type?: unknown; target_context_id?: unknown },
  worker: ProfileTarget,
) =>
  reference.target_context_type === worker.context_type &&
  reference.target_context_id === worker.context_id;

/**
 * Ties the reply to the context that asked: received references must be about the owner, and those
 * to write must have the owner as author.
 */
export const ownerReferences = (owner: ProfileTarget): Rule<ReferencesData> =>
  also(
    referencesData,
    (data) =>
      data.is_owner &&
      isSameContext(data.context, owner) &&
      data.received.every((reference) => isAbout(reference, owner)) &&
      data.to_write.every(({ author }) => isSameContext(author, owner)),
  );

/**
 * Stricter than the owner's view. The request message and the author's portrait must be absent,
 * and text and skills must meet the limits for writing again.
 */
const isFitForVisitors = (reference: ProfessionalReference) =>
  reference.is_public &&
  reference.is_verified_relationship &&
  reference.verification_source === 'connection' &&
  isLeftOut(reference.request_message) &&
  isLeftOut(reference.author.avatar) &&
  text(referenceLength.min, referenceLength.max)(reference.reference_text) &&
  highlightedSkills(reference.highlighted_skills);

/**
 * The sum is zero just when both lists are empty, so a visitor's reply may carry neither requests
 * to write nor authors to ask. One unfit reference refuses the whole reply.
 */
export const publicReferences = (target: ProfileTarget): Rule<ReferencesData> =>
  also(
    referencesData,
    (data) =>
      !data.is_owner &&
      isSameContext(data.context, target) &&
      data.to_write.length + data.eligible_authors.length === 0 &&
      data.received.every((reference) => isAbout(reference, target) && isFitForVisitors(reference)),
  );

/**
 * Visibility and author may be missing in the shape; `checkReferenceWrite` demands them for the
 * steps that depend on them.
 */
export const referenceReceipt = having({
  ok: oneOf(true),
  source_scope: oneOf('connections'),
  reference: having({
    id: text(1),
    revision: integer(1),
    status,
    is_public: maybe(flag),
    independent_skill_verification: oneOf(false),
    author: maybe(having({ context_type: contextType, context_id: text(1) })),
    target_context_type: words,
    target_context_id: words,
  }),
});
