/*
 * Turns the commands that list, write and delete comments into backend calls. Writing and deleting
 * share the author and post parts in `commented` and differ by their `action`. The parts of a new
 * comment depend on their order, because its mentions are checked against its text.
 */
import { always, given, type Operation, part, unsent } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { oneOf } from '#core/data/exact.ts';
import { characterCount } from '#core/data/guards.ts';
import { normalizeCommentMentions } from './mentions.records.ts';
import { actor, id, optionalId, page, rpc, viewer } from './postParts.records.ts';

export const maxCommentLength = 4000;

/** May be empty under a picture. */
export const commentText = (code: string) =>
  part(['content'], ({ content, image_asset_id }) => {
    // Null marks content that is no text at all, which is refused even with a picture; blank text
    // becomes '' and passes only with one.
    const words = typeof content === 'string' ? content.trim() : null;
    if (words === null || !(words || image_asset_id) || characterCount(words) > maxCommentLength) {
      throw createBackendError(400, code);
    }
    return { content: words };
  });

/**
 * Takes the text from what earlier parts have made, so `commentText` must stand before this one.
 * Without mentions the member is left out instead of sent as an empty list.
 */
const people = part(['mentions'], ({ mentions = [] }, { content }) => {
  const found = normalizeCommentMentions(mentions, content);
  return found.length ? { mentions: found } : {};
});

const commented = [actor('author_'), id('post_id')];

export const comments = {
  getComments: rpc('get_post_comments', [id('post_id'), viewer, ...page('POST_COMMENTS', 150)]),
  createPostComment: rpc('manage_post_comment', [
    ...commented,
    always({ action: 'create' }),
    unsent(given('image_url', oneOf(null, ''), 'COMMENT_LEGACY_URL_UNSUPPORTED', 501)),
    optionalId('image_asset_id'),
    commentText('INVALID_COMMENT_CONTENT'),
    id('client_id'),
    people,
    optionalId('parent_id'),
  ]),
  deletePostComment: rpc('manage_post_comment', [
    ...commented,
    always({ action: 'delete' }),
    id('comment_id'),
  ]),
} satisfies Record<string, Operation>;
