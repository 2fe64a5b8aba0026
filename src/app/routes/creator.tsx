/*
 * Two plain screens, each with its own lazily imported page, share one guard: without
 * `shell.ephemeralEnabled` neither applies. The pages receive nothing from the shell as props.
 */
import { lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

const StoryCreatorPage = lazyView(() => import('#features/creator/story/StoryCreatorPage.tsx'));

export const createStory: PlainScreen = {
  when: (shell) => shell.ephemeralEnabled,
  render: () => <StoryCreatorPage />,
};

const FlashReelCreatorPage = lazyView(
  () => import('#features/creator/reel/FlashReelCreatorPage.tsx'),
);

export const createReel: PlainScreen = {
  when: (shell) => shell.ephemeralEnabled,
  render: () => <FlashReelCreatorPage />,
};
