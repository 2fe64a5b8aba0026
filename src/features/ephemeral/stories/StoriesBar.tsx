/*
 * Reads the stories of one profile or of everybody, leaves out those that have expired, marks
 * those just seen and groups the rest by author into a row of bubbles. Pressing a bubble fills
 * `playing`, which opens the viewer; closing empties it and has the lists read again shortly
 * after. `bar` decides in a fixed order between failure, loading, empty and bubbles. The viewer
 * stands beside that choice, so it stays mounted when the row gives way to another state.
 */
import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { useFailedRead } from '#core/hooks/useFailedRead.ts';
import { useFirstPageShown } from '#core/hooks/useFirstPageShown.ts';
import { useJustMoved } from '#core/hooks/useJustMoved.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { pagePath, type ProfileTarget } from '#core/routing/paths.ts';
import {
  CreateStoryBubble,
  StoriesEmptyBanner,
  StoryBubble,
  StoryRow,
} from '#features/posts/home/strips.tsx';
import { useIdentityImageUrl } from '#storage/images/identityImageContext.ts';
import { storyImageName } from '#storage/snapshots/home.records.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { Story } from '../adapter/content.records.ts';
import { useActivityListReader } from '../lists/useActivityListReader.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { LazyStoryViewer } from './LazyStoryViewer.tsx';
import { StoryMedia } from './StoryMedia.tsx';
import { groupStoriesByAuthor, orderStoryGroupsForViewer } from './storyGroups.records.ts';
import type { StoryGroups } from './storyPlayback.records.ts';
import { useUnexpired } from './useUnexpired.ts';

interface StoriesBarProps {
  /** One profile's stories; everybody's unless given. */
  targetContext?: ProfileTarget | null;
  showCreate?: boolean;
}

const rereadDelayMs = 500;
/** On somebody else's profile nobody can be invited to tell. */
const visitorTexts = {
  title: 'Nessuna story attiva',
  description: 'Le nuove Stories appariranno qui.',
};

/** One bubble for each author who has stories. */
export function StoriesBar({ targetContext: target = null, showCreate = true }: StoriesBarProps) {
  const runtime = useContentRuntime();
  const { accountId, scope } = runtime.binding;
  // A fixed pair, so that it can be spread as the last two arguments of the grouping and ordering
  // functions.
  const viewer = [scope.context_type, scope.context_id] as const;
  const client = useQueryClient();
  const navigate = useNavigate();
  const { query, enabled, ready, vetoViewer } = useActivityListReader({
    runtime,
    kind: 'story',
    target,
  });
  const { hasFailed, busy } = useFailedRead(query);
  // The groups in the order they play, as they were when the bubble was pressed. A re-read or a
  // story marked as seen regroups the bar, but not what the viewer is going through. Null means
  // closed.
  const [playing, setPlaying] = useState<StoryGroups | null>(null);
  // A read that began before a view was confirmed still calls the story unseen.
  const [seenIds, setSeenIds] = useState<readonly string[]>([]);
  // The mark goes on a copy, so the cached rows stay as they were read. An id may be added twice
  // without harm, and one that has left the list matches nothing.
  const stories = useUnexpired(query.data ?? []).map((story) =>
    seenIds.includes(story.id) ? { ...story, viewer_has_seen: true } : story,
  );
  const groups = groupStoriesByAuthor(stories, ...viewer);
  // Joined into a string because the array is new at each render: the same authors in the same
  // order then compare as equal.
  const hasMoved = useJustMoved(groups.map(({ key }) => key).join());
  // Both must agree: the page that offers it and the runtime that permits it.
  const canCreate = showCreate && runtime.canCreate;
  const isFirstPageShown = useFirstPageShown();

  useEffect(
    () =>
      onWindowEvent('pullToRefresh', () => {
        // The key is a prefix, so every cached query that begins with it becomes stale, whatever
        // follows.
        void client.invalidateQueries({ queryKey: ['stories-home'] });
      }),
    [client],
  );

  function open(index: number): void {
    if (!enabled) return;
    vetoViewer();
    // The index comes from the bubbles of this same render, so the group is there. It also tells
    // the ordering which bubble was pressed among all the groups.
    const group = groups[index]!;
    // One's own play alone: whoever looks at them has not asked for the others.
    setPlaying(group.isOwn ? [group] : orderStoryGroupsForViewer(groups, index, ...viewer));
  }

  function close(): void {
    setPlaying(null);
    // The timer is not tied to the component: it touches only the query client, so it may still
    // fire after the bar has gone.
    setTimeout(() => void client.invalidateQueries({ queryKey: ['stories-home'] }), rereadDelayMs);
  }

  function create(): void {
    vetoViewer();
    void navigate(`${pagePath('CreaStory')}?returnTo=Home`);
  }

  function bar(): ReactNode {
    // Failure is asked first, so that a read that failed shows its retry button and not a skeleton
    // without end.
    if (hasFailed) {
      return (
        <section data-stories-section>
          <ErrorBox unasked busy={!enabled || busy} onRetry={() => void query.refetch()}>
            Impossibile verificare le Stories.
          </ErrorBox>
        </section>
      );
    }
    // Until the reader is ready an empty list is no answer, and the banner for no stories would
    // appear too early.
    if (query.isPending || !ready) return <StoriesSkeleton />;
    // Spreading null or false adds no props, so the visitor's texts replace the banner's own only
    // on a profile where this viewer cannot create.
    if (!groups.length) {
      return (
        <section data-stories-section>
          <StoriesEmptyBanner
            isOwner={canCreate}
            onCreate={create}
            {...(target && !canCreate && visitorTexts)}
          />
        </section>
      );
    }
    // The bubble for creating gives way to one's own group, so the two are never side by side.
    return (
      <StoryRow hasMoved={hasMoved}>
        {canCreate && !groups.some(({ isOwn }) => isOwn) && <CreateStoryBubble onClick={create} />}
        {groups.map(({ key, isOwn, hasUnseen, creatorName, latestStory }, index) => (
          <StoryBubble
            key={key}
            label={isOwn ? 'La tua' : creatorName}
            unseen={hasUnseen}
            onClick={() => open(index)}
          >
            <StoryMedia
              story={latestStory}
              asLeft={storyImageName({
                contextType: latestStory.author_context_type,
                contextId: latestStory.author_context_id,
              })}
              alt={creatorName}
              className="size-full rounded-full"
            />
            {isFirstPageShown && <PortraitWarmUp author={latestStory.author} />}
          </StoryBubble>
        ))}
      </StoryRow>
    );
  }

  // The key mounts a new viewer when the runtime's lifetime changes, so nothing it remembered
  // passes into the next.
  return (
    <>
      {bar()}
      <LazyStoryViewer
        key={runtime.lifetimeKey}
        open={playing !== null}
        storyGroups={playing ?? []}
        currentUser={{ id: accountId }}
        viewerActorType={scope.context_type}
        viewerActorId={scope.context_id}
        onStoryViewed={(id) => setSeenIds((ids) => [...ids, id])}
        onOpenChange={close}
      />
    </>
  );
}

/** The viewer's header shows the portrait, and the saved Home is not painted without it. */
function PortraitWarmUp({ author }: Pick<Story, 'author'>) {
  // Called only for the loading it starts; the address it returns is not used here.
  useIdentityImageUrl(author, author?.avatar_url);
  return null;
}

function StoriesSkeleton() {
  return (
    <StoryRow busy>
      {[1, 2, 3, 4, 5, 6].map((place) => (
        <span
          key={place}
          // The saved Home stays for it: bubbles that were there must not become grey for a moment.
          data-post-media-ready={false}
          className="flex w-18 shrink-0 flex-col items-center"
        >
          <Skeleton round className="size-16" />
          <Skeleton className="mt-2 h-3 w-12" />
        </span>
      ))}
    </StoryRow>
  );
}
