/*
 * Stacks the stories bar above the Flash Reel section, which alone receives the preview ids.
 */
import { StoriesBar } from '../stories/StoriesBar.tsx';
import { FlashReelSection } from './FlashReelSection.tsx';

export function HomeEphemeralSections({ homePreviewIds }: { homePreviewIds: readonly string[] }) {
  return (
    <>
      <StoriesBar />
      <FlashReelSection homePreviewIds={homePreviewIds} />
    </>
  );
}
