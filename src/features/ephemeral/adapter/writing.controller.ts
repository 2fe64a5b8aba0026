import type { ReelService, StoryService } from './ephemeralCalls.records.ts';
import { createReelWriting } from './reelWriting.controller.ts';
import { createStoryWriting } from './storyWriting.controller.ts';

type WritingOptions = Omit<Parameters<typeof createStoryWriting>[0], 'storyService'> & {
  storyService: StoryService;
  reelService: ReelService;
};

/** All that writes stories and Reels; whoever only looks at them does without its code. */
export function createWriting({ storyService, reelService, ...options }: WritingOptions) {
  const stories = createStoryWriting({ storyService, ...options });
  const { remember } = stories;
  return { ...stories, ...createReelWriting({ reelService, remember, ...options }) };
}
export type Writing = ReturnType<typeof createWriting>;
