import type { KeptScreen, PlainScreen } from './entries.ts';

export const createPost: PlainScreen = {};

export const savedPosts: KeptScreen = { name: 'saved-posts', loading: 'Apertura Post salvati…' };

export const hiddenPosts: KeptScreen = {
  name: 'hidden-posts',
  loading: 'Caricamento post nascosti',
};
