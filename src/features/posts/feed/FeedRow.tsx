import { memo, startTransition, useCallback, useState } from 'react';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { displayCount } from '#core/display/format.ts';
import { cx } from '#ui/cx.ts';
import { initials } from '#ui/marks/initials.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { postAuthorOf, postDateLabel, roleOf } from '../card/card.records.ts';
import { PostCard } from '../card/PostCard.tsx';
import type { PostCardProps } from '../card/usePostCard.ts';
import { drawWhenCalm } from './drawQueue.controller.ts';
import { heightBelowText, pictureHeight } from './postHeight.records.ts';
import type { NearPosts } from './useHomeFeedQuery.ts';

interface FeedRowProps {
  post: PostRecord;
  /** Drawn at once instead of when it is found to be near. */
  isFirst: boolean;
  windowWidth: number;
  near: NearPosts;
  onNear(postId: string): void;
  /** The same object for all rows and renders. */
  card: Omit<PostCardProps, 'post'>;
}

interface RowShape {
  isDrawn: boolean;
  wasSeen?: boolean;
  /** How high the card was when it was last drawn. */
  height?: number;
}

/** Two screens above and below: whoever scrolls or tabs on finds the next cards drawn. */
const margin = '200% 0px';
const inUse = ':focus, [aria-busy=true], [aria-expanded=true], [data-state=open]';
const isFar = (row: Element) => row.firstElementChild?.matches('.ql-post-far');

/**
 * One post of a long list. Far from the screen, and while the page flies by, it is a card in which nothing
 * can be pressed: the page keeps its length and its words can be searched, yet costs next to nothing.
 */
export const FeedRow = memo(function FeedRow(props: FeedRowProps) {
  const { post, isFirst, windowWidth, near, onNear, card } = props;
  const { id } = post;
  const [shape, setShape] = useState<RowShape>({ isDrawn: isFirst });

  const watch = useCallback(
    (row: HTMLElement | null) => {
      if (!row) return;
      // React keeps what it was told to no effect, and a row that is never drawn would hold it all.
      let isDrawn = !isFar(row);
      const draw = (isOnScreen: boolean) => {
        isDrawn = true;
        startTransition(() =>
          setShape(({ height }) => ({
            isDrawn: true,
            wasSeen: isOnScreen || height !== undefined,
          })),
        );
      };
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
            if (isFar(row)) stopWaiting = drawWhenCalm(row, draw);
          } else if (!row.querySelector(inUse)) {
            near.delete(id);
            if (!isDrawn) return;
            isDrawn = false;
            const { height } = boundingClientRect;
            setShape((last) => (last.isDrawn ? { isDrawn: false, height } : last));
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

  return (
    <div ref={watch}>
      {shape.isDrawn ? (
        <PostCard {...card} post={post} wasSeen={shape.wasSeen} />
      ) : (
        <FarPost post={post} height={shape.height} windowWidth={windowWidth} />
      )}
    </div>
  );
});

type FarPostProps = Pick<FeedRowProps, 'post' | 'windowWidth'> & { height: number | undefined };

/**
 * What the post is about, where it stands in the card, which is as high as it was or will be. Nothing of it
 * can be pressed. Its picture, its icons and its counts are parts of its background: a long feed holds
 * hundreds of these.
 */
function FarPost({ post, height, windowWidth }: FarPostProps) {
  const { original_post: original } = post;
  const author = postAuthorOf(post);
  const counts = [post.likes_count, post.comments_count, post.reposts_count].map(displayCount);
  const style = {
    ...(height ? { height } : { paddingBottom: heightBelowText(post, windowWidth) }),
    '--picture': `${pictureHeight(post, windowWidth)}px`,
  };
  return (
    <div className="ql-post-card ql-post-far" data-counts={counts.join('\t')} style={style}>
      <b data-initial={initials(author.name, 1)}>{author.name}</b>
      <small>{[roleOf(author), postDateLabel(post)].filter(Boolean).join(' · ')}</small>
      <p className="ql-post-text" data-collapsed>
        {post.content}
      </p>
      {original && (
        <p className={cx('ql-post-text', !original.media?.length && 'mx-3.25')} data-collapsed>
          {original.content}
        </p>
      )}
    </div>
  );
}
