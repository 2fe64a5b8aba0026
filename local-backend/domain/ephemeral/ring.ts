/*
 * Tells whether an author has stories for a viewer and whether one of them is still unseen. It
 * applies the visibility rule of `access.ts`, then drops stories that the viewer marked as not
 * interesting.
 */
import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { isVisible } from './access.ts';

const marked = (kind: string) =>
  `id IN (SELECT content_id FROM ephemeral_mark WHERE kind = '${kind}' AND context_id = ?1 AND active)`;

const todays = `SELECT ${marked('view')} AS is_seen FROM ephemeral_content
  WHERE ${isVisible} AND kind = 'story' AND author_id = ?5
    AND (lifetime <> 'highlight' OR published_at > ?6) AND NOT ${marked('not_interested')}`;

/** The ring around an author's avatar: the stories that the viewer's bar would show of them. */
export function storyRingOf(tools: Tools, viewer: Pick<Party, 'id' | 'type'>, authorId: string) {
  const { db, clock, now } = tools;
  // The order follows `?1` to `?6`. The `false` stands where `isVisible` asks whether the viewer
  // may act, so authors' own drafts never light their ring. The last value drops highlights
  // published more than a day ago.
  const values = [viewer.id, viewer.type, now, false, authorId, clock.after(-day)];
  const stories = db.all<{ is_seen: number }>(todays, ...values);
  return {
    has_active_story: stories.length > 0,
    has_unseen_story: stories.some(({ is_seen }) => !is_seen),
  };
}
