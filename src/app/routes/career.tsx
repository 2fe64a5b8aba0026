import type { KeptScreen, PlainScreen } from './entries.ts';

export const analytics: PlainScreen = {};

export const progress: PlainScreen = {};

export const skillMatching: KeptScreen = { name: 'skill-matching' };
