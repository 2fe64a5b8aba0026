/*
 * Lists, creates, deletes and reports the comments of Reels, and blocks their authors. Rows from
 * lists and new comments pass through `remember`, which keeps them by id and turns them into what
 * screens show. The later actions take the Reel, the revision or the author from those kept rows,
 * so a comment has to be listed or created here first. Creating, deleting and reporting run as
 * kept commands, in the same store that the known rows use.
 */
import { type CommentRow, toFlashReelComment } from './content.records.ts';
import type { ReelService } from './ephemeralCalls.records.ts';
import { type KnownRows, needsRefresh } from './knownRows.controller.ts';

interface NewComment {
  flashReelId: string;
  /** Made once for what was typed, and the same at every retry. */
  clientId: string;
  content: string;
}
interface OfComment {
  commentId: string;
}

const pageSize = 50;
/**
 * Bounds the search for one comment: at most 100 requests, which ask for 5000 comments.
 */
const mostPages = 100;

export function createReelComments(service: ReelService, known: KnownRows) {
  const { acting, guard, commands } = known;
  const comments = new Map<string, CommentRow>();

  // Both parts are also in a row from the backend, as `content_id` and `request_id`, so `remember`
  // can find the command that created it.
  const commandKey = (reelId: string, clientId: string) => `comment:${reelId}:${clientId}`;

  function remember(row: CommentRow) {
    comments.set(row.id, row);
    // It has arrived, whatever became of its reply.
    if (row.request_id) commands.forget(commandKey(row.content_id, row.request_id));
    return toFlashReelComment(row);
  }

  function commentOf(id: string): CommentRow {
    const comment = comments.get(id);
    if (!comment) throw needsRefresh();
    return comment;
  }

  async function list(asked: { flashReelId: string; limit?: number; cursor?: string | null }) {
    const { flashReelId: content_id, limit = pageSize, cursor } = asked;
    // A larger limit is cut: 80 is sent as 50. A missing `next_cursor` becomes null, which `find`
    // takes for the end.
    const { items, next_cursor = null } = await service.listFlashReelComments(
      { ...acting, content_id, limit: Math.min(limit, pageSize), ...(cursor && { cursor }) },
      guard,
    );
    return { comments: items.map(remember), next_cursor };
  }

  // Looks for the result in the map, not in the pages: `list` remembers the rows of each page that
  // it reads.
  async function find(flashReelId: string, id: string): Promise<CommentRow | undefined> {
    // The first page is entered as null. A null `next_cursor` at the end is therefore already in
    // the set and stops the loop, just as a cursor that repeats does.
    const passed = new Set<string | null>();
    for (let cursor: string | null = null; !comments.has(id) && passed.size < mostPages; ) {
      passed.add(cursor);
      ({ next_cursor: cursor } = await list({ flashReelId, cursor }));
      if (passed.has(cursor)) break;
    }
    return comments.get(id);
  }

  /** Once the backend has confirmed the comment, no read that follows can make it a failure. */
  async function create({ flashReelId: content_id, clientId, content }: NewComment) {
    const sent = { content_id, request_id: clientId, text: content };
    const receipt = await commands.run(commandKey(content_id, clientId), sent, (command) =>
      service.createFlashReelComment(command, guard),
    );
    const { id } = receipt;
    // The reply's own row comes first, then the one found in the list, then one put together here
    // at revision 1. A search that fails counts as not found. The `request_id` in `sent` lets
    // `remember` settle the command for the built row too.
    const row = receipt.item ??
      (await find(content_id, id).catch(() => {})) ?? {
        ...sent,
        id,
        revision: 1,
        created_at: new Date().toISOString(),
        context_type: acting.context_type,
        context_id: acting.context_id,
        can_delete: true,
      };
    // If the reply has no count and the reread fails, the caller gets null for an unknown count.
    const comments_count =
      receipt.comments_count ??
      (await known.reread(service.getFlashReelDetail, content_id).catch(() => {}))?.comments_count;
    return { comment: remember(row), comments_count: comments_count ?? null };
  }

  return {
    listFlashReelComments: list,
    createFlashReelComment: create,
    async deleteFlashReelComment({ commentId: id }: OfComment) {
      const { content_id, revision } = commentOf(id);
      // The deletion has to name a revision, so a row without one is refused before anything is
      // sent.
      if (!revision) throw needsRefresh();
      const deletion = { id, content_id, expected_revision: revision };
      return commands.runSurely(`comment-delete:${id}`, deletion, (command) =>
        service.deleteFlashReelComment(command, guard),
      );
    },
    async reportFlashReelComment({ commentId: comment_id }: OfComment) {
      const { content_id } = commentOf(comment_id);
      const report = { content_id, comment_id, reason: 'other' as const, details: '' };
      return commands.runSurely(`comment-report:${comment_id}`, report, (command) =>
        service.reportFlashReelComment(command, guard),
      );
    },
    async blockFlashReelCommentAuthor({ commentId }: OfComment) {
      const { context_type, context_id } = commentOf(commentId);
      if (!context_type || !context_id) throw needsRefresh();
      const author = { target_context_type: context_type, target_context_id: context_id };
      const source = { source_type: 'flash_reel_comment', source_id: commentId } as const;
      await service.blockFlashReelCommentAuthor(
        { ...acting, ...author, ...source, reason: 'user_choice' },
        guard,
      );
    },
  };
}
