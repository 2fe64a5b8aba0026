import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { type Context, mayAct, type Party } from '../contexts.ts';

export interface StoredContent {
  id: string;
  kind: 'story' | 'reel';
  state: 'draft' | 'published' | 'archived';
  revision: number;
  author_type: Party['type'];
  author_id: string;
  privacy: string;
  audience_workers: number;
  audience_companies: number;
  lifetime: string;
  highlight_title: string | null;
  caption: string | null;
  title: string | null;
  category: string | null;
  presentation: string;
  media_ids: string;
  created_at: string;
  updated_at: string;
  published_at: string | null;
  expires_at: string | null;
}

export type Call = Tools & { context: Context };

/**
 * The one rule of who sees a story or Reel: a condition on `ephemeral_content`, whose first four
 * parameters are `viewerOf`. Drafts and the archive show only to those who may act for the author.
 */
export const isVisible = `ifnull(expires_at, '9') > ?3 AND CASE
  WHEN author_id = ?1 THEN ?4 OR state = 'published'
  ELSE state = 'published' AND author_id NOT IN company_resting
    AND iif(?2 = 'worker', audience_workers, audience_companies)
    AND author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
    AND (privacy = 'public' AND author_id NOT IN worker_withdrawn
      OR privacy IN ('public', 'followers')
        AND author_id IN (SELECT other_id FROM network_circle WHERE context_id = ?1))
  END`;

export const viewerOf = ({ context, now }: Call) =>
  [context.id, context.type, now, mayAct(context)] as const;

export const findContent = (call: Call, id: string) =>
  call.db.get<StoredContent>(
    `SELECT * FROM ephemeral_content WHERE id = ?5 AND ${isVisible}`,
    ...viewerOf(call),
    id,
  );

/** What somebody may not see does not exist for them. */
export const visibleContent = (call: Call, id: string): StoredContent =>
  findContent(call, id) ?? refuse(404, 'content_not_found');

export function publishedContent(call: Call, id: string): StoredContent {
  const content = visibleContent(call, id);
  return content.state === 'published' ? content : refuse(404, 'content_not_found');
}

/** The caller's own, as they saw it last. */
export function ownContent(call: Call, id: string, revision: number): StoredContent {
  const content = visibleContent(call, id);
  if (content.author_id !== call.context.id) refuse(403, 'not_allowed');
  if (content.revision !== revision) refuse(409, 'content_changed');
  return content;
}

export const mediaIdsOf = (content: StoredContent): string[] => JSON.parse(content.media_ids);
