/*
 * Decides whether a page of posts or comments from the backend may be used, first by its shape and
 * then by its place in the list. The page rules check members and sizes, and the two factories at
 * the end tie a page to the scope that was asked for and the cursor that was sent. One wrong entry
 * refuses the whole page.
 */
import {
  also,
  anything,
  type Checked,
  count,
  distinct,
  exact,
  flag,
  nullable,
  oneOf,
  type Rule,
  uuidString,
  wholeList,
  zonedTimestamp,
} from '#core/data/exact.ts';
import {
  type CommentScope,
  commentsPageSize,
  type Entry,
  isOlderEntry,
  isScope,
  type ProfileScope,
  postsPageSize,
  profileComment,
  profilePost,
} from './profilePost.records.ts';

/**
 * The scope is left open here and compared with the requested one in `continues`.
 */
const cursor = exact({ scope: anything, created_date: zonedTimestamp, id: uuidString });
export type PageCursor = Checked<typeof cursor>;

export interface Page<Item extends Entry> {
  items: Item[];
  has_more: boolean;
  next_cursor: PageCursor | null;
}

const pageMembers = <Item extends Entry>(item: Rule<Item>, max: number) => ({
  success: oneOf(true),
  profile_scope: anything,
  items: distinct(wholeList(item, max), ({ id }) => id),
  has_more: flag,
  next_cursor: nullable(cursor),
});

export const profilePostPage = exact({
  ...pageMembers(profilePost, postsPageSize),
  function_version: oneOf('supabase-worker-public-posts-v1'),
});

/**
 * Two items need a count of 2 and a comments_count of at least 2, which covers the whole
 * discussion.
 */
export const profileCommentsPage = also(
  exact({
    ...pageMembers(profileComment, commentsPageSize),
    function_version: oneOf('supabase-worker-public-post-comments-v1'),
    count,
    comments_count: count,
  }),
  (page) => page.count === page.items.length && page.comments_count >= page.count,
);

/** It goes on behind the cursor that was sent, newest first, and its own cursor names its end. */
function continues(
  { profile_scope, items, has_more, next_cursor }: Page<Entry> & { profile_scope: unknown },
  scope: ProfileScope,
  sent: PageCursor | null,
): boolean {
  // The first item is compared with the sent cursor, later ones with their predecessor. On a first
  // page there is no cursor, so the first item passes.
  const isOrdered = items.every((item, index) => {
    const before = items[index - 1] ?? sent;
    return !before || isOlderEntry(item, before);
  });
  if (!isOrdered || !isScope(profile_scope, scope)) return false;
  // Without a full pair the page is good only as a last one: neither more to come nor a cursor.
  if (!has_more || !next_cursor) return !has_more && !next_cursor;
  // An empty page that promises more fails below, as no last entry can match its cursor.
  const last = items.at(-1);
  return (
    isScope(next_cursor.scope, scope) &&
    next_cursor.id === last?.id &&
    next_cursor.created_date === last.created_date
  );
}

export const postPageFor = (scope: ProfileScope, sent: PageCursor | null) =>
  also(
    profilePostPage,
    (page) =>
      continues(page, scope, sent) &&
      page.items.every((post) => post.author_context_id === scope.author_context_id),
  );

export const commentsPageFor = (scope: CommentScope, sent: PageCursor | null) =>
  also(
    profileCommentsPage,
    (page) =>
      continues(page, scope, sent) &&
      page.items.every(({ post_id, can_delete, _author }) => {
        const isOwn =
          _author.context_type === scope.viewer_context_type &&
          _author.context_id === scope.viewer_context_id;
        // A right to delete somebody else's comment refuses the page. An own comment without that
        // right is accepted.
        return post_id === scope.post_id && (isOwn || !can_delete);
      }),
  );
