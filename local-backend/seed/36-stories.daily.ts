import { minute } from '../core/clock.ts';
import { todaysStories } from './stories/demoStories.ts';
import { openStudio } from './stories/publish.ts';
import { defineSeed } from './world.ts';

/** Stories last a day: whoever starts the application next week still finds some. */
export default defineSeed(async (world) => {
  const { clock, db } = world.backend;
  const { tellStory } = openStudio(world);
  const startedAt = Date.now();
  const telling = db.all(
    'SELECT author_id FROM ephemeral_content WHERE expires_at > ?',
    clock.now(),
  );
  const isTelling = (name: string) =>
    telling.some(({ author_id }) => author_id === world.through(name).id);
  for (const [index, story] of todaysStories.entries()) {
    clock.fix(startedAt - (todaysStories.length - index) * 35 * minute);
    try {
      if (!isTelling(story.by)) await tellStory(story);
    } catch (error) {
      // Since the first day people may have been blocked, renamed or erased: the others go on.
      if (!db.get("SELECT 1 FROM core_seed WHERE name LIKE '%-stories.daily %'")) throw error;
    }
  }
});
