import { storyDefaults } from '#features/ephemeral/adapter/presentation.records.ts';
import {
  type StoryAudio,
  storyMusicClipSeconds,
  type StoryTrack,
} from '#features/ephemeral/presentation/storyMusic.records.ts';

export const defaultStoryAudio: StoryAudio = storyDefaults.audio;

export const isSilent = (volume: number) => volume <= 0.01;

/** The ear hears loudness on a curve; on a straight line the slider's upper half would do little. */
export const gainOf = (volume: number) => (isSilent(volume) ? 0 : volume ** 3);

/** Seconds of "2:16" or "1:02:03"; 0 for anything else. */
export function parseTrackDuration(duration: string): number {
  if (!/^\d+(?::\d+){1,2}$/.test(duration)) return 0;
  return duration.split(':').reduce((seconds, part) => seconds * 60 + Number(part), 0);
}

export function formatClipTime(time: number): string {
  const seconds = Math.floor(Math.max(0, time || 0));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

export const latestClipStart = (track: StoryTrack) =>
  Math.max(0, parseTrackDuration(track.duration) - storyMusicClipSeconds);

/** Decoration: not measured from any track. */
export const storyWaveformBars = [
  24, 42, 30, 58, 46, 70, 38, 64, 83, 52, 34, 61, 76, 44, 28, 55, 72, 48, 80, 36, 62, 45, 74, 31,
  57, 82, 50, 39, 68, 43, 77, 54, 29, 65, 47, 71, 35, 59, 41, 26,
];
