/*
 * Plays the music clip of a story and shows the title of its track. One effect starts the audio
 * element when all conditions for playing hold, and its cleanup pauses it when one of them ends.
 * The position stays in the element, so play resumes where it stopped.
 */
import { useEffect, useRef } from 'react';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import {
  findStoryTrack,
  type StoryAudio,
  storyMusicClipSeconds,
} from '../presentation/storyMusic.records.ts';
import { useEphemeralRuntime } from '../runtime/useEphemeralRuntime.ts';
import { useVisibilityEpoch } from '../runtime/useVisibilityEpoch.ts';

/** Plays one story's clip once, while the story plays and the page is seen. */
export function StoryMusicPlayer({ audio, active }: { audio: StoryAudio; active: boolean }) {
  const element = useRef<HTMLAudioElement>(null);
  const track = findStoryTrack(audio.track_id);
  const { start, volume } = audio;
  const end = start + storyMusicClipSeconds;
  const foreground = useEphemeralRuntime()?.foreground !== false;
  // `isDocumentVisible` is a plain call that cannot cause a render, so this hook is what brings
  // the component back to ask it again.
  useVisibilityEpoch();
  const plays = active && foreground && isDocumentVisible();

  useEffect(() => {
    const player = element.current;
    // A clip that has reached its end stays silent when the story resumes.
    if (!player || !plays || player.currentTime >= end) return undefined;
    player.volume = volume;
    player.muted = volume <= 0.01;
    // Only a player before the clip is moved; one that resumes is already inside it and keeps its
    // place.
    if (player.currentTime < start) player.currentTime = start;
    // A browser may refuse sound before a touch; the story then goes on without music.
    player.play().catch(() => {});
    return () => player.pause();
  }, [plays, start, end, volume]);

  if (!track) return null;
  return (
    <p className="mt-1 mr-17 ml-12 flex items-center gap-2 text-xs font-bold">
      <span
        aria-hidden
        className="grid size-6 shrink-0 place-items-center rounded-full bg-black/40"
      >
        ♪
      </span>
      <span className="truncate">{track.title}</span>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption */}
      <audio
        ref={element}
        src={track.url}
        preload="auto"
        onTimeUpdate={({ currentTarget: player }) => player.currentTime >= end && player.pause()}
      />
    </p>
  );
}
