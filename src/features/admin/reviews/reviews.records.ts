/*
 * Says what the review moderation backend may answer and refuses a reply that does not fit the
 * command it answers. The rules at the top check the shape of a packet, and the types are derived
 * from them so that the two cannot drift apart. The calls at the end then compare a well-formed
 * packet with what was asked: account and context first, then the rows, their order and the cursor
 * of a list, or the one review and its new revision after a decision.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  characters,
  type Checked,
  checkReply,
  contextType,
  distinct,
  exact,
  flag,
  hash,
  integer,
  list,
  nullable,
  oneOf,
  record,
  type Rule,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { reviewModerationReasons, reviewModerationRequests } from './reviewRequests.records.ts';

export const reviewPageSize = 20;
export const reviewStatus = oneOf('pending', 'approved', 'rejected');
export type ReviewStatus = Checked<typeof reviewStatus>;
export type ReviewReason = keyof typeof reviewModerationReasons;
/**
 * Built from the keys of the reasons table, so a reason added there passes this rule without a
 * change here.
 */
export const reviewReason = oneOf(...(Object.keys(reviewModerationReasons) as ReviewReason[]));

/**
 * Must be readable by `Date.parse`, since the order check does arithmetic on these times.
 */
const moment = also(text(), (time) => !Number.isNaN(Date.parse(time)));
const rowMembers = {
  id: uuidString,
  status: reviewStatus,
  rating: integer(1, 5),
  reviewed_at: moment,
  author_type: contextType,
  recipient_type: contextType,
  revision: hash,
};
const row = exact(rowMembers);
const detail = exact({
  ...rowMembers,
  review_text: also(characters(1, 2400), (words) => words.trim() !== ''),
  public_eligible: flag,
  publication_selected: flag,
  reason: nullable(reviewReason),
  moderated_at: nullable(moment),
});
export type ModeratedReview = Checked<typeof row>;
export type ReviewDetail = Checked<typeof detail>;

export const reviewCursor = exact({
  scope: record,
  status: reviewStatus,
  reviewed_at: moment,
  id: uuidString,
});
export type ReviewCursor = Checked<typeof reviewCursor>;

/**
 * One envelope for both packets: they differ in the allowed actions, the number of items and
 * whether more may follow.
 */
const packetOf = <Item>(action: Rule<string>, items: Rule<Item[]>, has_more: Rule<boolean>) =>
  exact({
    ok: oneOf(true),
    version: oneOf('review-moderation-v1'),
    action,
    scope: exact({
      account_id: text(),
      context_type: contextType,
      context_id: text(),
      grant_id: uuidString,
      grant_version: hash,
    }),
    items,
    has_more,
    next_cursor: nullable(reviewCursor),
  });
const rows = distinct(wholeList(row, reviewPageSize), ({ id }) => id);
export const reviewListPacket = packetOf(oneOf('list'), rows, flag);
export const reviewDetailPacket = also(
  packetOf(oneOf('detail', 'decide'), list(detail, 1, 1), oneOf(false)),
  ({ next_cursor }) => next_cursor === null,
);
type ListPacket = Checked<typeof reviewListPacket>;
export type ReviewModerationPacket = ListPacket | Checked<typeof reviewDetailPacket>;

interface ListCommand extends Acting {
  status?: ReviewStatus;
  limit?: number;
  cursor?: ReviewCursor | null;
}
export interface ReviewDecision extends Acting {
  review_id: string;
  expected_revision: string;
  command_id: string;
  status: Exclude<ReviewStatus, 'pending'>;
  reason: ReviewReason;
}

/** The backend sorts by times that are finer than a `Date`. */
function microseconds(time: string): number {
  const fraction = /\.(\d+)(?:Z|[+-]\d\d(?::?\d\d)?)$/.exec(time)?.[1] ?? '';
  // `Date.parse` supplies the milliseconds, and digits four to six of the fraction supply the
  // rest: `.000002Z` adds 2, while `.5Z` is padded to `500000` and adds 0.
  return Date.parse(time) * 1000 + Number(fraction.padEnd(6, '0').slice(3, 6));
}

/** Newest first, and among those of one moment the greater id. */
export function isInListOrder(reviews: readonly ModeratedReview[]): boolean {
  // `slice(1)` shifts the index by one, so `reviews[place]` is the row before `review`. Empty and
  // single-row lists pass; two rows with the same time and the same id do not.
  return reviews.slice(1).every((review, place) => {
    const before = reviews[place]!;
    const gap = microseconds(before.reviewed_at) - microseconds(review.reviewed_at);
    return gap > 0 || (gap === 0 && before.id > review.id);
  });
}

const isFor = ({ scope }: ReviewModerationPacket, asked: Acting) =>
  scope.account_id === asked.expected_account_id && isSameContext(scope, asked);

/**
 * The cursor must repeat the status, scope, id and time of the last row, or the next page would
 * start elsewhere. An empty page that claims more fails, since it has no last row. Scopes are
 * compared as JSON text, so their members must also come in the same order.
 */
function leadsOn(packet: ListPacket, { status = 'pending' }: ListCommand): boolean {
  const { has_more, next_cursor: cursor, items, scope } = packet;
  if (!has_more) return cursor === null;
  const last = items.at(-1);
  return (
    cursor?.status === status &&
    JSON.stringify(cursor.scope) === JSON.stringify(scope) &&
    cursor.id === last?.id &&
    cursor.reviewed_at === last.reviewed_at
  );
}

const packetFault = 'INVALID_MODERATION_PACKET';
const receiptFault = 'INVALID_MODERATION_RECEIPT';

/**
 * Checks the shape, then action and scope, then the id, so a reply about another review gets the
 * receipt fault and not the packet fault. Reading `items[0]` relies on the rule having let through
 * exactly one item.
 */
const readOne = (action: string) => (data: unknown, asked: Acting & { review_id: string }) => {
  const packet = checkReply(reviewDetailPacket, data, packetFault);
  if (packet.action !== action || !isFor(packet, asked)) throw createBackendError(503, packetFault);
  if (packet.items[0]!.id !== asked.review_id) throw createBackendError(503, receiptFault);
  return packet;
};

/**
 * A list asked for without a status is checked as `pending`. A decision counts as saved only if
 * status and reason are the ones sent and the revision differs from `expected_revision`; an
 * unchanged revision does not confirm a write.
 */
export const reviewModerationCalls = {
  listReviews: call<ListCommand>(reviewModerationRequests.listReviews)
    .replies(reviewListPacket, packetFault)
    .where(isFor)
    .where(
      ({ items }, { status = 'pending' }) => items.every((one) => one.status === status),
      'INVALID_MODERATION_ROW',
    )
    .where(({ items }) => isInListOrder(items), 'INVALID_MODERATION_ORDER')
    .where(leadsOn, 'INVALID_MODERATION_CURSOR'),
  getReview: call<Acting & { review_id: string }>(reviewModerationRequests.getReview).readsWith(
    readOne('detail'),
  ),
  decideReview: call<ReviewDecision>(reviewModerationRequests.decideReview)
    .readsWith(readOne('decide'))
    .where(
      ({ items: [saved] }, { status, reason, expected_revision }) =>
        saved?.status === status && saved.reason === reason && saved.revision !== expected_revision,
      receiptFault,
    ),
};
export type ReviewModerationService = Operations<typeof reviewModerationCalls>;
