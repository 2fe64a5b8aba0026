import { parseInstant } from '#core/display/format.ts';
import { formatRelative } from '#core/display/relativeTime.ts';
import type { Story } from '../adapter/content.records.ts';
import { storyMusicClipSeconds } from '../presentation/storyMusic.records.ts';

export const storyDefaultDurationMs = 7000;
const shortestVideoMs = 1200;
const storyCloseZoneMaxPx = 190;
const storyCloseZoneRatio = 0.24;
const storySwipeCloseDistancePx = 95;
const storySwipeMaxSidewaysPx = 85;

export type StoryGroups = readonly { stories: readonly Story[] }[];

export interface StoryPosition {
  group: number;
  index: number;
}

/** `videoSeconds` is null for a picture, and until a video has been measured. */
export function storyDisplayMs({ audio }: Pick<Story, 'audio'>, videoSeconds: number | null) {
  if (audio.track_id) return storyMusicClipSeconds * 1000;
  if (!videoSeconds || !Number.isFinite(videoSeconds)) return storyDefaultDurationMs;
  return Math.max(shortestVideoMs, Math.round(videoSeconds * 1000));
}

/** Null after the last story of all. */
export function nextPosition(groups: StoryGroups, { group, index }: StoryPosition) {
  if (groups[group]?.stories[index + 1]) return { group, index: index + 1 };
  return groups[group + 1] ? { group: group + 1, index: 0 } : null;
}

export function previousPosition(groups: StoryGroups, { group, index }: StoryPosition) {
  if (index > 0) return { group, index: index - 1 };
  const before = groups[group - 1];
  return before
    ? { group: group - 1, index: Math.max(0, before.stories.length - 1) }
    : { group, index };
}

/** Where a swipe down closes the viewer, and a tap moves nothing. */
export const isInCloseZone = (y: number, windowHeight: number) =>
  y <= Math.min(storyCloseZoneMaxPx, storyCloseZoneRatio * windowHeight);

export const isClosingSwipe = (sideways: number, down: number) =>
  down > storySwipeCloseDistancePx && Math.abs(sideways) < storySwipeMaxSidewaysPx;

export const storyAuthorName = (story: Story) =>
  story.creator_name || (story.author_context_type === 'company' ? 'Azienda' : 'Lavoratore');

export const storyRelativeTime = (date: string | null | undefined) =>
  parseInstant(date) ? formatRelative(date) : null;

export interface Highlight {
  title: string;
  /** The newest first. */
  stories: readonly Story[];
}

export function groupHighlights(stories: readonly Story[]): Highlight[] {
  const time = ({ created_date }: Story) => parseInstant(created_date)?.getTime() ?? 0;
  const shown = stories.filter(({ is_draft, media_ids }) => !is_draft && media_ids.length);
  const byTitle = Map.groupBy(shown, (story) => story.highlight_title || 'Senza Titolo');
  return [...byTitle].map(([title, group]) => ({
    title,
    stories: group.toSorted((one, other) => time(other) - time(one)),
  }));
}
