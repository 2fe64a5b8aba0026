/*
 * Reads comments on behalf of a reader and decides who may see or delete one. Lists work in two
 * steps: `readCommentsPage` picks the ids, leaving out those that a block hides, and
 * `commentRecords` turns ids into records. The second step checks no blocks or access itself, so
 * its caller answers for the ids it passes. Single comments go through `findReadableComment`,
 * except where ownership or a moderator's decision is enough.
 */
import type { CommentReaction } from '#features/posts/adapter/replies.records.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { type Context, mayAct, type Party, type Reader } from '../contexts.ts';
import { readPage } from '../cursors.ts';
import { identityCards } from '../identities.ts';
import { findReadablePost, isHeardUnder } from './access.ts';
import { authorRecord } from './records.ts';

export interface CommentRow {
  id: string;
  post_id: string;
  parent_id: string | null;
  client_id: string;
  author_type: Party['type'];
  author_id: string;
  content: string;
  mentions: string;
  image_id: string | null;
  created_at: string;
}

/**
 * `counts` and `image` are JSON text built by the query, and are parsed in `commentRecords`.
 */
interface ReadRow extends CommentRow {
  counts: string;
  viewer_reaction: CommentReaction | null;
  image: string | null;
}

/**
 * Rows come in the query's own order, not that of the ids passed, and an id without a comment is
 * simply absent. A comment without reactions gets an empty object as its counts; one without a
 * stored image gets null.
 */
const readRows = `
  SELECT c.*,
    (SELECT json_group_object(reaction, votes) FROM (SELECT reaction, count(*) AS votes
      FROM post_reaction WHERE comment_id = c.id GROUP BY reaction)) AS counts,
    (SELECT reaction FROM post_reaction WHERE comment_id = c.id AND context_id = ?1)
      AS viewer_reaction,
    (SELECT json_object('id', id, 'mime_type', mime_type, 'content_bytes', size,
        'created_date', created_at, 'updated_date', created_at)
      FROM media_asset WHERE id = c.image_id) AS image
  FROM post_comment c WHERE id IN (SELECT value FROM json_each(?2))
  ORDER BY created_at DESC, id DESC`;

/** Comments as the reader sees them, newest first. */
export function commentRecords({ db }: Pick<Tools, 'db'>, reader: Reader | null, ids: string[]) {
  const rows = db.all<ReadRow>(readRows, reader?.id, ids);
  // Looked up once for the whole list rather than per comment. The `!` below relies on a card for
  // every author.
  const authors = identityCards(
    db,
    rows.map(({ author_id }) => author_id),
  );
  // With a null reader, as moderators use it, `can_delete` is false, since no author id equals
  // undefined.
  return rows.map((row) => ({
    id: row.id,
    post_id: row.post_id,
    parent_id: row.parent_id,
    client_id: row.client_id,
    content: row.content,
    mentions: JSON.parse(row.mentions),
    created_date: row.created_at,
    author_context_type: row.author_type,
    author_context_id: row.author_id,
    _author: authorRecord(authors.get(row.author_id)!),
    reactions: { counts: JSON.parse(row.counts), viewer_reaction: row.viewer_reaction },
    image: row.image && JSON.parse(row.image),
    image_url: null,
    can_delete: reader?.id === row.author_id && mayAct(reader),
  }));
}

/** The ids of a page of a post's comments. */
export const readCommentsPage = (
  { db }: Pick<Tools, 'db'>,
  reader: Reader,
  postId: string,
  asked: Parameters<typeof readPage>[3],
) =>
  readPage(
    db,
    `SELECT id, created_at FROM post_comment
     WHERE post_id = ?2 AND (created_at, id) < (?3, ?4)
       AND ${isHeardUnder('(?2)')}
     ORDER BY created_at DESC, id DESC LIMIT ?5`,
    [reader.id, postId],
    asked,
  );

/** As many as the reader can find. */
export function countComments({ db }: Pick<Tools, 'db'>, reader: Reader, postId: string): number {
  // Uses the same block condition as `readCommentsPage`; if the two differed, the total would not
  // match what paging through the list yields.
  const sql = `SELECT count(*) AS n FROM post_comment WHERE post_id = ?2 AND ${isHeardUnder('(?2)')}`;
  return db.get<{ n: number }>(sql, reader.id, postId)!.n;
}

/**
 * Checks nothing about who asks, so callers must do that themselves, as `deletableComment` does by
 * comparing the author.
 */
export function findComment({ db }: Pick<Tools, 'db'>, id: string): CommentRow | undefined {
  return db.get<CommentRow>('SELECT * FROM post_comment WHERE id = ?', id);
}

/** A comment that no list shows somebody, or under a post that they may not read, does not exist for them. */
export function findReadableComment({ db }: Pick<Tools, 'db'>, reader: Reader, id: string) {
  // `isHeardUnder` wants a list of posts, and here just the comment's id is known, so its post is
  // looked up inside the same statement.
  const its = '(SELECT post_id FROM post_comment WHERE id = ?2)';
  const sql = `SELECT * FROM post_comment WHERE id = ?2 AND ${isHeardUnder(its)}`;
  const comment = db.get<CommentRow>(sql, reader.id, id);
  // Two separate tests: the query covers blocks around the comment's writer, this one whether the
  // post itself can be read.
  return comment && findReadablePost(db, reader, comment.post_id) ? comment : undefined;
}

export const readableComment = (tools: Pick<Tools, 'db'>, reader: Reader, id: string): CommentRow =>
  findReadableComment(tools, reader, id) ?? refuse(404, 'comment_not_found');

/** One's own, even where its post is out of reach by now; undefined when there is none to see. */
export function deletableComment(tools: Pick<Tools, 'db'>, context: Context, id: string) {
  // Ownership is tested before readability, or authors would lose hold of comments under posts now
  // closed to them. Somebody else's comment gives 403 when the reader can see it, and undefined
  // when not, just like one that does not exist.
  const own = findComment(tools, id);
  if (own?.author_id === context.id) return own;
  if (findReadableComment(tools, context, id)) refuse(403, 'not_allowed');
  return undefined;
}
