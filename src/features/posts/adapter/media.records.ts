/*
 * Defines the calls that store, look up and delete the pictures of posts and comments. Drafts are
 * handled under the context that owns the command, stored pictures under a viewer or for
 * moderation. Both kinds of stored picture use `onlooker`, which refuses a command that asks for
 * moderation and names a viewer as well.
 */
import { always, check, given, needed, type Operation } from '#backend/operation.records.ts';
import { oneOf, type Rule } from '#core/data/exact.ts';
import { context, id, media, viewer } from './postParts.records.ts';

/**
 * A `File` passes too, being a kind of `Blob`. The cast is needed because a plain boolean result
 * does not narrow the type.
 */
const file = ((value: unknown) => value instanceof Blob) as Rule<Blob>;

/** Moderators look at pictures in nobody's name. */
const onlooker = [
  given('moderation', oneOf(true), 'INVALID_MODERATION_SCOPE'),
  check(
    ({ moderation }, command) =>
      !moderation || viewer.members.every((name) => command[name] === undefined),
    'INVALID_MODERATION_SCOPE',
  ),
  viewer,
];

/** Pictures are stored before the post or comment that they belong to. */
export const pictures = {
  savePostMedia: media([
    needed('file', file, 'POST_MEDIA_FILE_REQUIRED'),
    context,
    always({ action: 'save' }),
    id('request_id'),
  ]),
  getPostMediaStatus: media([always({ action: 'get_status' }), context, id('request_id')]),
  getPostMediaDraftUrl: media([always({ action: 'get_url' }), context, id('id')]),
  deletePostMedia: media([always({ action: 'delete' }), context, id('id')]),
  getPostMediaUrl: media([
    always({ action: 'get_post_url' }),
    id('id'),
    id('post_id'),
    ...onlooker,
  ]),
  getPostCommentMediaUrl: media([
    always({ action: 'get_comment_url' }),
    id('id'),
    id('post_id'),
    id('comment_id'),
    ...onlooker,
  ]),
} satisfies Record<string, Operation>;
