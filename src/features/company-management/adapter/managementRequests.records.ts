/*
 * Builds the requests by which a company is run: collective agreements, members, verification,
 * analytics and lifecycle. Most are tables from action to operation, where actions with the same
 * needs share one operation. They differ in strictness: agreements and lifecycle refuse members
 * they do not know, while the lenient ones leave them out of the body.
 */
import { passed, pick, pickAlias } from '#backend/commandParts.records.ts';
import { byAction, needed, type Operation, part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { integer, oneOf, record } from '#core/data/exact.ts';
import { companyLegalFields } from '../verification/legalData.records.ts';
import {
  companyId,
  companyIdNames,
  contextRefusal,
  lenient,
  requireFitting,
  resolveCompanyId,
  trimmedAs,
} from './companyFields.records.ts';

type Parts = Operation['parts'];

/**
 * Each action gets the same operation object, not a copy of its own.
 */
const forEach = (actions: readonly string[], operation: Operation) =>
  Object.fromEntries(actions.map((action) => [action, operation]));

/** Every name under which the company is given must say the very same. */
const declaringCompany = part([...companyIdNames, 'context_type'], (command) => {
  const id = resolveCompanyId(command);
  // The raw values are compared with the trimmed id, so ' c1' conflicts with itself. A null under
  // one name conflicts too, since only undefined counts as not given.
  if (companyIdNames.some((name) => command[name] !== undefined && command[name] !== id)) {
    throw createBackendError(400, 'CONFLICTING_COMPANY_CONTEXT');
  }
  return { context_type: 'company', context_id: id };
});

const linkNames = ['link_id', 'company_collective_agreement_id'];
/**
 * This list is also the limit: a member outside it, such as `name`, is refused with
 * INVALID_COMPANY_CCNL_PAYLOAD.
 */
const declaration = [
  passed(
    'collective_agreement_id',
    'expected_revision',
    'expected_primary',
    'is_primary',
    'is_public',
    'application_scope',
    'company_agreement_present',
    'company_agreement_note',
    'verification_method',
    'verification_reference',
    'include_removed',
  ),
  part(linkNames, (command) => {
    // Both names may be given if they agree; 'l1' under one and 'l2' under the other is refused.
    // Either way the body carries `link_id`.
    const link_id = pickAlias(command, linkNames, 'CONFLICTING_CCNL_LINK');
    return link_id === undefined ? {} : { link_id };
  }),
];
const agreements = (...parts: Parts) =>
  rpc(
    'manage_company_collective_agreements',
    'INVALID_COMPANY_CCNL_PAYLOAD',
    [...declaration, ...parts],
    { first: [declaringCompany] },
  );

/**
 * Reading the list needs no revision, while each of the other actions needs a whole number from 0
 * up.
 */
const manageCollectiveAgreements = byAction(
  {
    list: agreements(),
    ...forEach(
      ['add', 'update', 'remove', 'verify'],
      agreements(needed('expected_revision', integer(0), 'COMPANY_CCNL_REVISION_REQUIRED')),
    ),
  },
  'INVALID_COMPANY_CCNL_ACTION',
  { usual: 'list' },
);

export const companyMemberCommandFields = ['query', 'role', 'userId', 'email', 'memberId'] as const;

/**
 * All member actions send the same fields, and which of them an action needs is not checked here.
 */
const manageMembers = byAction(
  forEach(
    ['list', 'search_users', 'add', 'invite', 'update_role', 'remove', 'reactivate'],
    rpc(
      'manage_company_members',
      contextRefusal,
      [companyId, passed(...companyMemberCommandFields)],
      lenient,
    ),
  ),
  'INVALID_MEMBER_ACTION',
  { usual: 'list' },
);

export const verificationLegalFields = companyLegalFields;

/**
 * Fields outside the legal list are dropped without an error, so an `iban` sent along never
 * reaches the body.
 */
export const pickVerificationFields = (fields: unknown) =>
  pick(requireFitting(fields, record, 'INVALID_VERIFICATION'), verificationLegalFields);

const verification = (...parts: Parts) =>
  rpc('manage_company_verification', contextRefusal, parts, lenient);
const requestId = trimmedAs('INVALID_VERIFICATION_REQUEST_ID', 'requestId', 'id');
/**
 * The request id is enough for a review. The company is read only when `companyId` has a value,
 * because its part would otherwise refuse the command.
 */
const review = [
  requestId,
  trimmedAs('VERIFICATION_REVISION_REQUIRED', 'expected_updated_date'),
  part([], (command, sent) => (command.companyId ? companyId.read(command, sent) : {})),
];
/**
 * A command without `verification` is searched for the legal fields itself.
 */
const legalFields = part([], (command) => ({
  verification: pickVerificationFields(command.verification ?? command),
}));
/**
 * Always sent, as an empty text when no reason was given.
 */
const reason = part([], (command) => ({
  rejection_reason: command.rejection_reason ?? command.reason ?? '',
}));
/**
 * The caller must say which state the badge was in, and 'none' is refused because it is neither of
 * the two.
 */
const badgeAsRead = needed(
  'expected_badge_status',
  oneOf('active', 'suspended'),
  'VERIFICATION_BADGE_PRECONDITION_REQUIRED',
);

/**
 * The pending and verified lists span companies, so they take no company id.
 */
export const verificationActions = {
  latest: verification(companyId),
  ...forEach(['submit', 'request'], verification(companyId, legalFields)),
  cancel: verification(requestId, companyId),
  ...forEach(['list_pending', 'list_verified'], verification()),
  ...forEach(['approve', 'in_review'], verification(...review)),
  ...forEach(['reject', 'needs_changes'], verification(...review, reason)),
  ...forEach(['suspend_badge', 'reactivate_badge'], verification(companyId, badgeAsRead)),
};

/**
 * The default of 30 replaces only a missing value; null is refused. This part stands before the
 * company id, so `{ days: null }` is refused for its range and not for the missing company.
 */
const period = part([], ({ days = 30 }) => ({
  days: requireFitting(days, oneOf(7, 30, 90, 365), 'INVALID_ANALYTICS_RANGE'),
}));

const lifecycleRefusal = 'INVALID_COMPANY_LIFECYCLE';
/**
 * There is no usual action for the lifecycle, so a command must name one of these.
 */
const lifecycleAction = oneOf(
  'list',
  'inspect',
  'pause',
  'resume',
  'close',
  'offer_transfer',
  'respond_transfer',
  'cancel_transfer',
  'request_recovery',
  'cancel_recovery',
  'recovery_queue',
  'review_recovery',
  'accept_recovery',
);

/**
 * The lifecycle request has no lenient option: `company_name` is refused, and the company goes
 * under `company_id`, passed on without the checks of the shared company part.
 */
export const managementRequests = {
  manageCollectiveAgreements,
  manageMembers,
  manageVerification: byAction(verificationActions, 'INVALID_VERIFICATION_ACTION', {
    usual: 'latest',
  }),
  getAnalytics: rpc('get_company_analytics', contextRefusal, [period, companyId], lenient),
  manageLifecycle: rpc('manage_company_lifecycle', lifecycleRefusal, [
    needed('action', lifecycleAction, lifecycleRefusal),
    passed(
      'company_id',
      'expected_revision',
      'operation_id',
      'request_id',
      'target_account_id',
      'accept',
      'confirmation',
      'evidence_reference',
      'review_reference',
      'decision',
    ),
  ]),
};
