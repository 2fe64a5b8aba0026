import { memo, startTransition, useCallback, useState } from 'react';
import { watchOnScreen } from '#core/onScreen.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { PostCard, type PostCardProps } from '../card/PostCard.tsx';
import { guessCardHeight } from './cardHeight.records.ts';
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

/** Two screens above and below: whoever scrolls or tabs on always finds the next cards drawn. */
const margin = '200% 0px';
const widestCard = () => Math.min(window.innerWidth, 660);
const inUse = ':focus, [aria-busy=true], [aria-expanded=true], [data-state=open]';

/**
 * One post of a long list. Far from the screen only its text stays, in a box as high as the card
 * was: the page keeps its length and its words can be searched, yet costs next to nothing.
 */
export const FeedRow = memo(function FeedRow(props: FeedRowProps) {
  const { post, isFirst, near, onNear, card } = props;
  const { id } = post;
  /** Null while the card is drawn. */
  const [farHeight, setFarHeight] = useState(() =>
    isFirst ? null : guessCardHeight(post, widestCard()),
  );

  const watch = useCallback(
    (row: HTMLElement | null) => {
      if (!row) return;
      const stop = watchOnScreen(
        row,
        ({ isIntersecting, boundingClientRect: { height } }) => {
          // The whole page is hidden, and will be back as it was.
          if (!height) return;
          if (isIntersecting) {
            near.add(id);
            onNear(id);
            startTransition(() => setFarHeight(null));
          } else if (!row.querySelector(inUse)) {
            near.delete(id);
            setFarHeight(height);
          }
        },
        { margin },
      );
      return () => {
        stop();
        near.delete(id);
      };
    },
    [id, near, onNear],
  );

  if (farHeight === null) {
    return (
      <div ref={watch}>
        <PostCard {...card} post={post} />
      </div>
    );
  }
  return (
    <div ref={watch} className="ql-post-card ql-post-far" style={{ height: farHeight }}>
      {post._author?.name ?? post.creator_full_name} {post.content}
    </div>
  );
});
