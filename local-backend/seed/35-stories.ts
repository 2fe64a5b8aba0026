/*
 * Publishes the highlights, two days apart from 20 days ago on, and then the reels, each on the
 * day it names itself.
 */
import { highlights, reels } from './stories/demoStories.ts';
import { openStudio } from './stories/publish.ts';
import { defineSeed } from './world.ts';

export default defineSeed(async (world) => {
  const { tellStory, showReel } = openStudio(world);
  for (const [index, highlight] of highlights.entries()) {
    world.daysAgo(20 - index * 2, '17:30');
    await tellStory(highlight);
  }
  for (const reel of reels) {
    world.daysAgo(reel.daysAgo, '12:15');
    await showReel(reel);
  }
});
