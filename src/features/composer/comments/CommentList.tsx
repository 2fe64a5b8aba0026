/*
 * Turns the state of a comments query into what is read: a skeleton while `isAwaited`, otherwise
 * the rows with the error, the empty notice and the button for more. These are decided one by one,
 * so comments that are already loaded stay visible below a failure.
 */
import { CommentSkeletonList } from '#features/posts/card/pieces.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { CommentIcon } from '#ui/icons.ts';
import { Loading } from '#ui/states/Loading.tsx';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { type CommentCommands, CommentRow } from './CommentRow.tsx';
import type { Comments } from './useComments.ts';

type ReadComments = Comments['list'];

interface CommentListProps extends CommentCommands, ReadComments {
  comments: Comments['comments'];
  /**
   * Changes nothing but the wording of the retry and of the empty notice.
   */
  isOnProfile?: boolean;
}

export function CommentList(props: CommentListProps) {
  const { query, hasFailed, busy, isAwaited, more, ...rest } = props;
  // What remains goes to every row as its commands, so a prop meant for the list alone must be
  // named here or above.
  const { comments, isLimited, isOnProfile, ...commands } = rest;
  if (isAwaited) {
    return (
      <Loading label="Caricamento commenti" className="flex flex-col gap-5 py-2">
        <CommentSkeletonList count={4} />
      </Loading>
    );
  }
  // The empty notice needs a successful query too, so a failure does not pass for an empty
  // discussion.
  return (
    <div className="flex flex-col gap-4">
      {hasFailed && (
        <ErrorBox
          unasked={comments.length > 0}
          retryLabel={isOnProfile ? 'Riprova commenti' : undefined}
          busy={busy}
          onRetry={() => void query.refetch()}
        >
          Impossibile caricare i commenti.
        </ErrorBox>
      )}
      {comments.length > 0 && (
        <ul className="ql-post-comments-list">
          {comments.map((node) => (
            <CommentRow key={node.comment.client_id ?? node.comment.id} node={node} {...commands} />
          ))}
        </ul>
      )}
      {query.isSuccess && comments.length === 0 && (
        <Empty
          icon={CommentIcon}
          {...(isOnProfile
            ? { title: 'Nessun commento disponibile.' }
            : { title: 'Nessun commento ancora', text: 'Sii il primo a commentare' })}
        />
      )}
      {more && <LoadMore {...more}>Carica altri commenti</LoadMore>}
      {isLimited && (
        <p className="text-center text-xs text-muted">Sono mostrati i primi 100 commenti.</p>
      )}
    </div>
  );
}
