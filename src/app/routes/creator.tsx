import { lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

export const createStory: PlainScreen = {
  when: (shell) => shell.ephemeralEnabled,
};

const FlashReelCreatorPage = lazyView(
  () => import('#features/creator/reel/FlashReelCreatorPage.tsx'),
);

export const createReel: PlainScreen = {
  when: (shell) => shell.ephemeralEnabled,
  render: () => <FlashReelCreatorPage />,
};
