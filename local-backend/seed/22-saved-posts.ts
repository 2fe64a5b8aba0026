import { ownerOfAlias } from '../domain/aliases.ts';
import { workers } from './people.ts';
import { defineSeed } from './world.ts';

/** Whose newest public post each of them keeps. */
const saved: Record<string, string[]> = {
  marco: ['chiara', 'tommaso'],
  sara: ['davide', 'nadia'],
  ahmed: ['tommaso'],
};

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const idOf = (name: string) =>
    ownerOfAlias(backend.db, workers.find(({ login }) => login === name)!.alias)!.context_id;
  daysAgo(0, '08:30');
  for (const [name, authors] of Object.entries(saved)) {
    for (const author of authors) {
      const post = backend.db.get<{ id: string }>(
        `SELECT id FROM post WHERE author_id = ? AND privacy = 'public' AND original_id IS NULL
           ORDER BY created_at DESC`,
        idOf(author),
      )!;
      await as(name).call('manage_post_collection', {
        ...{ context_type: 'worker', context_id: idOf(name) },
        ...{ action: 'save', post_id: post.id },
      });
    }
  }
});
