/*
 * Reads one page of posts: the community's, the reader's circle's, one author's, or a collection
 * of posts the reader has marked. The request picks one of four SQL texts, which share their
 * numbered parameters, so that one paging call serves them all. The page yields only ids and
 * times; records, and activity if asked for, are built from it afterwards.
 */
import { contextType, exact, integer, oneOf, optional, text } from '#core/data/exact.ts';
import { feedPage } from '#features/posts/adapter/post.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { viewingMembers } from '../../domain/contexts.ts';
import { pageCursor, readPage } from '../../domain/cursors.ts';
import { isReadable, isReadableAs } from '../../domain/posts/access.ts';
import { withActivity } from '../../domain/posts/activity.ts';
import { postRecords } from '../../domain/posts/records.ts';
import { withProfilePosts } from '../../domain/posts/visitors/reads.ts';

const asked = exact({
  author_context_type: optional(contextType),
  author_context_id: optional(text(1, 120)),
  ...viewingMembers,
  feed_mode: optional(oneOf('community', 'following')),
  collection: optional(oneOf('saved', 'hidden', 'liked')),
  limit: optional(integer(1, 50)),
  cursor: pageCursor,
  activity_preview: optional(oneOf(true)),
});

/**
 * ?1 is the reader's context, ?2 the author where there is one, ?3 and ?4 the time and id at the
 * cursor, ?5 the limit. Time and id are compared as a pair in the order of sorting, so posts of
 * the same moment are neither skipped nor repeated between pages.
 */
const postsWhere = (condition: string) => `
  SELECT id, id AS post_id, created_at FROM post
  WHERE ${isReadable} AND ${condition} AND (created_at, id) < (?3, ?4)
  ORDER BY created_at DESC, id DESC LIMIT ?5`;

/**
 * If A is hidden, a repost whose original_id is A goes too. A null original_id matches nothing and
 * hides nothing.
 */
const isShownAs = (post: string) => `NOT EXISTS (SELECT 1 FROM post_mark hiding
  WHERE hiding.context_id = ?1 AND hiding.kind = 'hidden'
    AND hiding.post_id IN (${post}.id, ${post}.original_id))`;
const isShown = isShownAs('post');

/**
 * A feed by certain authors. Whoever hides a post does not meet it again in a repost, and of many
 * reposts of one post only the last that they may see is there.
 */
const feedBy = (isAuthor: (id: string) => string) =>
  postsWhere(`${isAuthor('author_id')}
    AND ${isShown}
    AND NOT EXISTS (SELECT 1 FROM post later WHERE later.original_id = post.original_id
      AND later.created_at > post.created_at AND ${isAuthor('later.author_id')}
        AND ${isReadableAs('later')} AND ${isShownAs('later')})`);

const ofCommunity = feedBy(() => 'TRUE');
/**
 * The condition is applied to later reposts as well, so one by an outsider does not displace one
 * from the circle.
 */
const ofCircle = feedBy(
  (id) => `${id} IN (SELECT other_id FROM network_circle WHERE context_id = ?1)`,
);
/**
 * An author's list leaves out neither hidden posts nor earlier reposts.
 */
const ofAuthor = postsWhere('author_id = ?2');
/** Newest first means here: kept last. A saved post is away while it is hidden. */
const ofCollection = `
  SELECT entry.id, post_id, entry.created_at FROM post_mark entry JOIN post ON post.id = post_id
  WHERE context_id = ?1 AND kind = ?2 AND ${isReadable} AND (entry.created_at, entry.id) < (?3, ?4)
    AND (kind <> 'saved' OR ${isShown})
  ORDER BY entry.created_at DESC, entry.id DESC LIMIT ?5`;

const feed = defineProcedure({
  name: 'get_post_feed',
  actor: 'reader',
  accepts: asked,
  check: feedPage,
  handler(call) {
    const { db, account, reader, payload } = call;
    const { limit = 20, cursor, activity_preview, ...filter } = payload;
    const { author_context_id, collection } = filter;
    // Marks belong to a context, so a collection cannot be read without one.
    if (!reader.type && (collection || !author_context_id)) refuse(400, 'viewer_required');

    // An author's list is the same in either mode; its cursor says whether it came with activity.
    const ofOne = author_context_id && { feed_mode: undefined, activity_preview };
    // The cursor is bound to this scope. ofOne comes last so that it overrides the mode in the
    // filter.
    const scope = { account_id: account.id, ...filter, ...ofOne };
    // A collection takes precedence over an author. The second element fills ?2 and is undefined
    // for the two general feeds.
    const [sql, only] = collection
      ? [ofCollection, collection]
      : author_context_id
        ? [ofAuthor, author_context_id]
        : [filter.feed_mode === 'following' ? ofCircle : ofCommunity];
    const page = readPage<{ id: string; post_id: string; created_at: string }>(
      db,
      sql!,
      [reader.id, only],
      { cursor, limit, scope },
    );
    // In a collection, id is that of the mark, which the cursor needs, and post_id is that of the
    // post.
    const ids = page.items.map(({ post_id }) => post_id);
    const items = postRecords(call, reader, ids);
    return { ...page, items: activity_preview ? withActivity(call, reader, items) : items };
  },
});

export default withProfilePosts(feed);
