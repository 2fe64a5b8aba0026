/*
 * Defines what a worker's evidence catalog may contain and turns a raw reply into the form that
 * the editors use. A reply passes the structural rules first, then the check against what was
 * asked, and only then are its links normalized. Sources and links meet through a key of type and
 * id, which also serves to find duplicates and to work out what can still be linked. The rules and
 * default values for editing a link live here too, so that forms and commands share them.
 */
import { requireText } from '#backend/commandParts.records.ts';
import { part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  flag,
  hash,
  having,
  ifGiven,
  integer,
  nullable,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { type EvidenceVisibility, evidenceVisibility } from '../workflow/workflow.records.ts';

export const invalidOwnerEvidenceReceipt = 'INVALID_OWNER_EVIDENCE_RECEIPT';

export const evidenceTypeLabels = {
  portfolio: 'Portfolio',
  certification: 'Certificazione',
  education: 'Formazione',
  work_experience: 'Esperienza',
  practical_test: 'Prova pratica',
};
export type EvidenceType = keyof typeof evidenceTypeLabels;
/**
 * Derived from the labels, so a new type is accepted by the rules as soon as it has a label.
 */
export const evidenceType = oneOf(...(Object.keys(evidenceTypeLabels) as EvidenceType[]));

export const sourceScope = oneOf('profile', 'practical_tests');
export type SourceScope = Checked<typeof sourceScope>;

/**
 * Every type but `practical_test` belongs to the profile, including any that is added later.
 */
export const scopeOfType = (type: EvidenceType): SourceScope =>
  type === 'practical_test' ? 'practical_tests' : 'profile';

/** The part of a request that names whose evidence it is about. */
export const workerContext = part(
  ['context_type', 'context_id', 'worker_profile_id'],
  ({ context_type = 'worker', context_id, worker_profile_id }) => {
    const refusal = 'INVALID_WORKER_CONTEXT';
    if (context_type !== 'worker') throw createBackendError(400, refusal);
    // `context_id` wins, and the worker's profile id is used only when it is null or undefined. A
    // request with just `worker_profile_id: 'w1'` becomes context type `worker` with id `w1`.
    return { context_type, context_id: requireText(context_id ?? worker_profile_id, refusal) };
  },
);

/** A test's own consent, which bounds every link that is made of it. */
const testConsent = having({
  visibility_ceiling: evidenceVisibility,
  matching_eligible: flag,
  practical_revision: integer(1),
});

/**
 * The extra rule makes the consent members mandatory for practical tests alone. `isTestSource`
 * depends on it: looking at the type is enough there because a test without its consent has
 * already been refused.
 */
const evidenceSource = also(
  having({
    id: text(1),
    type: evidenceType,
    title: text(1),
    suggested_skill_keys: wholeList(text(1)),
  }),
  (source) => source.type !== 'practical_test' || testConsent(source),
);
export type EvidenceSource = Checked<typeof evidenceSource>;
export type TestSource = EvidenceSource & Checked<typeof testConsent>;

export const isTestSource = (source: EvidenceSource): source is TestSource =>
  source.type === 'practical_test';

/**
 * The type is part of the key because ids need to be unique only within it: `portfolio:7` and
 * `education:7` are two sources.
 */
export const sourceKey = ({ type, id }: Pick<EvidenceSource, 'type' | 'id'>) => `${type}:${id}`;

/** A practical test backs only the skill that it was about. */
export const mayBack = (source: EvidenceSource, skillKey: string) =>
  source.type !== 'practical_test' || source.suggested_skill_keys.includes(skillKey);

/**
 * Notes may be absent or null in a stored link; `readLink` makes them empty strings. No length
 * limit applies on reading, only when a choice is sent.
 */
export const storedLink = having({
  id: text(1),
  skill_key: text(1),
  skill_name: text(1),
  source_id: text(1),
  evidence_type: evidenceType,
  visibility: evidenceVisibility,
  use_for_matching: flag,
  // Saved again with every change of a link.
  public_note: ifGiven(nullable(text())),
  owner_note: ifGiven(nullable(text())),
  verification_status: oneOf('linked', 'verified', 'revoked', 'rejected'),
  verified_at: optional(anything),
  verification_basis: optional(anything),
});
type StoredLink = Checked<typeof storedLink>;

export const linkedSourceKey = (link: Pick<StoredLink, 'evidence_type' | 'source_id'>) =>
  sourceKey({ type: link.evidence_type, id: link.source_id });

export const isActiveLink = ({ verification_status: status }: StoredLink) =>
  status === 'linked' || status === 'verified';

/**
 * One source or link of the wrong scope refuses the whole reply: a `practical_test` among
 * `profile` sources, for example. Skills, sources and links must also be free of duplicates, which
 * lets the lists use their keys and look-ups take the first match.
 */
export const evidenceCatalog = also(
  having({
    ok: oneOf(true),
    worker_profile_id: text(1),
    source_scope: sourceScope,
    catalog_revision: hash,
    skills: distinct(wholeList(having({ key: text(1), name: text(1) })), ({ key }) => key),
    sources: distinct(wholeList(evidenceSource), sourceKey),
    links: distinct(wholeList(storedLink, 1000), ({ id }) => id),
    /** The links and confirmations of a skill stay when only blanks, hyphens or capitals of its name change. */
    follows_corrections: optional(flag),
  }),
  ({ source_scope, sources, links }) =>
    sources.every(({ type }) => scopeOfType(type) === source_scope) &&
    links.every(({ evidence_type }) => scopeOfType(evidence_type) === source_scope),
);

const independentBasis = oneOf('admin_review', 'practical_test');

/**
 * Status, date and basis must all agree. A link with status `verified` and a date, but a basis
 * other than the two above, is still active and yet has `verified` false.
 */
const readLink = (link: StoredLink) => ({
  ...link,
  public_note: link.public_note ?? '',
  owner_note: link.owner_note ?? '',
  verified:
    link.verification_status === 'verified' &&
    Boolean(link.verified_at) &&
    independentBasis(link.verification_basis),
});
export type EvidenceLink = ReturnType<typeof readLink>;

export function parseEvidenceCatalog(
  data: unknown,
  asked: { context_id: string; source_scope: SourceScope },
) {
  // A well-formed reply about another worker or scope is refused as well, so it cannot be shown in
  // place of the one asked for.
  const rule = also(
    evidenceCatalog,
    (one) => one.worker_profile_id === asked.context_id && one.source_scope === asked.source_scope,
  );
  const catalog = checkReply(rule, data, invalidOwnerEvidenceReceipt);
  const { skills, sources, source_scope, catalog_revision, follows_corrections } = catalog;
  const links = catalog.links.map(readLink);
  return { skills, sources, source_scope, catalog_revision, links, follows_corrections };
}
export type OwnerEvidenceCatalog = ReturnType<typeof parseEvidenceCatalog>;

/** The sources that could still be linked to a skill. */
export function candidateSources({ sources, links }: OwnerEvidenceCatalog, skillKey: string) {
  // Only active links of this very skill take up a source. If portfolio item 7 is linked to skill
  // A, it is still a candidate for skill B, and becomes one for A again once that link is revoked.
  const linked = links.filter((link) => link.skill_key === skillKey && isActiveLink(link));
  const taken = new Set(linked.map(linkedSourceKey));
  return sources.filter((source) => mayBack(source, skillKey) && !taken.has(sourceKey(source)));
}

export interface EvidenceConsent {
  visibility: EvidenceVisibility;
  use_for_matching: boolean;
}

export interface LinkValues extends EvidenceConsent {
  public_note: string;
  owner_note: string;
}

/**
 * The limits match the `maxLength` of the note fields and must change together with them. The
 * member names also decide which values the backend call passes on.
 */
export const linkValueMembers = {
  visibility: evidenceVisibility,
  use_for_matching: flag,
  public_note: text(0, 400),
  owner_note: text(0, 1000),
};

/**
 * The most closed choice, so a new link is neither visible to others nor used for matching unless
 * the worker says so.
 */
export const newLinkValues: LinkValues = {
  visibility: 'private',
  use_for_matching: false,
  public_note: '',
  owner_note: '',
};
