import { createBackendError, errorCode } from '#core/data/errors.ts';
import { rowsOf } from '#core/data/pagedQuery.ts';
import { type ErrorTest, isNotArrived } from '#core/data/refusals.ts';
import type {
  CommentReaction,
  CommentsPage,
  PostComment,
} from '#features/posts/adapter/replies.records.ts';

export interface CommentNode {
  readonly comment: PostComment;
  readonly replies: CommentNode[];
}

/** Newest first. An answer to a comment that is not loaded stands by itself. */
export function commentTree(comments: readonly PostComment[]): CommentNode[] {
  const nodes = new Map(
    comments.map((comment): [string, CommentNode] => [comment.id, { comment, replies: [] }]),
  );
  const top: CommentNode[] = [];
  for (const node of nodes.values()) {
    const parent = nodes.get(node.comment.parent_id ?? '');
    (parent?.replies ?? top).push(node);
  }
  const timeOf = ({ comment }: CommentNode) => Date.parse(comment.created_date ?? '') || 0;
  const sort = (level: CommentNode[]) => {
    level.sort((a, b) => timeOf(b) - timeOf(a));
    for (const { replies } of level) sort(replies);
  };
  sort(top);
  return top;
}

export const commentAuthorName = ({ _author, author_context_type }: PostComment) =>
  _author?.name || (author_context_type === 'company' ? 'Azienda' : 'Utente');

export const refusedImageText = 'Usa un’immagine JPEG, PNG o WebP fino a 10 MB.';

/** Nothing was written because of what the comment holds; `message` says what to change. */
export const refusedContent = (message: string, cause: unknown) =>
  Object.assign(createBackendError(400, 'REFUSED_COMMENT_CONTENT'), { message, cause });

/** Nothing was written, and the message tells the person why. */
export const isExplained: ErrorTest = (error) =>
  isNotArrived(error) || errorCode(error) === 'REFUSED_COMMENT_CONTENT';

export const isWritten = (pages: CommentsPage[], clientId: string) =>
  rowsOf(pages).some(({ client_id }) => client_id === clientId);

/** Not where further pages may hold it. */
export const isMissing = (pages: CommentsPage[], id: string) =>
  pages.at(-1)?.has_more === false &&
  pages[0]?.limited !== true &&
  !rowsOf(pages).some((row) => row.id === id);

type Reactions = NonNullable<PostComment['reactions']>;

/** One reaction for each person: another one takes its place, the same one takes it back. */
export function reactTo(
  reactions: Reactions | null | undefined,
  pressed: CommentReaction,
): Reactions {
  const counts = { ...reactions?.counts };
  const before = reactions?.viewer_reaction ?? null;
  const after = before === pressed ? null : pressed;
  if (before) counts[before] = (counts[before] ?? 1) - 1;
  if (after) counts[after] = (counts[after] ?? 0) + 1;
  return { counts, viewer_reaction: after };
}
