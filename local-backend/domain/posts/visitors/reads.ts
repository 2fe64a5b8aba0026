/*
 * Serves a visitor the posts of a profile and the comments under one of them, page by page. Both
 * handlers open a visit and derive a scope from it, which goes to the page reader with the cursor
 * and out again in the reply. The page yields bare ids; the full records are read for those and
 * then adapted to what a visitor gets. Neither handler writes anything.
 */
import { also, exact, integer, oneOf, text, uuid } from '#core/data/exact.ts';
import { profileCommentsPage, profilePostPage } from '#features/profile/posts/pages.records.ts';
import {
  commentScopeOf,
  commentsPageSize,
  postScopeOf,
  postsPageSize,
} from '#features/profile/posts/profilePost.records.ts';
import { defineProcedure } from '../../../core/procedure.ts';
import { viewingMembers } from '../../contexts.ts';
import { pageCursor, readPage } from '../../cursors.ts';
import { commentRecords, countComments, readCommentsPage } from '../comments.ts';
import { postRecords } from '../records.ts';
import { isOnProfile, openVisit, visitMembers, visitorMark, visitorSide } from './visit.ts';

/**
 * The profile is named as the author here, while the comments name it by `profile_context_id`.
 * Only profiles of type 'worker' are accepted.
 */
const askedPosts = exact({
  ...visitorMark,
  ...viewingMembers,
  author_context_type: oneOf('worker'),
  author_context_id: text(1, 120),
  limit: integer(1, 50),
  cursor: pageCursor,
});

export const withProfilePosts = visitorSide((name) =>
  defineProcedure({
    name,
    actor: 'viewer',
    accepts: askedPosts,
    check: profilePostPage,
    handler(call) {
      const { db, context: viewer, payload } = call;
      const visit = openVisit(call, viewer, payload.author_context_id);
      const scope = postScopeOf(visit.visitor);
      // `visit.onProfile` must fill ?1 to ?3, because the cursor takes ?4 and ?5 and the limit ?6.
      // The id breaks ties: of posts a and b created at the same moment, b comes first, and a
      // cursor on b continues with a instead of skipping it. A larger limit is cut to
      // `postsPageSize` without a refusal.
      const page = readPage(
        db,
        `SELECT id, created_at FROM post WHERE ${isOnProfile} AND (created_at, id) < (?4, ?5)
         ORDER BY created_at DESC, id DESC LIMIT ?6`,
        visit.onProfile,
        { cursor: payload.cursor, limit: Math.min(payload.limit, postsPageSize), scope },
      );
      const ids = page.items.map(({ id }) => id);
      // `can_edit` is false even for the author's own context. The revisions and the grant are
      // what the client must send back with a like, a save or another write.
      const items = postRecords(call, viewer, ids).map((post) => ({
        ...post,
        can_edit: false,
        interaction: {
          like_revision: visit.revisionOf('like', post.id),
          save_revision: visit.revisionOf('save', post.id),
          grant_epoch: visit.grantOf(post.id),
          can_write: visit.canWrite,
        },
      }));
      // `items` has to follow the spread of `page`, or the bare rows would replace the full
      // records.
      const function_version = 'supabase-worker-public-posts-v1' as const;
      return { success: true as const, function_version, profile_scope: scope, ...page, items };
    },
  }),
);

const askedComments = also(
  exact({
    ...visitMembers,
    ...viewingMembers,
    post_id: uuid,
    profile_post_id: uuid,
    limit: integer(1, 100),
    cursor: pageCursor,
  }),
  (asked) => asked.post_id === asked.profile_post_id,
);

export const withProfileComments = visitorSide((name) =>
  defineProcedure({
    name,
    actor: 'viewer',
    accepts: askedComments,
    check: profileCommentsPage,
    // The comments are read under `post.id`, so for a repost they are its own, not those of the
    // original.
    handler(call) {
      const { context: viewer, payload } = call;
      const visit = openVisit(call, viewer, payload.profile_context_id);
      const post = visit.post(payload.post_id);
      const scope = commentScopeOf(visit.visitor, post.id);
      const limit = Math.min(payload.limit, commentsPageSize);
      const page = readCommentsPage(call, viewer, post.id, {
        cursor: payload.cursor,
        limit,
        scope,
      });
      const ids = page.items.map(({ id }) => id);
      // The professional label is taken out of the author, and `client_id` and `mentions` are
      // blanked whatever the record holds. The assertion on `profile_path` only changes its type.
      const items = commentRecords(call, viewer, ids).map((comment) => {
        const { professional_label: _, profile_path, ...author } = comment._author;
        const _author = { ...author, profile_path: profile_path! };
        return { ...comment, _author, client_id: null, mentions: [] };
      });
      // `count` is the length of this page and `comments_count` the whole number for this viewer:
      // with 45 comments and 20 on the page, they are 20 and 45.
      return {
        success: true as const,
        function_version: 'supabase-worker-public-post-comments-v1' as const,
        profile_scope: scope,
        ...page,
        items,
        count: items.length,
        comments_count: countComments(call, viewer, post.id),
      };
    },
  }),
);
