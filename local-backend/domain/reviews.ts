import type { ContextType } from '#core/identity/scope.ts';
import type { ProfileReview } from '#features/profile/reviews/reviews.records.ts';
import type { Database } from '../core/database.ts';
import { digestOf } from '../core/signing.ts';
import { newId, type Tools } from '../core/tools.ts';
import { announceOnCompanyPage } from './companies/announce.ts';
import type { Context, Party } from './contexts.ts';
import { readPage } from './cursors.ts';
import { identityCards } from './identities.ts';
import { announceProfileChange } from './workers/profiles.ts';

export interface ReviewRow {
  id: string;
  author_type: ContextType;
  author_id: string;
  recipient_type: ContextType;
  recipient_id: string;
  agreement_id: string | null;
  rating: number;
  review_text: string;
  status: 'pending' | 'approved' | 'rejected';
  reason: string | null;
  moderated_at: string | null;
  public_eligible: number;
  publication_selected: number;
  revision: string;
  created_at: string;
}

interface NewReview {
  author: Party;
  recipient: Party;
  rating: number;
  /** Checked by the caller with `reviewText`: one unfit text would refuse the recipient's whole list. */
  review_text: string;
  agreement_id?: string;
  public_eligible?: boolean;
}

/** It waits for the moderators, and for its author's choice to publish it. */
export function addReview({ db, now }: Tools, { author, recipient, ...review }: NewReview): string {
  const id = newId();
  db.insert('profile_review', {
    id,
    author_type: author.type,
    author_id: author.id,
    recipient_type: recipient.type,
    recipient_id: recipient.id,
    ...review,
    created_at: now,
  });
  return id;
}

type Change = Partial<Pick<ReviewRow, 'status' | 'reason' | 'moderated_at'>> & {
  publication_selected?: boolean;
};

/** Open pages of the reviewed profile read again. */
function announceReview(tools: Tools, { recipient_type: type, recipient_id: id }: ReviewRow): void {
  if (type === 'worker') announceProfileChange(tools, id);
  else announceOnCompanyPage(tools, { id }, 'reviews');
}

/** Before they go with their author. */
export function announceReviewsBy(tools: Tools, authorId: string): void {
  const sql = 'SELECT * FROM profile_review_published WHERE author_id = ?';
  for (const review of tools.db.all<ReviewRow>(sql, authorId)) announceReview(tools, review);
}

/** Gives the review with its new revision. */
export function changeReview(tools: Tools, id: string, change: Change): ReviewRow {
  tools.db.update('profile_review', id, change);
  const review = tools.db.get<ReviewRow>('SELECT * FROM profile_review WHERE id = ?', id)!;
  announceReview(tools, review);
  return review;
}

/**
 * What the reader ?2 sees of the reviews of ?1. Who is reviewed sees them all, as everybody else can: a block
 * takes nothing off their page.
 */
const seenReviews = `FROM profile_review_published WHERE recipient_id = ?1
  AND (?2 = ?1 OR author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?2))`;

/** A reader is null for whoever is not signed in. */
export function reviewsSummaryOf(db: Database, recipientId: string, readerId: string | null) {
  const { count, average } = db.get<{ count: number; average: number | null }>(
    `SELECT count(*) AS count, round(avg(rating), 1) AS average ${seenReviews}`,
    recipientId,
    readerId,
  )!;
  return { count, average };
}

/** Changes whenever a review of the recipient is published or withdrawn. */
export const selectionVersionOf = (db: Database, recipientId: string) =>
  digestOf(
    JSON.stringify(
      db.all(
        'SELECT revision FROM profile_review_published WHERE recipient_id = ? ORDER BY id',
        recipientId,
      ),
    ),
  );

/** Under which right a list of reviews was served. */
export const reviewGrantOf = ({ id, authorityVersion }: Context) => ({
  grant_id: id,
  grant_version: authorityVersion,
});

/** A page of what is published about a worker or company, newest first. */
export function publishedReviews(
  db: Database,
  recipientId: string,
  readerId: string | null,
  asked: Parameters<typeof readPage>[3],
) {
  const page = readPage<ReviewRow>(
    db,
    `SELECT * ${seenReviews} AND (created_at, id) < (?3, ?4)
     ORDER BY created_at DESC, id DESC LIMIT ?5`,
    [recipientId, readerId],
    asked,
  );
  const authors = identityCards(
    db,
    page.items.map((row) => row.author_id),
  );
  const items = page.items.map(
    (row): ProfileReview => ({
      id: row.id,
      rating: row.rating,
      review_text: row.review_text,
      reviewed_at: row.created_at,
      provenance: 'native_receipt',
      author: {
        context_type: row.author_type,
        context_id: row.author_id,
        name: authors.get(row.author_id)!.name,
      },
    }),
  );
  return { ...page, items };
}

/** What a worker's page shows of their reviews, to nobody but them. */
export function latestReviewsOf(db: Database, workerId: string) {
  const asked = { cursor: null, limit: 3, scope: {} };
  const { items } = publishedReviews(db, workerId, workerId, asked);
  const latest = items.map(({ id, author, rating, review_text }) => ({
    id,
    reviewer_name: author.name,
    rating,
    review_text,
  }));
  return { ...reviewsSummaryOf(db, workerId, workerId), latest };
}
