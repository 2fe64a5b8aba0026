// Fills a data folder for measurements: node local-backend/seed/manyPosts.ts FOLDER [POSTS]
import { readdirSync, readFileSync } from 'node:fs';
import type { Backend } from '../backend.ts';
import { minute } from '../core/clock.ts';
import { newId } from '../core/tools.ts';
import type { Party } from '../domain/contexts.ts';
import { imagePurpose, imageTypes, keeperOf, maxImageBytes } from '../domain/posts/images.ts';
import { startServer } from '../server.ts';
import { threeWeeksAgo } from './feed/threeWeeksAgo.ts';
import { twoWeeksAgo } from './feed/twoWeeksAgo.ts';
import { lastWeek } from './feed/lastWeek.ts';

/**
 * Oldest week first. Posts take these in turn and start again from the top when the texts run out.
 */
const texts = [...threeWeeksAgo, ...twoWeeksAgo, ...lastWeek].map(({ text }) => text);
/**
 * Resolved from this module, so the working directory does not matter.
 */
const pictures = new URL('pictures/', import.meta.url);

/**
 * Adds public posts, the newest of the feed, from one minute ago backwards: two in three with one to
 * four pictures, all with likes. Written at once and not by commands, so thousands take a moment.
 */
export function addManyPosts(backend: Backend, count = 200): void {
  // Everyone with an alias, people and companies alike. The list must not be empty, because each
  // post takes its author from it in turn.
  const authors = backend.db.all<Party>('SELECT context_type AS type, context_id AS id FROM alias');
  backend.command(({ db, media, clock }) => {
    const { accountId } = db.get<{ accountId: string }>(
      'SELECT account_id AS accountId FROM worker WHERE account_id IS NOT NULL',
    )!;
    // Each picture is stored once, under the one account found above, and its id is then shared by
    // many posts.
    const images = readdirSync(pictures)
      .filter((name) => name.endsWith('.webp'))
      .map((name) =>
        media.store({
          accountId,
          purpose: imagePurpose,
          requestId: newId(),
          bytes: readFileSync(new URL(name, pictures)),
          types: imageTypes,
          maxBytes: maxImageBytes,
        }),
      );
    for (let index = 0; index < count; index += 1) {
      const id = newId();
      const author = authors[index % authors.length]!;
      const created_at = clock.after(-(index + 1) * minute);
      // A multiple of 3 gives a length of 0 and no pictures; otherwise 1 + index % 4, so index 5
      // shows two and index 7 four. Near the end of the list fewer may be left.
      const shown = images
        .slice(index % images.length)
        .slice(0, index % 3 && 1 + (index % 4))
        .map((image) => image.id);
      db.insert('post', {
        id,
        author_type: author.type,
        author_id: author.id,
        content: texts[index % texts.length],
        media: shown,
        privacy: 'public',
        created_at,
        updated_at: created_at,
      });
      // Registers this post as a keeper of its pictures, once per post because posts share them.
      media.keep(keeperOf('post', id, author.id), shown);
      // Likes come from the entries before the author's own. With five aliases, post 7 is by entry
      // 2 and liked by entries 0 and 1; post 5 gets none.
      for (const { type, id: context_id } of authors.slice(0, index % authors.length)) {
        db.insert('post_mark', {
          id: newId(),
          kind: 'liked',
          post_id: id,
          context_type: type,
          context_id,
          created_at,
        });
      }
    }
  });
}

// Runs only when started directly, so importing addManyPosts opens no server. Port 0 lets the
// system pick a free one, and leaving out the count keeps the default of 200.
if (import.meta.main) {
  const [dataDir, count] = process.argv.slice(2);
  if (!dataDir) throw new Error('Which folder?');
  const server = await startServer({ port: 0, dataDir });
  addManyPosts(server.backend, count ? Number(count) : undefined);
  await server.close();
}
