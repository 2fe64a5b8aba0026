/*
 * Plays groups of stories one after another in a panel. The outer component checks that there is a
 * story to start with and mounts the player, which keeps the position, the hold, the open layer
 * and the closing state. From these follows `isPlaying`, which drives both the slide and the
 * music. The slide reports its end, which leads to the next position or, after the last story, to
 * closing. Each story passes through `reactions.latest` before it is shown, while the groups
 * themselves stay as they were at the opening.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { CloseIcon, LikeIcon, NextIcon, PreviousIcon } from '#ui/icons.ts';
import type { Story } from '../adapter/content.records.ts';
import { ViewerButton, ViewerPanel } from '../presentation/ViewerPanel.tsx';
import type { StoryViewerProps } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { StoryActionsMenu } from './StoryActionsMenu.tsx';
import { StoryInsights } from './StoryInsights.tsx';
import { StoryMusicPlayer } from './StoryMusicPlayer.tsx';
import { StorySlide } from './StorySlide.tsx';
import {
  nextPosition,
  previousPosition,
  storyAuthorName,
  type StoryGroups,
  storyRelativeTime,
} from './storyPlayback.records.ts';
import { useStoryGestures } from './useStoryGestures.ts';
import { useStoryReactions } from './useStoryReactions.ts';

/**
 * The viewer can only ask to be closed, so the two-way callback gives way to one without an
 * argument.
 */
type Props = Omit<StoryViewerProps, 'onOpenChange'> & { onClose(): void };

const closeDelayMs = 180;

/** Plays the stories of one or more authors in turn. Every opening starts afresh. */
export default function StoryViewer(props: Props) {
  const { open, storyGroups, stories = [], initialGroupIndex = 0, initialIndex = 0 } = props;
  // Kept out here to outlast the player, which is unmounted while `open` is false; a set made
  // inside would be empty at every opening.
  const [registered] = useState(() => new Set<string>());
  // A plain list becomes a single group, so the player has to know only groups. An empty
  // `storyGroups` falls back in the same way as a missing one.
  const groups = storyGroups?.length ? storyGroups : [{ stories }];
  // The player reads its first group and story without a check and relies on this one: a start
  // outside the lists draws nothing.
  if (!open || !groups[initialGroupIndex]?.stories[initialIndex]) return null;
  // The player reads its start only when it mounts, so the key has to change with it: going from
  // '0:2' to '1:0' while open makes a new player.
  return (
    <StoryPlayer
      key={`${initialGroupIndex}:${initialIndex}`}
      {...props}
      {...{ groups, registered }}
    />
  );
}

function StoryPlayer(props: Props & { groups: StoryGroups; registered: Set<string> }) {
  const { initialGroupIndex = 0, initialIndex = 0 } = props;
  // Frozen at the opening: if the list were refreshed or sorted again during play, the same
  // position would point to another story.
  const [groups] = useState(props.groups);
  const [position, setPosition] = useState({ group: initialGroupIndex, index: initialIndex });
  const [isHeld, setHeld] = useState(false);
  const [layer, setLayer] = useState<'menu' | 'insights' | null>(null);
  const [closing, setClosing] = useState(false);
  // An id rather than a flag: after a step the old id no longer matches, so the next story's music
  // waits for its own picture.
  const [shownId, setShownId] = useState<string | null>(null);
  const frame = useRef<HTMLDivElement>(null);
  const reactions = useStoryReactions(props);
  const { canCreate } = useContentRuntime();
  // Both go with the role that allowed them. Left open, they would hold the story for ever.
  if (layer && !canCreate) setLayer(null);
  const { stories } = groups[position.group]!;
  const story = reactions.latest(stories[position.index]!);
  const isPlaying = !isHeld && !layer && !closing;

  // Closing takes two steps. This one stops the play and marks the panel through `data-closing`;
  // the parent hears of it 180 ms later, so the panel stays mounted for that time. A second call
  // changes nothing and does not restart the timer.
  const close = () => setClosing(true);
  const reportClosed = useEffectEvent(props.onClose);
  useEffect(() => {
    if (!closing) return undefined;
    const timer = setTimeout(() => reportClosed(), closeDelayMs);
    return () => clearTimeout(timer);
  }, [closing]);

  // The menu skips with this too, so the layer goes first: left open, it would hold the story that
  // follows.
  function next(): void {
    const to = nextPosition(groups, position);
    setLayer(null);
    if (to) setPosition(to);
    else close();
  }
  // Going back never closes the viewer, since there is a position to set in every case.
  const previous = () => setPosition(previousPosition(groups, position));
  const gestures = useStoryGestures({ next, previous, close, setHeld });

  function onKey({ key, target }: KeyboardEvent): void {
    // An open menu or sheet has the keys to itself, so the arrows do not change the story behind
    // it.
    if (layer) return;
    // The space bar already presses a focused button, so it is left alone there; elsewhere it
    // toggles the hold.
    if (key === 'ArrowRight') next();
    else if (key === 'ArrowLeft') previous();
    else if (key === ' ' && !(target instanceof HTMLButtonElement)) setHeld(!isHeld);
  }

  // Progress is written straight into a CSS variable of the current bar, because as state it would
  // render the whole viewer at every frame. Slide, music and insights are keyed by the story's id,
  // so a step throws away their clock, audio position and replies.
  return (
    <ViewerPanel label="Stories" data-closing={closing} onClose={close} onKey={onKey}>
      <div ref={frame} className="ql-ephemeral-frame touch-none" {...gestures.frame}>
        <div className="absolute inset-0" {...gestures.media}>
          <StorySlide
            key={story.id}
            story={story}
            isPlaying={isPlaying}
            onProgress={(progress) =>
              frame.current
                ?.querySelector<HTMLElement>('[aria-current=step]')
                ?.style.setProperty('--progress', String(progress))
            }
            onShown={(isShown) => setShownId(isShown ? story.id : null)}
            onSeen={() => reactions.registerView(story)}
            onEnd={next}
          />
        </div>
        <header className="ql-safe-top pointer-events-none absolute inset-x-0 top-0 px-3">
          <StoryProgressBars stories={stories} currentIndex={position.index} />
          <div className="flex items-center gap-2">
            <StoryAuthor story={story} />
            <StoryActionsMenu
              story={story}
              open={layer === 'menu'}
              onOpenChange={(open) => setLayer(open ? 'menu' : null)}
              onSkip={next}
              onLeave={close}
            />
            <ViewerButton icon={CloseIcon} label="Chiudi story" onClick={close} />
          </div>
          <StoryMusicPlayer
            key={story.id}
            audio={story.audio}
            active={isPlaying && shownId === story.id}
          />
        </header>
        <footer className="ql-safe-bottom pointer-events-none absolute inset-x-0 bottom-0 flex flex-col px-3">
          {story.can_edit ? (
            <StoryInsights
              key={story.id}
              story={story}
              open={layer === 'insights'}
              onOpenChange={(open) => setLayer(open ? 'insights' : null)}
              onCounts={(counts) => reactions.change(story.id, counts)}
            />
          ) : (
            reactions.canLike && (
              <ViewerButton
                icon={LikeIcon}
                label={
                  story.viewer_has_liked ? 'Rimuovi like dalla story' : 'Metti like alla story'
                }
                data-liked={story.viewer_has_liked === true}
                aria-disabled={reactions.likes.pendingIds.includes(story.id)}
                className="self-end"
                onClick={() => void reactions.likes.toggle(story)}
              />
            )
          )}
        </footer>
      </div>
      <div className="ql-ephemeral-steps">
        <ViewerButton
          icon={PreviousIcon}
          label="Story precedente"
          className="bg-white/15"
          onClick={previous}
        />
        <ViewerButton
          icon={NextIcon}
          label="Story successiva"
          className="bg-white/15"
          onClick={next}
        />
      </div>
    </ViewerPanel>
  );
}

/** The current bar's fill is written by the playing story, outside React. */
function StoryProgressBars(props: { stories: readonly Story[]; currentIndex: number }) {
  const { stories, currentIndex } = props;
  // The key of a bar changes when it becomes current or stops being so, and React then makes a new
  // element. That discards the `--progress` written from outside: going back from the third story
  // to the second leaves no old fill on the third bar.
  return (
    <div
      role="img"
      aria-label={`Story ${currentIndex + 1} di ${stories.length}`}
      className="flex gap-1.5 py-3"
    >
      {stories.map(({ id }, index) => (
        <span
          key={`${id}:${index === currentIndex}`}
          aria-current={index === currentIndex ? 'step' : undefined}
          className="ql-ephemeral-bar"
        >
          <span
            className="ql-ephemeral-bar-fill"
            style={index < currentIndex ? { transform: 'none' } : undefined}
          />
        </span>
      ))}
    </div>
  );
}

function StoryAuthor({ story }: { story: Story }) {
  const name = storyAuthorName(story);
  // These elements have no key and stay mounted from story to story, which lets the `aria-live`
  // paragraph announce a change of author or time.
  return (
    <>
      <AvatarImage
        identity={story.author}
        src={story.creator_profile_image}
        name={name}
        type={story.author_context_type}
        initialsLimit={1}
        protectNativeActions
      />
      <p className="min-w-0 grow" aria-live="polite">
        <span className="block truncate font-semibold">{name}</span>
        <span className="block truncate text-xs opacity-85">
          {storyRelativeTime(story.published_at ?? story.created_date)}
        </span>
      </p>
    </>
  );
}
