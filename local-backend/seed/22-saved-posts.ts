/*
 * Lets a few people save posts of others, looked up when the seed runs because post ids are new
 * each time.
 */
import { defineSeed } from './world.ts';

/** Whose newest public post each of them keeps. */
const saved: Record<string, string[]> = {
  marco: ['chiara', 'tommaso'],
  sara: ['davide', 'nadia'],
  ahmed: ['tommaso'],
};

export default defineSeed(async ({ backend, daysAgo, through }) => {
  daysAgo(0, '08:30');
  for (const [name, authors] of Object.entries(saved)) {
    for (const author of authors) {
      // Reposts are left out by `original_id IS NULL`. An author listed above needs a public post,
      // or `post.id` fails.
      const post = backend.db.get<{ id: string }>(
        `SELECT id FROM post WHERE author_id = ? AND privacy = 'public' AND original_id IS NULL
           ORDER BY created_at DESC`,
        through(author).id,
      )!;
      await through(name).act('manage_post_collection', { action: 'save', post_id: post.id });
    }
  }
});
