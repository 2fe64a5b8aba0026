/*
 * Builds the requests for a company's page and for what its team edits: the profile, public
 * content, review publication and the reality card. A request is a list of small parts; a part
 * takes some fields of the command, checks them and returns the fields to send, with a refusal
 * code for values that do not fit. Calls that reach the same database function share a builder,
 * and their parts tell them apart. The shared openings asAuthor and inCompany put the context and
 * account demands ahead of a call's own parts. Everything is gathered in profileRequests at the
 * end.
 */
import { account, context, passed } from '#backend/commandParts.records.ts';
import {
  byAction,
  check,
  given,
  needed,
  part,
  publicRpc,
  refused,
  rpc,
  together,
  unsent,
} from '#backend/operation.records.ts';
import {
  also,
  contextIdText,
  contextType,
  flag,
  hash,
  integer,
  nullable,
  oneOf,
  record,
  type Rule,
  text,
} from '#core/data/exact.ts';
import { isContextType } from '#core/identity/scope.ts';
import { realityCardFields } from '#features/company-profile/reality/realityCard.records.ts';
import {
  companyId,
  companyProfileTarget,
  contextRefusal,
  copyOf,
  lenient,
  normalizeCompanyProfilePatch,
  requireFitting,
} from './companyFields.records.ts';

const target = part([], companyProfileTarget);

/**
 * A missing public_preview counts as false, but null does not take the default and goes to the
 * flag check. False passes the check and sends nothing, so the field travels only as true.
 */
const preview = part([], ({ public_preview: asked = false }) =>
  requireFitting(asked, flag, 'INVALID_COMPANY_PUBLIC_PREVIEW') ? { public_preview: true } : {},
);

/** A viewer that is not named properly is left out. */
const viewer = part([], ({ viewer_context_type: type, viewer_context_id: id }) =>
  isContextType(type) && typeof id === 'string' && id.trim()
    ? { viewer_context_type: type, viewer_context_id: id.trim() }
    : {},
);

/**
 * A missing limit becomes 20, which is also the most a page may ask for: 20 passes, 21 is refused
 * with the caller's code.
 */
const pageLimit = (code: string) =>
  part(['limit'], ({ limit = 20 }) => ({ limit: requireFitting(limit, integer(1, 20), code) }));

/**
 * The rule runs before copyOf, so a value that does not fit is refused with the given code and
 * never gets that far.
 */
const copied = (name: string, rule: Rule<unknown>, code: string) =>
  part([name], (command) => ({ [name]: copyOf(requireFitting(command[name], rule, code)) }));

/**
 * One to 120 characters with at least one that is not white space, so a string of three blanks is
 * no id.
 */
const someId = text(1, 120, /\S/);

const contentRefusal = 'INVALID_COMPANY_PUBLIC_CONTENT';
/**
 * A job_id asks for one job, so it goes only with the action jobs and without a cursor: with
 * reviews, or on a following page, the call is refused. A null cursor counts as none. Here
 * public_preview may be left out or true, while the profile's preview part also takes false.
 */
const getPublicContent = rpc('get_company_public_content', contentRefusal, [
  needed('context_type', oneOf('company'), contentRefusal),
  needed('context_id', contextIdText, contentRefusal),
  needed('viewer_context_type', contextType, contentRefusal),
  needed('viewer_context_id', contextIdText, contentRefusal),
  needed('action', oneOf('jobs', 'reviews', 'posts'), contentRefusal),
  account(contentRefusal),
  given('public_preview', oneOf(true), 'INVALID_COMPANY_PREVIEW'),
  pageLimit('INVALID_COMPANY_CONTENT_LIMIT'),
  together(copied('cursor', nullable(record), 'INVALID_COMPANY_CONTENT_CURSOR')),
  given('job_id', someId, 'INVALID_COMPANY_JOB_DETAIL'),
  check(
    ({ job_id, action, cursor }) => job_id === undefined || (action === 'jobs' && !cursor),
    'INVALID_COMPANY_JOB_DETAIL',
  ),
]);

const authorRefusal = 'INVALID_REVIEW_AUTHOR_SCOPE';
const asAuthor = {
  first: [...context(authorRefusal), account(authorRefusal)],
  noRecord: authorRefusal,
};
/**
 * Listing and changing reviews reach the same database function; the action that the parts add
 * decides which of them happens.
 */
const reviewPublication = (parts: Parameters<typeof rpc>[2]) =>
  rpc('manage_profile_review_publication', 'INVALID_REVIEW_PUBLICATION', parts, asAuthor);

const getAuthoredReviews = reviewPublication([
  part([], () => ({ action: 'list' })),
  pageLimit('INVALID_REVIEW_LIMIT'),
  together(part(['cursor'], ({ cursor }) => ({ cursor: copyOf(cursor) }))),
]);

/**
 * The choice must be a real flag, because it picks the action: true sends publish, false sends
 * retract. A flag, review id or revision that does not fit gives the same code.
 */
const setReviewPublication = reviewPublication([
  part(['publication_selected'], ({ publication_selected: isSelected }) => ({
    action: requireFitting(isSelected, flag, 'REVIEW_REVISION_REQUIRED') ? 'publish' : 'retract',
  })),
  needed('review_id', text(1), 'REVIEW_REVISION_REQUIRED'),
  needed('expected_revision', hash, 'REVIEW_REVISION_REQUIRED'),
]);

const realityRefusal = 'INVALID_REALITY_CONTEXT';
/**
 * Shared by the commands on the reality card and by getRealityCard. The account must be named
 * although it is marked as unsent.
 */
const inCompany = {
  first: [
    needed('context_type', oneOf('company'), realityRefusal),
    needed('context_id', someId, realityRefusal),
    unsent(needed('expected_account_id', text(1), realityRefusal)),
  ],
  noRecord: realityRefusal,
};
const reality = (...parts: Parameters<typeof rpc>[2]) =>
  rpc('manage_company_reality', 'INVALID_REALITY_COMMAND', parts, inCompany);

/**
 * Fields that belong to a change. A get that holds one of them is refused, and since the test uses
 * "in", the key alone is enough, whatever its value.
 */
const ofChanges = ['expected_revision', 'card', 'attestation_confirmed'];
const revision = needed('expected_revision', integer(0), 'REALITY_REVISION_REQUIRED');
const editableFields = new Set<string>(realityCardFields);
/**
 * A card may hold some of the editable fields, but one unknown name refuses the whole card instead
 * of being dropped.
 */
const card = copied(
  'card',
  also(record, (fields) => Object.keys(fields).every((name) => editableFields.has(name))),
  'INVALID_REALITY_CARD',
);
const unattested = refused(['attestation_confirmed'], 'INVALID_REALITY_ATTESTATION');
/**
 * Pause and unpublish change no content, so they take the revision and refuse both a card and an
 * attestation.
 */
const transition = reality(revision, refused(['card'], 'INVALID_REALITY_TRANSITION'), unattested);

/**
 * Without an action the command is a get. Only publish takes the attestation, and it must be true;
 * update refuses it, so saving a card can never pass for attesting it.
 */
const manageReality = byAction(
  {
    get: reality({
      ...check((_, sent) => !ofChanges.some((name) => name in sent), 'INVALID_REALITY_READ'),
      members: ofChanges,
    }),
    update: reality(revision, card, unattested),
    publish: reality(
      revision,
      card,
      needed('attestation_confirmed', oneOf(true), 'REALITY_ATTESTATION_REQUIRED'),
    ),
    pause: transition,
    unpublish: transition,
  },
  'INVALID_REALITY_COMMAND',
  { usual: 'get' },
);

/** A company's page, and what its team writes of it. */
export const profileRequests = {
  getPublicProfile: rpc(
    'get_public_company_profile',
    contextRefusal,
    [target, preview, viewer],
    lenient,
  ),
  getAnonymousProfile: publicRpc(
    'get_anonymous_company_profile',
    contextRefusal,
    [target],
    lenient,
  ),
  getManagement: rpc('get_company_management', contextRefusal, [companyId], lenient),
  updateProfile: rpc(
    'update_company_profile',
    contextRefusal,
    [
      companyId,
      part([], (command) => ({ patch: normalizeCompanyProfilePatch(command) })),
      passed('expected_brand_revision'),
    ],
    lenient,
  ),
  getPublicContent,
  getAuthoredReviews,
  setReviewPublication,
  manageReality,
  getRealityCard: rpc(
    'get_company_reality',
    'INVALID_REALITY_VIEWER',
    [
      needed('viewer_context_type', contextType, 'INVALID_REALITY_VIEWER'),
      needed('viewer_context_id', text(1), 'INVALID_REALITY_VIEWER'),
    ],
    inCompany,
  ),
};
