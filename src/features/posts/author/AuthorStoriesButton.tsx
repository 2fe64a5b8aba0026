/*
 * Turns an author's picture into a button for their stories when the cached story list holds some
 * that still count, and otherwise leaves the given children in place. The list is narrowed to the
 * author, sorted and handed to the button; a press passes it to the author overlay, whose view
 * decides whether the viewer is shown. A story reported as seen is written back to the same cache
 * entry, and the ring follows from there.
 */
import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, Suspense } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import { useCachedData } from '#core/hooks/useCachedData.ts';
import type { Story } from '#features/ephemeral/adapter/content.records.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import type {
  EphemeralMedia,
  EphemeralRuntime,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { storyTime } from '#features/ephemeral/stories/storyGroups.records.ts';
import { useUnexpired } from '#features/ephemeral/stories/useUnexpired.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { StoryRing } from '#ui/marks/StoryRing.tsx';
import type { PostAuthor } from '../adapter/post.records.ts';
import { useAuthorOverlay } from './useAuthorOverlay.ts';

type StoryRuntime = EphemeralRuntime & { media: EphemeralMedia };
type Stories = readonly Story[];

/** What the author told lately, the oldest first, of the stories that the page has read anyway. */
function useAuthorStories(runtime: StoryRuntime | null, author: PostAuthor): Stories {
  // Without a runtime, null goes in place of a key: the hook must run on each render, whether or
  // not there is something to read.
  const all = useCachedData<Stories>(runtime && ephemeralListKey(runtime, 'story'));
  // Type and id must both match, as the id alone does not tell a worker from a company. A list not
  // yet cached counts as empty.
  const theirs = (all ?? []).filter(
    (story) =>
      story.author_context_type === author.context_type &&
      story.author_context_id === author.context_id,
  );
  // Ascending by time, so that index 0, where the viewer starts, is the oldest story still
  // running.
  return useUnexpired(theirs).sort((one, other) => storyTime(one) - storyTime(other));
}

interface AuthorStoriesButtonProps {
  author: PostAuthor;
  isCurrent: IsCurrent;
  /** What stands there for an author without stories. */
  children: ReactNode;
}

/** The author's picture with a ring that opens their stories. */
export function AuthorStoriesButton({ author, isCurrent, children }: AuthorStoriesButtonProps) {
  const runtime = useEphemeralRuntime();
  // Checking `media` does not narrow the type of the whole runtime, hence the cast, which holds
  // because of the check before it.
  const storyRuntime = runtime?.media ? (runtime as StoryRuntime) : null;
  const stories = useAuthorStories(storyRuntime, author);
  // The overlay and its hooks live in a component of their own, so they are mounted just for
  // authors with stories.
  if (!storyRuntime || !stories.length) return children;
  return <StoriesAvatar {...{ author, isCurrent, stories }} runtime={storyRuntime} />;
}

interface StoriesAvatarProps extends Omit<AuthorStoriesButtonProps, 'children'> {
  runtime: StoryRuntime;
  stories: Stories;
}

function StoriesAvatar({ author, isCurrent, stories, runtime }: StoriesAvatarProps) {
  const { StoryViewer } = runtime.media;
  const { accountId, scope } = runtime.binding;
  const client = useQueryClient();
  const { view, start, close } = useAuthorOverlay(runtime);

  function markSeen(id: string): void {
    // Replaces the one story and keeps the other objects as they are. With no cached list the
    // updater returns undefined, and React Query then leaves the cache alone. An open viewer keeps
    // the list it was started with.
    client.setQueryData<Stories>(ephemeralListKey(runtime, 'story'), (all) =>
      all?.map((story) => (story.id === id ? { ...story, viewer_has_seen: true } : story)),
    );
  }

  return (
    <>
      <button
        type="button"
        data-interactive
        aria-label="Apri Stories dell’autore"
        className="ql-press ql-post-author-avatar ql-post-story-avatar"
        onClick={() => {
          // Asked at the moment of the press, because the card may have stopped being current
          // since it was rendered.
          if (isCurrent()) start({ kind: 'stories', stories });
        }}
      >
        <StoryRing compact active={stories.some((story) => story.viewer_has_seen !== true)} />
        <AvatarImage
          identity={author}
          src={author.avatar}
          name={author.name}
          type={author.context_type}
          initialsLimit={1}
          size={36}
        />
      </button>
      {view?.kind === 'stories' && (
        <Suspense
          fallback={
            <p role="status" className="ql-post-shortcut-feedback">
              Apertura Stories…
            </p>
          }
        >
          <StoryViewer
            open
            currentUser={{ id: accountId }}
            stories={view.stories}
            initialIndex={0}
            viewerActorType={scope.context_type}
            viewerActorId={scope.context_id}
            onStoryViewed={markSeen}
            onOpenChange={(open) => !open && close()}
          />
        </Suspense>
      )}
    </>
  );
}
