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
  draftBlob: Blob | null;
  url: string;
  mediaType: 'image' | 'video';
  durationSec: number;
}

export interface StoryComposition {
  media: StoryMedia | null;
  mediaTransform: typeof storyDefaults.media_transform;
  overlays: readonly EditorOverlay[];
  audio: typeof storyDefaults.audio;
  selectedFilter: typeof storyDefaults.filter_id;
}

export const emptyStory: StoryComposition = {
  media: null,
  mediaTransform: storyDefaults.media_transform,
  overlays: [],
  audio: storyDefaults.audio,
  selectedFilter: storyDefaults.filter_id,
};

export type StoryDraftRecord = ReturnType<typeof toLegacyStoryRecord>;

export const presentationOf = (story: StoryComposition) => ({
  overlays: storyOverlays(story.overlays),
  audio: story.audio,
  media_transform: story.mediaTransform,
  filter_id: story.selectedFilter,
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
