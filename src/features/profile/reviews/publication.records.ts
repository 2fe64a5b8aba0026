/*
 * Describes the replies about reviews an author wrote, and checks them against what was asked. A
 * reply passes through its envelope, its rows, their order and its cursor, in that sequence, and
 * the first mismatch throws a code of its own. A publish or retract answers with the same packet
 * as a list, cut down to one row, which `checkPublicationReceipt` then compares with the command.
 */
import { codeError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  characters,
  contextType,
  distinct,
  exact,
  flag,
  hash,
  having,
  integer,
  list,
  nullable,
  oneOf,
  type Rule,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';
import { isInReviewOrder, isSameJson, reviewsPageSize } from './reviews.records.ts';

const date = also(text(1), (value) => !Number.isNaN(Date.parse(value)));

/**
 * The text may have spaces around it but must not be blank: "  Brava " passes here, whereas
 * `reviewText` in the reviews records refuses it.
 */
const authoredReview = exact({
  id: uuidString,
  rating: integer(1, 5),
  review_text: also(characters(1, 2400), (value) => value.trim() !== ''),
  reviewed_at: date,
  target: exact({
    context_type: oneOf('company'),
    context_id: text(1, 120, /^[\w-]+$/),
    name: text(1, 240, /\S/),
  }),
  revision: hash,
  publication_selected: flag,
  can_publish: flag,
});
export type AuthoredReview = Checked<typeof authoredReview>;

/**
 * Replies must carry exactly this string, so the backend and this constant have to change
 * together.
 */
export const publicationVersion = 'supabase-review-publication-v1' as const;

/**
 * Takes the row rule as a parameter so that one envelope serves twice: with `authoredReview` for
 * the full type, and with `anything` to judge the envelope before the rows.
 */
const packetOf = <Row>(row: Rule<Row>) =>
  having({
    ok: oneOf(true),
    function_version: oneOf(publicationVersion),
    action: oneOf('list', 'publish', 'retract'),
    context_type: contextType,
    context_id: text(1),
    scope: exact({
      account_id: text(1),
      context_type: contextType,
      context_id: text(1),
      grant_id: uuidString,
      grant_version: hash,
    }),
    items: list(row, reviewsPageSize),
    has_more: flag,
    next_cursor: nullable(exact({ scope: anything, reviewed_at: date, id: uuidString })),
  });

export const reviewPublicationPacket = packetOf(authoredReview);
export type ReviewPublicationPacket = Checked<typeof reviewPublicationPacket>;

const envelope = packetOf(anything);
/**
 * Two rows with the same id make the whole page fail.
 */
const rows = distinct(wholeList(authoredReview), ({ id }) => id);

export interface AuthoredReviewsRequest extends Acting {
  limit?: number;
  cursor?: object | null;
}

export interface PublicationCommand extends Acting {
  review_id: string;
  expected_revision: string;
  publication_selected: boolean;
}

/**
 * Returns the reply typed with its checked rows, or throws. `author` is the account and context
 * that asked; the reply must name that context both at its top and in its scope.
 */
export function checkReviewPublicationPacket(
  reply: unknown,
  author: Acting,
  action: ReviewPublicationPacket['action'] = 'list',
): ReviewPublicationPacket {
  const isAuthor = (named: ProfileTarget) => isSameContext(named, author);
  // A change must come back with exactly one item and no further page. With `has_more` the cursor
  // must carry the reply's own scope; without it there must be no cursor.
  const fits =
    envelope(reply) &&
    reply.action === action &&
    isAuthor(reply) &&
    isAuthor(reply.scope) &&
    reply.scope.account_id === author.expected_account_id &&
    (action === 'list' || (reply.items.length === 1 && !reply.has_more)) &&
    (reply.has_more ? isSameJson(reply.next_cursor?.scope, reply.scope) : !reply.next_cursor);
  if (!fits) throw codeError('INVALID_REVIEW_PUBLICATION_PACKET');

  const { items, next_cursor: cursor } = reply;
  // Rows come before order, because comparing the order parses dates that this step has just
  // checked.
  if (!rows(items)) throw codeError('INVALID_REVIEW_PUBLICATION_ROW');
  if (!isInReviewOrder(items)) throw codeError('INVALID_REVIEW_PUBLICATION_ORDER');
  const last = items.at(-1);
  // The cursor must point at the last row shown, or the next page would skip or repeat reviews. On
  // an empty page `last` is undefined, so a cursor there fails as well.
  if (cursor && (cursor.id !== last?.id || cursor.reviewed_at !== last.reviewed_at)) {
    throw codeError('INVALID_REVIEW_PUBLICATION_CURSOR');
  }
  return { ...reply, items };
}

/**
 * Proves that the change asked for is the one that was made.
 */
export function checkPublicationReceipt(reply: unknown, command: PublicationCommand) {
  const action = command.publication_selected ? 'publish' : 'retract';
  const packet = checkReviewPublicationPacket(reply, command, action);
  // The one-item rule for publish and retract guarantees this first row.
  const { id, publication_selected, revision } = packet.items[0]!;
  // The revision must differ from the one the command expected. A reply that has the right flag
  // but the old revision is therefore refused as no proof of a change.
  const isDone =
    id === command.review_id &&
    publication_selected === command.publication_selected &&
    revision !== command.expected_revision;
  if (!isDone) throw codeError('INVALID_REVIEW_PUBLICATION_RECEIPT');
  return packet;
}

/**
 * Both operations of the service resolve to the same kind of packet, so a changed review arrives
 * in the format of a list row.
 */
type Operation<Command> = (
  command: Command,
  guard?: { assertCurrent(): void },
) => Promise<ReviewPublicationPacket>;

export interface ReviewPublicationService {
  getAuthoredReviews: Operation<AuthoredReviewsRequest>;
  setReviewPublication: Operation<PublicationCommand>;
}

export interface AuthoredReviewsSnapshot {
  /** `uncertain`: a change may or may not stand, and none is taken before the next read. */
  status: 'idle' | 'loading' | 'appending' | 'ready' | 'error' | 'uncertain' | 'disposed';
  items: readonly AuthoredReview[];
  hasMore: boolean;
  /** The next page did not come; what was read before stays. */
  moreFailed: boolean;
  pendingId: string | null;
  notice: string | null;
}
