/*
 * Describes the three requests of review moderation: list, detail and decision. All go to one
 * backend function and differ in their action and members, with the acting context and expected
 * account put in front. Each member has its own check and fault code.
 */
import { context, passed } from '#backend/commandParts.records.ts';
import {
  always,
  check,
  given,
  needed,
  type Operation,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import { hash, integer, nullable, oneOf, record, uuidString } from '#core/data/exact.ts';

/** Why a review may be published or not; each reason goes with one decision. */
export const reviewModerationReasons = {
  professional_experience: { of: 'approved', label: 'Esperienza professionale pertinente' },
  personal_data: { of: 'rejected', label: 'Contiene dati personali non necessari' },
  offensive: { of: 'rejected', label: 'Contiene offese o minacce' },
  unrelated: { of: 'rejected', label: 'Non riguarda il lavoro svolto' },
  unverifiable: { of: 'rejected', label: 'Non rispetta i requisiti della recensione' },
} as const;
/**
 * Gives one reason for 'approved' and four for 'rejected'. Any other status gives an empty list,
 * so no reason can fit it.
 */
const reasonsFor = (status: unknown) =>
  Object.entries(reviewModerationReasons).flatMap(([reason, { of }]) =>
    of === status ? [reason] : [],
  );

const scopeFault = 'INVALID_REVIEW_MODERATION_SCOPE';
const listFault = 'INVALID_REVIEW_MODERATION_LIST';
const decisionFault = 'INVALID_REVIEW_MODERATION_DECISION';

/**
 * Adds the shared members before the request's own, so no action can be declared without its
 * scope.
 */
const request = (action: string, ...parts: readonly Part[]) =>
  rpc('manage_profile_review_moderation', scopeFault, [
    always({ action }),
    ...context(scopeFault),
    needed('expected_account_id', uuidString, scopeFault),
    ...parts,
  ]);
const review = needed('review_id', uuidString, 'INVALID_REVIEW_MODERATION_ID');

/**
 * The decision checks status and reason as a pair: 'approved' with 'offensive' fails although both
 * words are known.
 */
export const reviewModerationRequests = {
  listReviews: request(
    'list',
    given('status', oneOf('pending', 'approved', 'rejected'), listFault),
    given('limit', integer(1, 20), listFault),
    given('cursor', nullable(record), listFault),
  ),
  getReview: request('detail', review),
  decideReview: request(
    'decide',
    review,
    needed('command_id', uuidString, decisionFault),
    needed('expected_revision', hash, decisionFault),
    passed('status', 'reason'),
    check(({ status, reason }) => oneOf(...reasonsFor(status))(reason), decisionFault),
  ),
} satisfies Record<string, Operation>;
