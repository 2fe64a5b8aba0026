/*
 * Draws one post as a card or, when it is editorial, as a detail view with its discussion
 * underneath. usePostCard turns the props into a shared model, which the header, body, actions and
 * menu read, while the removal and report state made here is handed down beside it. A failure
 * raised by an action comes back up through onFailure and is shown by the notices near the top.
 * Comments open in a sheet over the immersive layout, but in the editorial one the same command
 * moves to the section already on the page.
 */
import { memo, Suspense, useRef, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { lazyOverlay, lazyView } from '#ui/lazyView.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import { useReportPost } from '../media/useReportPost.ts';
import { useStaggeredReveal } from '../reveal/useStaggeredReveal.ts';
import { CommentSkeletonList } from './pieces.tsx';
import { PostActions, VisitorActions } from './PostActions.tsx';
import { PostActivityRow } from './PostActivityRow.tsx';
import { PostBody } from './PostBody.tsx';
import { PostHeader } from './PostHeader.tsx';
import { PostNotices } from './PostNotices.tsx';
import { subjectOf } from './card.records.ts';
import { type PostCardProps, usePostCard } from './usePostCard.ts';
import { useRemoval } from './useRemoval.ts';

/**
 * The dynamic imports sit inside functions, so loading the card does not by itself load the
 * comment code. Both components may suspend while it arrives, hence the Suspense around each use.
 */
const CommentsSheet = lazyOverlay(() => import('#features/composer/comments/CommentsSheet.tsx'));
const InlineComments = lazyView(() => import('#features/composer/comments/InlineComments.tsx'));

const rising = {
  selector: '[data-post-reveal-body]',
  viewport: true,
  translateY: 14,
  duration: 520,
};
const still = { disabled: true };

/** One post with everything that people do with it. What is not open does not exist. */
export const PostCard = memo(function PostCard(props: PostCardProps) {
  // This model goes whole to the children, so they all ask the same isCurrent and see the same
  // post and scope.
  const card = usePostCard(props);
  const { post, scope, isEditorial, isCurrent } = card;
  const root = useRef<HTMLDivElement>(null);
  const discussion = useRef<HTMLElement>(null);
  const removal = useRemoval(card, root);
  const subject = subjectOf(post);
  const report = useReportPost(subject.id, scope, card.postService, subject.revision);
  // Text of the last failed action, or null when there is nothing to tell. PostActions sets it and
  // PostNotices shows it.
  const [failure, setFailure] = useState<string | null>(null);
  // Three values: null means the sheet was never asked for and is not mounted, true means open,
  // false means closed again but still mounted. Closing therefore sets false, not null, so the
  // sheet itself receives open={false}.
  const [comments, setComments] = useState<boolean | null>(null);
  // A card rises only on its first showing in a list. The detail view, a post still being sent and
  // one already seen get the disabled options instead.
  const isStill = isEditorial || post._optimistic || props.wasSeen;
  const reveal = useStaggeredReveal(post.id, isStill ? still : rising);
  // Must stay below the hooks, as React needs the same hooks on each render, also on the one where
  // the card vanishes. The second test drops a repost that names itself as its original: with
  // post.id 7 and original_post.id 7 nothing is drawn.
  if (removal.state === 'removed' || post.original_post?.id === post.id) return null;

  // Passed to PostActions as onComments. It does nothing once isCurrent() says no.
  function openComments(): void {
    if (!isCurrent()) return;
    if (!isEditorial) return setComments(true);
    // The section can take focus from code because it has tabIndex -1. Focus is told not to
    // scroll, as scrollIntoView has just chosen the position and a second scroll could move it.
    // Both calls are skipped when the section was not drawn.
    discussion.current?.scrollIntoView({ block: 'start' });
    discussion.current?.focus({ preventScroll: true });
  }

  const { commentService: service, postWorkflow: workflow } = card;
  // Either the full set of props for the comment components or a falsy value. If scope, service or
  // workflow is missing, neither the inline discussion nor the sheet is drawn, even when comments
  // is true.
  const commenting = scope && service && workflow && { post, scope, service, workflow };
  // On a repost the pictures belong to the original post, which may be absent; hasPictures is then
  // false.
  const shown = card.isRepost ? post.original_post : post;
  // True from the question before a removal onwards, not just while the card collapses. The header
  // then gives up its button that opens the post.
  const isBusy = removal.state !== 'idle';
  // Without pictures the activity row stands under the body. With them it is left out here, since
  // the gallery has its own place for activity over the pictures.
  const hasPictures = Boolean(shown?.media?.length);
  return (
    <div
      ref={root}
      data-post-layout={isEditorial ? 'editorial' : 'immersive'}
      className={cx('-mx-2.5', removal.state === 'collapsing' && 'overflow-clip')}
    >
      <article
        ref={reveal}
        id={`post-${post.id}`}
        aria-label={`Post di ${card.author.name || 'autore'}`}
        data-removal={removal.state}
        className={cx(
          'ql-post-card',
          isEditorial && 'ql-post-detail',
          post._optimistic && 'opacity-70',
        )}
      >
        <PostHeader card={card} isBusy={isBusy} />
        <PostNotices failure={failure} report={report} removal={removal} />
        <PostBody card={card} isBusy={isBusy} />
        <SendingState post={post} />
        {scope && !hasPictures && <PostActivityRow post={post} />}
        {scope && (
          <PostActions
            card={card}
            removal={removal}
            report={report}
            onComments={openComments}
            onFailure={setFailure}
          />
        )}
        {!scope && (card.visit || card.profileComments) && <VisitorActions card={card} />}
      </article>
      {isEditorial && commenting && (
        <section
          ref={discussion}
          tabIndex={-1}
          aria-label="Discussione del post"
          className="px-5 outline-none"
        >
          <Suspense
            fallback={
              <div role="status" aria-busy aria-label="Caricamento commenti">
                <CommentSkeletonList count={2} />
              </div>
            }
          >
            <InlineComments {...commenting} />
          </Suspense>
        </section>
      )}
      {comments !== null && commenting && (
        <Suspense>
          <CommentsSheet {...commenting} open={comments} onClose={() => setComments(false)} />
        </Suspense>
      )}
    </div>
  );
});

/** Posts of this device that the backend has not confirmed. */
function SendingState({ post }: { post: PostRecord }) {
  // The order matters because a post may carry several flags: failed wins over offline, and
  // offline over being sent. One that is both _offline and _optimistic reads "In attesa di
  // connessione". With no flag set the text is falsy and no paragraph is drawn.
  const text = post._failed
    ? 'Invio fallito'
    : post._offline
      ? 'In attesa di connessione'
      : post._optimistic && 'Invio in corso...';
  return (
    text && (
      <p role="status" className="ql-post-content pt-2 text-xs text-muted">
        {text}
      </p>
    )
  );
}

/** The shape of a card that is about to come. */
export function PostCardSkeleton({ className }: { className?: string }) {
  return (
    <div
      role="status"
      aria-busy
      aria-label="Caricamento post"
      className={cx('ql-post-card ql-post-skeleton -mx-2.5', className)}
    >
      <div className="flex items-center gap-3">
        <Skeleton round className="size-11" />
        <div className="flex grow flex-col gap-2">
          <Skeleton className="h-3.5 w-32" />
          <Skeleton className="h-3 w-44" />
        </div>
      </div>
      <Skeleton className="h-3.5 w-full" />
      <Skeleton className="h-3.5 w-3/4" />
      <div className="flex gap-6 pt-2">
        {[0, 1, 2, 3, 4, 5].map((tool) => (
          <Skeleton key={tool} round className="size-5" />
        ))}
      </div>
    </div>
  );
}
