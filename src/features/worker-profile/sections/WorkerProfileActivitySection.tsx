/*
 * Draws the activity of a profile from data handed in through props: stories, reels, music and
 * posts, in that order. Each block must first be allowed by the section access, then have
 * something to show; for stories and posts the owner gets a note in place of missing content.
 * Clicks on the posts pass through a capture handler that asks visitors without an account to sign
 * in. The music block is held back by a wrapper that mounts it when it comes near the viewport.
 */
import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { PostCard, PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { Numeric } from '../page/profile.records.ts';
import { FlashReelStrip, type FlashReelStripProps } from './FlashReelStrip.tsx';
import { ProfileSectionCard, SectionEmptyState } from './kit.tsx';

/**
 * The keys by which `sectionAccess` opens or closes a block. `spotify` governs the block passed as
 * `musicBlock`.
 */
type Part = 'stories' | 'reels' | 'spotify' | 'posts';

/**
 * Extends the props of the reel strip because the whole object is spread into it below; a prop
 * added here reaches the strip as well.
 */
export interface ActivityProps extends FlashReelStripProps {
  sectionAccess?: Partial<Record<Part, boolean>> | null;
  storiesSummary?: { count?: Numeric; highlights?: Numeric } | null;
  posts?: readonly PostRecord[];
  postsLoading?: boolean;
  currentUser?: AccountRecord | null;
  integrationsEnabled?: boolean;
  /** Mounted only when it comes near the viewport. */
  musicBlock?: ReactNode;
  /**
   * Makes clicks on posts ask for sign-in, and is also passed to each post card as `forceVisitor`.
   */
  anonymousMode?: boolean;
  onRequireAuth?(reason: string): void;
  onOpenStories?(): void;
}

const ownerNotes: Record<ContextType, Record<'stories' | 'posts', string>> = {
  worker: {
    stories: 'Non hai ancora pubblicato Stories professionali.',
    posts: 'Non hai ancora pubblicato aggiornamenti professionali.',
  },
  company: {
    stories: 'L’azienda non ha ancora pubblicato Stories.',
    posts: 'L’azienda non ha ancora pubblicato aggiornamenti.',
  },
};

/**
 * Activity that the page has read already. A visitor never sees an empty block of it. Reached by a
 * page that gives `ProfileTabContent` no `activityContent`; ours read theirs part by part.
 */
export default function WorkerProfileActivitySection(props: ActivityProps) {
  // The default only replaces an undefined `posts`, so the length checks below work for a page
  // that passes none. Without a `contextType` the notes are those of a worker.
  const { isOwner, posts = [], postsLoading, anonymousMode, contextType = 'worker' } = props;
  // Only an explicit `false` closes a part. A missing key, or no access record at all, leaves it
  // open, and the owner is never shut out.
  const allows = (part: Part) => isOwner || props.sectionAccess?.[part] !== false;
  if (!(['stories', 'reels', 'spotify', 'posts'] as const).some(allows)) return null;

  // `Number(...) || 0` turns a missing or unreadable figure into 0: undefined gives NaN and then
  // 0, while "3" gives 3. The keys double as the captions on the tiles.
  const tiles = Object.entries({
    'Stories visibili': Number(props.storiesSummary?.count) || 0,
    'In evidenza': Number(props.storiesSummary?.highlights) || 0,
  });
  // One figure above zero is enough, and then both tiles are shown: 0 visible and 2 highlighted
  // still counts as having stories.
  const hasStories = tiles.some(([, figure]) => figure > 0);
  // `isOwner` can be fixed here because both places that call this are reached by the owner alone:
  // a visitor with no stories, or with no posts once loading is over, is stopped by the conditions
  // around them.
  const note = (part: 'stories' | 'posts') => (
    <SectionEmptyState isOwner ownerText={ownerNotes[contextType][part]} />
  );

  /** Without an account only the photos open. */
  function askToSignIn(event: MouseEvent): void {
    // `closest` lets a click on an image pass, and with it whatever the post card does with that
    // click.
    if (!anonymousMode || (event.target as Element).closest('img')) return;
    // This runs in the capture phase, before the handlers inside the card. Both calls are needed:
    // the first stops a link from navigating, the second keeps the click from reaching the buttons
    // of the card.
    event.preventDefault();
    event.stopPropagation();
    props.onRequireAuth?.('interagire con questo post');
  }

  return (
    <>
      {allows('stories') && (isOwner || hasStories) && (
        <Card>
          {hasStories ? (
            <Pressable
              data-public-browse-control="true"
              className="ql-press grid w-full grid-cols-2 gap-3"
              onClick={props.onOpenStories}
            >
              {tiles.map(([caption, figure]) => (
                <span key={caption} className="rounded-md bg-sunken p-3 text-xs text-muted">
                  <span className="block text-xl font-bold text-text">{figure}</span> {caption}
                </span>
              ))}
            </Pressable>
          ) : (
            note('stories')
          )}
        </Card>
      )}
      {allows('reels') && <FlashReelStrip {...props} />}
      {props.integrationsEnabled && allows('spotify') && props.musicBlock && (
        <DeferredActivityBlock>{props.musicBlock}</DeferredActivityBlock>
      )}
      {allows('posts') && (isOwner || postsLoading || posts.length > 0) && (
        <>
          <ProfileSectionCard
            icon={NewsIcon}
            title="Post recenti"
            text="Post e contenuti professionali"
          />
          {!postsLoading && posts.length === 0 && note('posts')}
          <div className="flex flex-col gap-2.5 px-2.5 empty:hidden" onClickCapture={askToSignIn}>
            {postsLoading
              ? [0, 1].map((place) => <PostCardSkeleton key={place} />)
              : posts.map((post) => (
                  <PostCard
                    key={post.id}
                    post={post}
                    currentUser={props.currentUser}
                    forceVisitor={anonymousMode}
                  />
                ))}
          </div>
        </>
      )}
    </>
  );
}

/**
 * Shows a skeleton until the box comes near the viewport, then mounts the children for good:
 * nothing sets `isNear` back to false, so scrolling away does not unmount them.
 */
export function DeferredActivityBlock({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  // Where `IntersectionObserver` does not exist the block starts as near and its children are
  // mounted at once; otherwise they would stay hidden behind the skeleton forever.
  const [isNear, setNear] = useState(typeof IntersectionObserver === 'undefined');
  useEffect(() => {
    if (isNear || !box.current) return;
    // The margin widens the viewport by 240px above and below. In a window 800px high, a block
    // further down is mounted once its top edge is within 1040px of the top of the window.
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setNear(true),
      { rootMargin: '240px 0px' },
    );
    observer.observe(box.current);
    // Runs on unmount and also when `isNear` changes, so the observer is gone as soon as it has
    // done its work.
    return () => observer.disconnect();
  }, [isNear]);
  // The skeleton gives the box a height to observe; an empty one would be hidden by `empty:hidden`
  // and never intersect. After mounting, the same class removes the box if the children render
  // nothing.
  return (
    <div ref={box} className="empty:hidden">
      {isNear ? children : <Skeleton className="h-28" />}
    </div>
  );
}
