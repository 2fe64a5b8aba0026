import type { ActivityPreview } from '#features/posts/adapter/post.records.ts';
import { hour } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import type { Reader } from '../contexts.ts';
import { identityCards } from '../identities.ts';
import { isHeardUnder, isReadable } from './access.ts';

interface Event {
  post_id: string;
  kind: 'comment' | 'like' | 'repost';
  id: string;
  actor_id: string;
  text: string | null;
  created_at: string;
}

const ids = '(SELECT value FROM json_each(?2))';
/**
 * The last six things that people of the reader's circle did with each post, besides its author. Without the
 * named index SQLite would go through all that these people have ever commented.
 */
const latest = `
  SELECT * FROM (
    SELECT *, row_number() OVER (PARTITION BY post_id ORDER BY created_at DESC, id) AS place FROM (
      SELECT post_id, 'like' AS kind, id, context_id AS actor_id, NULL AS text, created_at
        FROM post_mark WHERE kind = 'liked' AND post_id IN ${ids}
      UNION ALL SELECT post_id, 'comment', id, author_id, content, created_at
        FROM post_comment INDEXED BY post_comment_post
        WHERE content <> '' AND post_id IN ${ids} AND ${isHeardUnder(ids)}
      UNION ALL SELECT original_id, 'repost', id, author_id, NULL, created_at
        FROM post WHERE original_id IN ${ids} AND ${isReadable})
    WHERE actor_id IN (SELECT other_id FROM network_circle WHERE context_id = ?1)
      AND actor_id <> (SELECT author_id FROM post WHERE post.id = post_id))
  WHERE place <= 6 ORDER BY place`;

/** Gives each post its `activity`: what people whom the reader knows did with it lately. */
export function withActivity<T extends { id: string }>(
  { db, media }: Tools,
  reader: Reader,
  posts: readonly T[],
): (T & { activity: ActivityPreview })[] {
  const events = db.all<Event>(
    latest,
    reader.id,
    posts.map(({ id }) => id),
  );
  const actors = identityCards(
    db,
    events.map(({ actor_id }) => actor_id),
  );
  const avatars = new Map(
    [...actors.values()].map(({ id, avatarAssetId }) => [
      id,
      media.steadyAddress(avatarAssetId, hour / 1000),
    ]),
  );
  const itemOf = ({ kind, id, actor_id, text, created_at }: Event) => {
    const { type, name } = actors.get(actor_id)!;
    const avatar = avatars.get(actor_id)!;
    return {
      id: `${kind}:${id}`,
      kind,
      actor: { context_type: type, context_id: actor_id, name: oneLine(name), avatar },
      text: text === null ? null : oneLine(text),
      created_date: created_at,
    };
  };
  const grouped = Map.groupBy(events, ({ post_id }) => post_id);
  return posts.map((post) => ({
    ...post,
    activity: { version: 1, items: (grouped.get(post.id) ?? []).map(itemOf) },
  }));
}

/** Clients drop the whole preview over a line break, a mark that turns the text, or 161 signs. */
function oneLine(text: string): string {
  const signs = Array.from(text.replace(/[\s\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu, ' ').trim());
  return signs.length > 160 ? `${signs.slice(0, 159).join('').trimEnd()}…` : signs.join('') || '…';
}
