import { memo, startTransition, useCallback, useState } from 'react';
import { watchOnScreen } from '#core/onScreen.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { PostCard, type PostCardProps } from '../card/PostCard.tsx';
import { drawWhenCalm } from './drawQueue.controller.ts';
import { heightBelowText } from './farPost.records.ts';
import type { NearPosts } from './useHomeFeedQuery.ts';

interface FeedRowProps {
  post: PostRecord;
  /** Drawn at once instead of when it is found to be near. */
  isFirst: boolean;
  near: NearPosts;
  onNear(postId: string): void;
  /** The same object for all rows and renders. */
  card: Omit<PostCardProps, 'post'>;
}

/** Two screens above and below: whoever scrolls or tabs on finds the next cards drawn. */
const margin = '200% 0px';
const inUse = ':focus, [aria-busy=true], [aria-expanded=true], [data-state=open]';

/**
 * One post of a long list. Far from the screen only its text stays, where it stands in the card:
 * the page keeps its length and its words can be searched, yet costs next to nothing.
 */
export const FeedRow = memo(function FeedRow(props: FeedRowProps) {
  const { post, isFirst, near, onNear, card } = props;
  const { id } = post;
  /** How high the card was when it was last drawn; null while it is. */
  const [height, setHeight] = useState<number | null | undefined>(isFirst ? null : undefined);

  const watch = useCallback(
    (row: HTMLElement | null) => {
      if (!row) return;
      let stopWaiting = () => {};
      const stopWatching = watchOnScreen(
        row,
        ({ isIntersecting, boundingClientRect }) => {
          // The whole page is hidden, and will be back as it was.
          if (!boundingClientRect.height) return;
          stopWaiting();
          if (isIntersecting) {
            near.add(id);
            onNear(id);
            if (!row.classList.contains('ql-post-far')) return;
            stopWaiting = drawWhenCalm(row, () => startTransition(() => setHeight(null)));
          } else if (!row.querySelector(inUse)) {
            near.delete(id);
            setHeight((last) => (last === null ? boundingClientRect.height : last));
          }
        },
        { margin },
      );
      return () => {
        stopWatching();
        stopWaiting();
        near.delete(id);
      };
    },
    [id, near, onNear],
  );

  if (height === null) {
    return (
      <div ref={watch}>
        <PostCard {...card} post={post} />
      </div>
    );
  }
  const paddingBottom = heightBelowText(post, Math.min(window.innerWidth, 660));
  return (
    <div
      ref={watch}
      className="ql-post-card ql-post-far"
      style={height ? { height } : { paddingBottom }}
    >
      <b>{post._author?.name ?? post.creator_full_name}</b>
      <p className="ql-post-text" data-collapsed>
        {post.content}
      </p>
      {post.original_post && <p className="ql-post-text">{post.original_post.content}</p>}
    </div>
  );
});
