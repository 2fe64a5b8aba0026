/*
 * Defines what a page of published reviews must look like, how pages are joined, and the backend
 * call that fetches one. A reply is checked for shape, then for belonging to the account and
 * context that asked, then for order. `withNextPage` appends a further page under the same
 * ordering rule and throws when the two don't belong together. The order and JSON comparisons are
 * shared with the records of authored reviews.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { actor } from '#backend/commandParts.records.ts';
import { given, part, rpc } from '#backend/operation.records.ts';
import { codeError, createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  between,
  type Checked,
  characters,
  contextType,
  count,
  distinct,
  flag,
  hash,
  having,
  integer,
  nullable,
  oneOf,
  record,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext } from '#core/routing/paths.ts';

export const reviewsPageSize = 20;

/* Control characters, and those that turn the direction of writing. */
/* oxlint-disable no-control-regex */
const unfitForLine = /[\u0000-\u001f\u007f\u202a-\u202e\u2066-\u2069]/;
/**
 * Differs from `unfitForLine` in letting tab, line feed and carriage return through, since a
 * review may run over several lines. Neither pattern has the `g` flag, so `test` keeps no position
 * between calls.
 */
const unfitForLines = /[\u0000-\u0008\v\f\u000e-\u001f\u007f\u202a-\u202e\u2066-\u2069]/;
/* oxlint-enable no-control-regex */
const bounded = (max: number, unfit: RegExp) =>
  also(characters(1, max), (value) => value === value.trim() && !unfit.test(value));

/**
 * Outer spaces are refused rather than trimmed: "Brava " fails, and so does a text of nothing but
 * spaces.
 */
export const reviewText = bounded(2400, unfitForLines);

export const profileReview = having({
  id: uuidString,
  rating: integer(1, 5),
  review_text: reviewText,
  reviewed_at: also(text(1), (value) => !Number.isNaN(Date.parse(value))),
  provenance: oneOf('native_receipt'),
  author: having({
    context_type: contextType,
    context_id: bounded(120, unfitForLine),
    name: bounded(160, unfitForLine),
  }),
});
export type ProfileReview = Checked<typeof profileReview>;

/**
 * The average is null exactly when the count is 0. A count of 0 with an average of 4 fails, and so
 * does a count of 3 with none.
 */
export const reviewsSummary = also(
  having({ count, average: nullable(between(1, 5)) }),
  ({ count, average }) => (count === 0) === (average === null),
);
export type PublishedSummary = Checked<typeof reviewsSummary>;

/**
 * Sensitive to key order: `{a, b}` and `{b, a}` with equal values count as different. Compared
 * scopes must therefore list their fields in the same sequence.
 */
export const isSameJson = (one: unknown, other: unknown) =>
  JSON.stringify(one) === JSON.stringify(other);

/**
 * `summary.count` covers all pages, so it may exceed the items here but not fall below them. A
 * further page needs a cursor with this reply's scope; the last page needs a null cursor.
 */
export const profileReviewsPacket = also(
  having({
    success: oneOf(true),
    function_version: oneOf('supabase-profile-reviews-owner-v1'),
    mode: oneOf('owner_published'),
    scope: having({
      account_id: text(1),
      context_type: contextType,
      context_id: text(1),
      mode: oneOf('owner_published'),
      grant_id: uuidString,
      grant_version: hash,
      selection_version: hash,
    }),
    items: distinct(wholeList(profileReview, reviewsPageSize), ({ id }) => id),
    summary: reviewsSummary,
    has_more: flag,
    next_cursor: nullable(having({ scope: anything })),
  }),
  ({ scope, items, summary, has_more, next_cursor }) =>
    summary.count >= items.length &&
    (has_more ? isSameJson(next_cursor?.scope, scope) : next_cursor === null),
);
export type ProfileReviewsPacket = Checked<typeof profileReviewsPacket>;

/** The backend orders by microseconds, which a `Date` drops. */
export function microsecondInstant(timestamp: string): bigint {
  // Digits four to six of the fraction are the microseconds. ".12345Z" gives "12345", padded to
  // "123450", and so 450 on top of the milliseconds; without a fraction it is 0. The timestamp
  // must be parseable, as `BigInt` throws on NaN.
  const fraction = /\.(\d+)(?:z|[+-]\d\d:?\d\d)$/i.exec(timestamp)?.[1] ?? '';
  return BigInt(Date.parse(timestamp)) * 1000n + BigInt(fraction.padEnd(6, '0').slice(3, 6));
}

type Dated = Pick<ProfileReview, 'id' | 'reviewed_at'>;

/** Whether `next` may follow `before` in a list that has the newest first. */
export function reviewOrder(before: Dated, next: Dated): boolean {
  const gap = microsecondInstant(before.reviewed_at) - microsecondInstant(next.reviewed_at);
  // Reviews of the same instant go by descending id. The comparison is strict, so a review can't
  // follow itself.
  return gap > 0n || (gap === 0n && next.id < before.id);
}

/**
 * Compares neighbours, so an empty list or a single review passes.
 */
export const isInReviewOrder = (reviews: readonly Dated[]) =>
  reviews.every((review, index) => index === 0 || reviewOrder(reviews[index - 1]!, review));

export interface ReviewsRequest extends Acting {
  limit?: number | null;
  cursor?: object | null;
}

/**
 * The shape is settled first, since the account, the context and the dates are read from it
 * afterwards. Returns the same reply, now typed.
 */
export function checkProfileReviewsPacket(reply: unknown, asked: ReviewsRequest) {
  const fits =
    profileReviewsPacket(reply) &&
    reply.scope.account_id === asked.expected_account_id &&
    isSameContext(reply.scope, asked);
  if (!fits) throw codeError('INVALID_PROFILE_REVIEWS_PACKET');
  if (!isInReviewOrder(reply.items)) throw codeError('INVALID_PROFILE_REVIEWS_ORDER');
  return reply;
}

/** The reviews so far with those of the next page. Pages of two different moments never make one list. */
export function withNextPage(
  shown: ProfileReviewsPacket,
  next: ProfileReviewsPacket,
): ProfileReviewsPacket {
  const items = [...shown.items, ...next.items];
  // The checks stand in order of precedence: `find` takes the first broken one, and its key
  // becomes the error code. With 20 reviews shown, 20 more and a count of 39, the count mismatch
  // is thrown. Checking the order of the joined list also covers the seam between the pages.
  const broken = Object.entries({
    PROFILE_REVIEW_RECEIPT_CHANGED: !isSameJson(shown.scope, next.scope),
    PROFILE_REVIEW_SUMMARY_CHANGED: !isSameJson(shown.summary, next.summary),
    PROFILE_REVIEW_COUNT_MISMATCH: items.length > next.summary.count,
    INVALID_PROFILE_REVIEWS_ORDER: !isInReviewOrder(items),
    PROFILE_REVIEW_DUPLICATE_PAGE: new Set(items.map(({ id }) => id)).size < items.length,
  }).find(([, isBroken]) => isBroken);
  if (broken) throw codeError(broken[0]);
  // `has_more` and the cursor come from the newer page, so the following read continues after it.
  return { ...next, items };
}

export const reviewCalls = {
  getProfileReviews: call<ReviewsRequest>(
    rpc('get_profile_reviews', 'PROFILE_REVIEW_SCOPE_REQUIRED', [
      ...actor('PROFILE_REVIEW_SCOPE_REQUIRED'),
      part(['limit'], (command) => {
        // A missing or null limit becomes 20. A 0 isn't replaced by `??`, so it reaches the range
        // check and is refused before anything is sent.
        const limit = command.limit ?? reviewsPageSize;
        if (!integer(1, 50)(limit)) throw createBackendError(400, 'PROFILE_REVIEW_LIMIT_INVALID');
        return { limit };
      }),
      given('cursor', nullable(record), 'PROFILE_REVIEW_CURSOR_INVALID'),
    ]),
  ).readsWith(checkProfileReviewsPacket),
};
export type ProfileReviewService = Operations<typeof reviewCalls>;
