import { pagePath, profilePath } from '#core/routing/paths.ts';
import type { toLegacyStoryRecord } from '#features/ephemeral/adapter/content.records.ts';
import type { StoryDraftInput } from '#features/ephemeral/adapter/creator.records.ts';
import { storyDefaults } from '#features/ephemeral/adapter/presentation.records.ts';
import { type EditorOverlay, storyOverlays } from '../stage/overlays.records.ts';

export const storyVideoMaxSeconds = 15;
export const storyVideoMaxBytes = 32 * 1024 ** 2;
export const storyImageMaxBytes = 10 * 1024 ** 2;

/** The object itself names the story: other media, another story. */
export interface StoryMedia {
  /** A resumed draft has none: its file is with the backend already. */
  blob: Blob | null;
  url: string;
  mediaType: 'image' | 'video';
  durationSec: number;
}

export interface StoryComposition {
  media: StoryMedia | null;
  mediaTransform: typeof storyDefaults.media_transform;
  overlays: readonly EditorOverlay[];
  audio: typeof storyDefaults.audio;
  filterId: typeof storyDefaults.filter_id;
}

export const emptyStory: StoryComposition = {
  media: null,
  mediaTransform: storyDefaults.media_transform,
  overlays: [],
  audio: storyDefaults.audio,
  filterId: storyDefaults.filter_id,
};

export type StoryDraftRecord = ReturnType<typeof toLegacyStoryRecord>;

export const presentationOf = (story: StoryComposition) => ({
  overlays: storyOverlays(story.overlays),
  audio: story.audio,
  media_transform: story.mediaTransform,
  filter_id: story.filterId,
});

export const toDraftInput = (story: StoryComposition): StoryDraftInput => ({
  ...presentationOf(story),
  media: { blob: story.media?.blob, type: story.media?.mediaType },
});

export const storyLifetimes = [
  { key: '24h', title: 'Oggi', caption: '24 ore' },
  { key: '48h', title: 'In corso', caption: '48 ore' },
  { key: 'highlight', title: 'In vetrina', caption: 'Profilo' },
] as const;

export type StoryPublishChoices = Required<
  Pick<StoryDraftInput, 'visibility' | 'lifetime' | 'caption' | 'highlight_title'>
>;

/** Where the address says to go after the creator; null leaves it to the history. */
export function returnPath(query: URLSearchParams): string | null {
  const page = query.get('returnTo');
  if (!page) return null;
  const profiles = new Map([
    ['ProfiloLavoratore', { type: 'worker', context_id: query.get('workerId') }],
    ['ProfiloAzienda', { type: 'company', context_id: query.get('companyId') }],
  ]);
  return profilePath(profiles.get(page)) ?? pagePath(page);
}

/** Whether the address asks for another profile than the acting one. */
export function isMeantForAnother(
  query: URLSearchParams,
  acting: { context_type: string; context_id: string },
): boolean {
  const type = query.get('contextType');
  const id = (type === 'worker' || type === 'company') && query.get(`${type}Id`);
  return Boolean(id) && (type !== acting.context_type || id !== acting.context_id);
}
