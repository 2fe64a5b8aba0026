import { lazyOverlay } from '#ui/lazyView.tsx';
import { HomeEphemeralSections } from '../reels/HomeEphemeralSections.tsx';
import { LazyStoryViewer } from '../stories/LazyStoryViewer.tsx';
import { StoryMedia } from '../stories/StoryMedia.tsx';
import type { EphemeralScreens } from './ephemeralRuntime.records.ts';

/** What other features show of stories and Reels. Home's strips join the start; the viewers do not. */
export const ephemeralScreens: EphemeralScreens = {
  HomeEphemeralSections,
  StoryMedia,
  StoryViewer: LazyStoryViewer,
  FlashReelViewer: lazyOverlay(() => import('../reels/FlashReelViewer.tsx')),
};
