/*
 * Lets administrators page through profile reviews, open one and approve or reject it. The three
 * actions share one procedure, and their replies share the head that envelope builds. A decision
 * is answered with the same detail packet as a plain look at the review, so the page sees the new
 * status and revision at once. The revision sent along guards against deciding on a review that
 * has changed meanwhile.
 */
import {
  type Checked,
  either,
  exact,
  hash,
  integer,
  maybe,
  oneOf,
  optional,
  uuidString,
} from '#core/data/exact.ts';
import { reviewModerationReasons } from '#features/admin/reviews/reviewRequests.records.ts';
import {
  reviewCursor,
  reviewDetailPacket,
  reviewListPacket,
  reviewPageSize,
  type ReviewReason,
  reviewReason,
  reviewStatus,
} from '#features/admin/reviews/reviews.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { ownAffairs, recordDecision, refuseOwnAffair } from '../../domain/admin/decisions.ts';
import { actingMembers, administeringContext } from '../../domain/contexts.ts';
import { readPage } from '../../domain/cursors.ts';
import { changeReview, reviewGrantOf, type ReviewRow } from '../../domain/reviews.ts';

const acting = { ...actingMembers, expected_account_id: uuidString };
const list = exact({
  ...acting,
  action: oneOf('list'),
  status: optional(reviewStatus),
  limit: optional(integer(1, reviewPageSize)),
  cursor: maybe(reviewCursor),
});
const detail = exact({ ...acting, action: oneOf('detail'), review_id: uuidString });
const decision = exact({
  ...acting,
  action: oneOf('decide'),
  review_id: uuidString,
  expected_revision: hash,
  command_id: uuidString,
  status: oneOf('approved', 'rejected'),
  reason: reviewReason,
});
const command = either(list, either(detail, decision));
const reply = either(reviewListPacket, reviewDetailPacket);

type Call = Tools & { account: Account; payload: Checked<typeof command> };

/**
 * Building the head also checks the context, so the packets call this before they read reviews.
 */
function envelope({ db, account, payload }: Call) {
  const { action, context_type, context_id } = payload;
  const grant = reviewGrantOf(administeringContext(db, account, payload));
  const scope = { account_id: account.id, context_type, context_id, ...grant };
  return { ok: true, version: 'review-moderation-v1', action, scope } as const;
}

/**
 * List rows leave out the text, the reason and the publication flags. Only detailPacket adds
 * those.
 */
const rowOf = ({ id, status, rating, author_type, recipient_type, ...review }: ReviewRow) => ({
  id,
  status,
  rating,
  reviewed_at: review.created_at,
  author_type,
  recipient_type,
  revision: review.revision,
});

function listPacket(call: Call, sent: Checked<typeof list>) {
  const { status = 'pending', limit = reviewPageSize, cursor } = sent;
  const head = envelope(call);
  // The client's cursor keeps status beside the scope, whereas readPage compares one scope as a
  // whole. Moving status into it ties the cursor to its list: one issued for approved doesn't fit
  // a request for pending.
  const start = cursor && {
    scope: { ...cursor.scope, status: cursor.status },
    created_date: cursor.reviewed_at,
    id: cursor.id,
  };
  // The id breaks ties between reviews of the same moment. If c, b and a share one time and the
  // limit is 2, the first page ends at b and the next begins with a. The values follow the order
  // of the placeholders: status, then the account for ownAffairs.
  const { items, has_more, next_cursor } = readPage<ReviewRow>(
    call.db,
    `SELECT * FROM profile_review
     WHERE status = ? AND id NOT IN (${ownAffairs}) AND (created_at, id) < (?, ?)
     ORDER BY created_at DESC, id DESC LIMIT ?`,
    [status, call.account.id],
    { cursor: start, limit, scope: { ...head.scope, status } },
  );
  const next = next_cursor && {
    scope: head.scope,
    status,
    reviewed_at: next_cursor.created_date,
    id: next_cursor.id,
  };
  return { ...head, items: items.map(rowOf), has_more, next_cursor: next };
}

const reviewOf = ({ db }: Tools, id: string) =>
  db.get<ReviewRow>('SELECT * FROM profile_review WHERE id = ?', id.toLowerCase()) ??
  refuse(404, 'review_not_found');

function detailPacket(call: Call, id: string) {
  const head = envelope(call);
  const review = reviewOf(call, id);
  // The list hides the administrator's own affairs, but an id can still be sent directly, so it is
  // refused here as well.
  refuseOwnAffair(call, review.id);
  const item = {
    ...rowOf(review),
    review_text: review.review_text,
    public_eligible: Boolean(review.public_eligible),
    publication_selected: Boolean(review.publication_selected),
    reason: review.reason as ReviewReason | null,
    moderated_at: review.moderated_at,
  };
  return { ...head, items: [item], has_more: false, next_cursor: null };
}

function decide(call: Call, { status, reason, ...sent }: Checked<typeof decision>): void {
  // A reason belongs to one outcome. Approving with offensive, which is a reason for rejecting,
  // gives 400.
  if (reviewModerationReasons[reason].of !== status) refuse(400, 'reason_of_other_decision');
  const { id, revision, status: before } = reviewOf(call, sent.review_id);
  // Both conditions are needed: a matching revision doesn't reopen a decided review, and a pending
  // one may have changed since it was read.
  if (before !== 'pending' || revision !== sent.expected_revision) refuse(409, 'review_changed');
  changeReview(call, id, { status, reason, moderated_at: call.now });
  recordDecision(call, { subject_type: 'review', subject_id: id, decision: status, reason });
}

export default defineProcedure({
  name: 'manage_profile_review_moderation',
  actor: 'admin',
  accepts: command,
  // Only a decision changes something, so only its command_id is kept against repetition.
  idempotency: (sent) => (sent.action === 'decide' ? sent.command_id : null),
  check: reply,
  handler(call) {
    const { payload } = call;
    if (payload.action === 'list') return listPacket(call, payload);
    if (payload.action === 'decide') decide(call, payload);
    return detailPacket(call, payload.review_id);
  },
  // Just the id is remembered, and a repeated command builds its answer from the review as it
  // stands then. The first item exists because a decision is answered with a detail packet.
  remember: ({ items }) => ({ review_id: items[0]!.id }),
  again: (call) => detailPacket(call, call.first.review_id),
});
