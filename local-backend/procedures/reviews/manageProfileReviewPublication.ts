/*
 * Lets an owner list the reviews its context has written about companies, and choose for each
 * whether it is published. A change must name the revision last seen and, for publishing, pass
 * canPublish. Both kinds of request answer with the same packet, holding a page of reviews or just
 * the changed one.
 */
import {
  either,
  exact,
  hash,
  integer,
  maybe,
  oneOf,
  optional,
  record,
  text,
  timestamp,
} from '#core/data/exact.ts';
import {
  type AuthoredReview,
  publicationVersion,
  reviewPublicationPacket,
} from '#features/profile/reviews/publication.records.ts';
import { reviewsPageSize } from '#features/profile/reviews/reviews.records.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readPage } from '../../domain/cursors.ts';
import { identityCard } from '../../domain/identities.ts';
import { changeReview, reviewGrantOf, type ReviewRow } from '../../domain/reviews.ts';

const command = either(
  exact({
    ...actingMembers,
    action: oneOf('list'),
    limit: optional(integer(1, 50)),
    cursor: maybe(exact({ scope: record, reviewed_at: timestamp, id: text(1) })),
  }),
  exact({
    ...actingMembers,
    action: oneOf('publish', 'retract'),
    review_id: text(1, 120),
    expected_revision: hash,
  }),
);

/**
 * The start of both queries. The author's condition stands here, so neither can reach a review
 * written by another context; further conditions are added with AND.
 */
const authored = `SELECT * FROM profile_review WHERE author_id = ? AND recipient_type = 'company'`;

/** One that waits for the moderators can be authorised: it shows once they approve it. */
const canPublish = (row: ReviewRow) => row.public_eligible === 1 && row.status !== 'rejected';

const reviewOf = (db: Database, row: ReviewRow): AuthoredReview => ({
  id: row.id,
  rating: row.rating,
  review_text: row.review_text,
  reviewed_at: row.created_at,
  target: {
    context_type: 'company',
    context_id: row.recipient_id,
    name: identityCard(db, 'company', row.recipient_id)?.name ?? 'Azienda',
  },
  revision: row.revision,
  publication_selected: row.publication_selected === 1,
  can_publish: canPublish(row),
});

export default defineProcedure({
  name: 'manage_profile_review_publication',
  actor: 'context',
  accepts: command,
  check: reviewPublicationPacket,
  handler(call) {
    const { db, account, context, payload } = call;
    if (context.role !== 'owner') refuse(403, 'owner_required');
    const author = { context_type: context.type, context_id: context.id };
    const scope = { account_id: account.id, ...author, ...reviewGrantOf(context) };
    // The last row is passed only when more follow, and so decides both has_more and the cursor.
    const packet = (rows: ReviewRow[], last?: ReviewRow) => ({
      ok: true as const,
      function_version: publicationVersion,
      action: payload.action,
      ...author,
      scope,
      items: rows.map((row) => reviewOf(db, row)),
      has_more: last !== undefined,
      next_cursor: last ? { scope, reviewed_at: last.created_at, id: last.id } : null,
    });

    if (payload.action === 'list') {
      const { cursor, limit = reviewsPageSize } = payload;
      // Rows are compared by time and id together. By time alone, reviews written at the same
      // moment as the last one shown would be skipped on the next page. The client's reviewed_at
      // is handed over as created_date, the name under which the paging expects it.
      const { items, has_more } = readPage<ReviewRow>(
        db,
        `${authored} AND (created_at, id) < (?, ?) ORDER BY created_at DESC, id DESC LIMIT ?`,
        [context.id],
        {
          scope,
          limit: Math.min(limit, reviewsPageSize),
          cursor: cursor && { ...cursor, created_date: cursor.reviewed_at },
        },
      );
      return packet(items, has_more ? items.at(-1) : undefined);
    }

    const review =
      db.get<ReviewRow>(`${authored} AND id = ?`, context.id, payload.review_id) ??
      refuse(404, 'review_not_found');
    // A review changed since it was listed is not published unseen: the caller gets 409 and must
    // read it again.
    if (review.revision !== payload.expected_revision) refuse(409, 'review_changed');
    const publication_selected = payload.action === 'publish';
    // Only publishing is tested, so a review that has since been rejected can still be retracted.
    if (publication_selected && !canPublish(review)) refuse(403, 'review_not_publishable');
    // Answers with the row that changeReview returns, so the client gets the stored state and the
    // revision for its next change.
    return packet([changeReview(call, review.id, { publication_selected })]);
  },
});
