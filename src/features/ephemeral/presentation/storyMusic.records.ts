/*
 * Holds the music a story can carry, with the credit line for each track, and finds a track by its
 * id.
 */
import type { StoryPresentation } from '../adapter/presentation.records.ts';
import musicPromotion from './vesk-music-promotion.mp3';

export type StoryAudio = NonNullable<StoryPresentation['audio']>;

export const storyMusicClipSeconds = 15;

/** A new track also needs its row in `docs/licenses/music-licenses.md`. */
export const storyMusicCatalogue = [
  {
    id: 'vesk_music_promotion',
    title: 'Music Promotion',
    artist: 'Quillorant Studio',
    mood: 'Corporate',
    duration: '2:16',
    url: musicPromotion,
    attribution: 'Music Promotion, di Quillorant Studio (libreria musicale Quillorant)',
  },
] as const;

export type StoryTrack = (typeof storyMusicCatalogue)[number];

/**
 * Gives null for a missing id and for one that is no longer in the catalogue, so callers must
 * handle a story whose track is unknown.
 */
export const findStoryTrack = (id: string | null | undefined): StoryTrack | null =>
  storyMusicCatalogue.find((track) => track.id === id) ?? null;
