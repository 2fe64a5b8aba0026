/*
 * Turns stored stories and Reels into the records that a caller receives, with the author's card,
 * the caller's own marks and the counts. It does not check visibility, so the contents must
 * already have been chosen by the rules in `access.ts`. Counts leave out whoever a block separates
 * from the caller, so two callers may get different numbers for the same content.
 */
import type { ContentRow } from '#features/ephemeral/adapter/content.records.ts';
import { mayAct } from '../contexts.ts';
import { type IdentityCard, identityCards } from '../identities.ts';
import { type Call, mediaIdsOf, type StoredContent } from './access.ts';

export type MarkKind = 'like' | 'view' | 'not_interested';

/**
 * Without a card the result is `undefined`, and the record then has no author.
 */
export const authorRecord = (card: IdentityCard | undefined) =>
  card && {
    context_type: card.type,
    context_id: card.id,
    name: card.name,
    role: card.headline,
    professional_label: card.label,
    location: card.city,
    avatar_asset_id: card.avatarAssetId,
  };

/** A condition on marks: none of those whom a block keeps apart from `?1`. */
export const isInReach =
  'context_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)';

/**
 * The same for comments on the Reel `?2`. Those apart from its author are read by nobody: the author,
 * who could not see such a comment, could not take it down either.
 */
export const isHeard = `context_id NOT IN (SELECT other_id FROM network_wall
  WHERE context_id IN (?1, (SELECT author_id FROM ephemeral_content WHERE id = ?2)))`;

/**
 * A mark that was never set reads as inactive at revision 0. One that was taken back is inactive
 * too but keeps its revision, so the two can be told apart.
 */
export function markOf({ db, context }: Call, contentId: string, kind: MarkKind) {
  const sql = 'SELECT * FROM ephemeral_mark WHERE content_id = ? AND kind = ? AND context_id = ?';
  const mark = db.get<{ active: number; revision: number }>(sql, contentId, kind, context.id);
  return { active: mark?.active === 1, revision: mark?.revision ?? 0 };
}

/** As many as the caller can find. */
export function countMarks({ db, context }: Call, contentId: string, kind: MarkKind): number {
  // `isInReach` expects the caller as `?1`, so the context id must stay the first parameter.
  const sql = `SELECT count(*) AS n FROM ephemeral_mark
    WHERE content_id = ?2 AND kind = ?3 AND active AND ${isInReach}`;
  return db.get<{ n: number }>(sql, context.id, contentId, kind)!.n;
}

/**
 * Stricter than the count of marks: if the author and a commenter are kept apart by a block, the
 * comment is missing from everybody's count, even for a reader who has no block with either.
 */
export function countComments({ db, context }: Call, contentId: string): number {
  const sql = `SELECT count(*) AS n FROM ephemeral_comment WHERE content_id = ?2 AND ${isHeard}`;
  return db.get<{ n: number }>(sql, context.id, contentId)!.n;
}

/** Stories or Reels as the caller sees them. */
export function contentRecords(call: Call, contents: readonly StoredContent[]): ContentRow[] {
  const { db, context, media } = call;
  const authorIds = contents.map(({ author_id }) => author_id);
  // One lookup serves all the authors, whereas marks and counts are queried for each content.
  const authors = identityCards(db, authorIds);
  return contents.map((content) => {
    const { id, kind, state, revision, privacy, lifetime, highlight_title, caption, title } =
      content;
    const isOwn = content.author_id === context.id;
    const like = markOf(call, id, 'like');
    const view = markOf(call, id, 'view');
    const media_ids = mediaIdsOf(content);
    // The first medium decides between video and image. Without media, or if the first is not
    // found, `media_type` is null.
    const mime = media.find(media_ids[0] ?? '')?.mime_type;
    const presentation = JSON.parse(content.presentation);
    return {
      id,
      kind,
      state,
      revision,
      author_context_type: content.author_type,
      author_context_id: content.author_id,
      author: authorRecord(authors.get(content.author_id)),
      privacy,
      audience_workers: content.audience_workers === 1,
      audience_companies: content.audience_companies === 1,
      lifetime,
      highlight_title,
      caption,
      title,
      category: content.category,
      price_label: presentation.show_rate ? presentation.price_label : null,
      presentation,
      media_ids,
      media_type: mime ? (mime.startsWith('video/') ? 'video' : 'image') : null,
      created_at: content.created_at,
      updated_at: content.updated_at,
      published_at: content.published_at,
      expires_at: content.expires_at,
      viewer_has_liked: like.active,
      // One's own views never count: unseen, one's own stories would always be played first.
      viewer_has_seen: isOwn || view.active,
      like_revision: like.revision,
      view_revision: view.revision,
      not_interested_revision: markOf(call, id, 'not_interested').revision,
      likes_count: countMarks(call, id, 'like'),
      views_count: countMarks(call, id, 'view'),
      comments_count: countComments(call, id),
      can_register_view: !isOwn,
      can_edit: isOwn && mayAct(context),
    };
  });
}

/**
 * There is one record for each content passed in, so the first is present.
 */
export const contentRecord = (call: Call, content: StoredContent) =>
  contentRecords(call, [content])[0]!;
