import { oneOf } from '#core/data/exact.ts';
import { isTooLong } from '#core/data/textLength.ts';
import type { toLegacyStoryRecord } from '#features/ephemeral/adapter/content.records.ts';
import type { StoryDraftInput } from '#features/ephemeral/adapter/creator.records.ts';
import { storyDefaults } from '#features/ephemeral/adapter/presentation.records.ts';
import { type EditorOverlay, storyOverlays } from '../stage/overlays.records.ts';

export const storyVideoMaxSeconds = 15;
export const storyVideoMaxBytes = 32 * 1024 ** 2;
export const storyImageMaxBytes = 10 * 1024 ** 2;
export const longestCaption = 220;
export const longestHighlightName = 40;

/** The object itself names the story: other media, another story. */
export interface StoryMedia {
  /** A resumed draft has none: its file is with the backend already. */
  blob: Blob | null;
  draftBlob: Blob | null;
  url: string;
  mediaType: 'image' | 'video';
  durationSec: number;
}

export const storyLifetimes = [
  { key: '24h', title: 'Oggi', caption: '24 ore' },
  { key: '48h', title: 'In corso', caption: '48 ore' },
  { key: 'highlight', title: 'In vetrina', caption: 'Profilo' },
] as const;
const isLifetime = oneOf(...storyLifetimes.map(({ key }) => key));

/** What is asked last, as typed. The highlight keeps its name while another lifetime is chosen. */
export interface StoryPublishChoices
  extends Required<Pick<StoryDraftInput, 'visibility' | 'lifetime' | 'caption'>> {
  highlight_title: string;
}

export interface StoryComposition {
  media: StoryMedia | null;
  mediaTransform: typeof storyDefaults.media_transform;
  overlays: readonly EditorOverlay[];
  audio: typeof storyDefaults.audio;
  selectedFilter: typeof storyDefaults.filter_id;
  choices: StoryPublishChoices;
}

export const emptyStory: StoryComposition = {
  media: null,
  mediaTransform: storyDefaults.media_transform,
  overlays: [],
  audio: storyDefaults.audio,
  selectedFilter: storyDefaults.filter_id,
  choices: {
    visibility: { followers: true, recruiters: true },
    lifetime: '24h',
    caption: '',
    highlight_title: 'Vetrina',
  },
};

export type StoryDraftRecord = ReturnType<typeof toLegacyStoryRecord>;

export const choicesOfDraft = (draft: StoryDraftRecord): StoryPublishChoices => ({
  visibility: {
    followers: draft.audience_workers ?? true,
    recruiters: draft.audience_companies ?? true,
  },
  lifetime: isLifetime(draft.lifetime) ? draft.lifetime : emptyStory.choices.lifetime,
  caption: draft.caption,
  highlight_title: draft.highlight_title || emptyStory.choices.highlight_title,
});

/** A text that is still too long must not keep the whole story out of its draft. */
const ifItFits = (text: string, longest: number) => (isTooLong(text, longest) ? '' : text.trim());

/** All that is saved of a story beside its file. */
export const contentOf = ({ choices, ...story }: StoryComposition) => ({
  overlays: storyOverlays(story.overlays),
  audio: story.audio,
  media_transform: story.mediaTransform,
  filter_id: story.selectedFilter,
  visibility: choices.visibility,
  lifetime: choices.lifetime,
  caption: ifItFits(choices.caption, longestCaption),
  highlight_title: ifItFits(choices.highlight_title, longestHighlightName),
});

export const toDraftInput = (story: StoryComposition): StoryDraftInput => ({
  ...contentOf(story),
  media: { blob: story.media?.blob, type: story.media?.mediaType },
});
