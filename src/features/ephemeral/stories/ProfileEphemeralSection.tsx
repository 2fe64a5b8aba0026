/*
 * Puts the story bar, the highlights and the Reels of one profile under one another, all for the
 * same target. Without a content runtime it renders nothing, and that check has to stay in the
 * parent: the bar and the highlights call `useContentRuntime`, which would throw there. Highlights
 * are a read of their own, grouped into buttons that open the viewer on one group's stories.
 */
import { useState } from 'react';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { StarIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { CardHeading } from '#ui/surfaces/CardHeading.tsx';
import { useActivityListReader } from '../lists/useActivityListReader.ts';
import { FlashReelSection } from '../reels/FlashReelSection.tsx';
import { hasContent } from '../runtime/ephemeralRuntime.controller.ts';
import { useContentRuntime, useEphemeralRuntime } from '../runtime/useEphemeralRuntime.ts';
import { LazyStoryViewer } from './LazyStoryViewer.tsx';
import { StoriesBar } from './StoriesBar.tsx';
import { StoryMedia } from './StoryMedia.tsx';
import { groupHighlights, type Highlight } from './storyPlayback.records.ts';

interface ProfileEphemeralSectionProps {
  targetType: ProfileTarget['context_type'];
  targetId: string;
  canCreate?: boolean;
  profileActivity?: boolean;
  /** What a visitor may see; everything unless given. */
  sectionAccess?: { stories?: boolean; reels?: boolean } | null;
}

/** The stories, highlights and Reels of one worker or company. */
export function ProfileEphemeralSection(props: ProfileEphemeralSectionProps) {
  // Only an explicit false hides a part. `{ stories: false }` takes away the bar and the
  // highlights together and leaves the Reels, while null or a missing field hides nothing.
  const { canCreate = false, profileActivity = false, sectionAccess } = props;
  const target = { context_type: props.targetType, context_id: props.targetId };
  if (!hasContent(useEphemeralRuntime())) return null;
  return (
    <section aria-label="Storie e Reel del profilo" className="flex min-w-0 flex-col gap-4">
      {sectionAccess?.stories !== false && (
        <>
          <StoriesBar targetContext={target} showCreate={canCreate} />
          <ProfileHighlights target={target} />
        </>
      )}
      {sectionAccess?.reels !== false && (
        <FlashReelSection targetContext={target} profileActivity={profileActivity} />
      )}
    </section>
  );
}

function ProfileHighlights({ target }: { target: ProfileTarget }) {
  const runtime = useContentRuntime();
  const list = { runtime, kind: 'story', target, highlights: true } as const;
  const { query, enabled, ready, vetoViewer } = useActivityListReader(list);
  // Holds the group as it was when pressed, so a re-read that regroups the list does not change
  // what is playing. Null leaves the viewer unmounted.
  const [chosen, setChosen] = useState<Highlight | null>(null);
  // Rows that are there before the reader is ready count as none, and without a group the whole
  // card stays away, heading included. Titles serve as React keys below, so each may occur only
  // once.
  const highlights = ready ? groupHighlights(query.data ?? []) : [];

  function open(highlight: Highlight): void {
    // A press while the list is disabled is dropped, before it can veto or open anything.
    if (!enabled) return;
    vetoViewer();
    setChosen(highlight);
  }

  return (
    <>
      {highlights.length > 0 && (
        <Card>
          <CardHeading icon={StarIcon} level={3} title="Vetrine" />
          <div data-swipe-ignore className="ql-scroller mt-2 flex items-start gap-3 pt-1">
            {highlights.map((highlight, index) => (
              <HighlightButton
                key={highlight.title}
                {...highlight}
                delayMs={index * 50}
                onClick={() => open(highlight)}
              />
            ))}
          </div>
        </Card>
      )}
      {chosen && (
        <LazyStoryViewer open stories={chosen.stories} onOpenChange={() => setChosen(null)} />
      )}
    </>
  );
}

/**
 * Needs a highlight with at least one story, since the first one is the picture. The badge with
 * the count appears from two stories up. The delay grows by 50 ms a place, so the third button
 * starts to rise after 100.
 */
function HighlightButton(props: Highlight & { delayMs: number; onClick(): void }) {
  const { title, stories, delayMs, onClick } = props;
  return (
    <button
      type="button"
      aria-label={title}
      className="ql-press ql-ephemeral-rise w-18 shrink-0"
      style={{ animationDelay: `${delayMs}ms` }}
      onClick={onClick}
    >
      <span className="relative mx-auto block size-16 rounded-full border-2 border-line p-0.5">
        <StoryMedia story={stories[0]!} alt={title} className="size-full rounded-full" />
        {stories.length > 1 && (
          <span className="absolute -right-1 -bottom-1 min-w-5 rounded-full bg-accent px-1 text-2xs leading-5 font-bold text-on-accent">
            {stories.length}
          </span>
        )}
      </span>
      <span className="mt-1.5 line-clamp-2 text-2xs">{title}</span>
    </button>
  );
}
