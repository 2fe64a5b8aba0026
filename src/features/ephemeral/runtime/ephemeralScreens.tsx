import type { EphemeralScreens } from './ephemeralRuntime.records.ts';

/** What other features show of stories and Reels. */
export const ephemeralScreens: EphemeralScreens | null = null;
