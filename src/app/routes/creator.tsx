import type { PlainScreen } from './entries.ts';

export const createStory: PlainScreen = { when: (shell) => shell.ephemeralEnabled };

export const createReel: PlainScreen = { when: (shell) => shell.ephemeralEnabled };
