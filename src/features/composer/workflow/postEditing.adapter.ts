/*
 * Checks the commands of editors, uploads their images and hands the result to the post adapter.
 * Creating a post and editing it in full share `prepare`, which turns `images` into `media_ids`; a
 * change of audience goes past it, and a comment uploads its single image itself. `assertCurrent`
 * is handed down through these steps, so a caller can stop the work between two requests by
 * throwing from it.
 */
import { createBackendError } from '#core/data/errors.ts';
import { characterCount, isUuidString } from '#core/data/guards.ts';
import { maxCommentLength } from '#features/posts/adapter/comments.records.ts';
import { checkMentionCapabilities } from '#features/posts/adapter/mentions.adapter.ts';
import { normalizePostMentions } from '#features/posts/adapter/mentions.records.ts';
import type { PostAdapter } from '#features/posts/adapter/post.adapter.ts';
import { checkCommentImage } from '#features/posts/adapter/postCommands.records.ts';
import {
  type CommentCommand,
  type CreatePostCommand,
  editorScope,
  isAudience,
  type PostEditing,
  type PostFields,
  type PostReceipt,
  type PublishOptions,
  type UpdateOptions,
  type UpdatePostCommand,
  type WorkflowOptions,
} from './postWorkflow.records.ts';
import { uploadPostMediaOnce } from './uploadOnce.adapter.ts';

/**
 * Looked for as soon as the service is made, so an adapter lacking one of these fails there and
 * not at somebody's first post.
 */
const required = [
  'savePostMedia',
  'getPostMediaStatus',
  'getPostMediaDraftUrl',
  'deletePostMedia',
  'createPostWithMedia',
  'updatePostWithMedia',
  'deletePost',
] as const;

type Posts = Pick<
  PostAdapter,
  | (typeof required)[number]
  | 'createPostComment'
  | 'deletePostComment'
  | 'getPostMentionCapabilities'
>;

const maxImages = 8;
/**
 * The only names an audience change may carry besides `images`. One more name, even with an empty
 * value, gets the command refused.
 */
const audienceMembers = new Set([
  'context_type',
  'context_id',
  'expected_account_id',
  'privacy',
  'post_id',
  'expected_revision',
]);

const always = () => {};
const refusal = (code: string) => createBackendError(400, code);

/**
 * Gives back the whole command, where `editorScope` gives only its three scope fields: `post_id`
 * and the like still have to reach the adapter.
 */
function scoped<C extends object>(command: C): C {
  editorScope(command);
  return command;
}

/** What editors do with posts. Nothing is sent without the account and context it is for. */
export function createPostEditing(posts: Posts): PostEditing {
  const missing = required.find((name) => typeof posts[name] !== 'function');
  if (missing) throw new TypeError(`Post adapter missing ${missing}`);

  /** The command as the backend takes it. Mentions come first: a refused one costs no upload. */
  async function prepare<C extends PostFields>(command: C, assertCurrent: () => void) {
    const { images = [], ...fields } = command;
    const scope = editorScope(command);
    // An empty list after normalizing asks the server nothing, so posts without mentions do not
    // depend on that call.
    if ('mentions' in command && normalizePostMentions(command.mentions, command.content).length) {
      await checkMentionCapabilities(posts, scope, { assertCurrent });
    }
    // The default above stands in for undefined only, so null is refused here. Eight images pass,
    // and nine are refused before the first upload.
    if (!Array.isArray(images) || images.length > maxImages) throw refusal('INVALID_POST_MEDIA');
    const media_ids: string[] = [];
    // One after the other, which keeps the ids in the order of the images. A failure stops the
    // rest; the uploads already made are found again by their `request_id` on a retry.
    for (const image of images) {
      media_ids.push(await uploadPostMediaOnce(posts, image, scope, assertCurrent));
    }
    // Has to wait for the ids: two different items may turn out to be the same stored image.
    if (new Set(media_ids).size !== media_ids.length) throw refusal('INVALID_POST_MEDIA');
    assertCurrent();
    return { ...fields, media_ids };
  }

  async function create(
    command: CreatePostCommand,
    { assertCurrent = always, beforeSend }: PublishOptions = {},
  ): Promise<PostReceipt> {
    assertCurrent();
    if (!isUuidString(command.request_id)) throw refusal('POST_REQUEST_ID_REQUIRED');
    const prepared = await prepare(command, assertCurrent);
    await beforeSend?.();
    return posts.createPostWithMedia(prepared, { assertCurrent });
  }

  async function update(
    command: UpdatePostCommand,
    { assertCurrent = always, beforeSend, audienceOnly = false }: UpdateOptions = {},
  ): Promise<PostReceipt> {
    assertCurrent();
    const { post_id, expected_revision: revision } = command;
    // `isSafeInteger` is false for strings, NaN and fractions, so the comparison after it only
    // meets whole numbers.
    if (!isUuidString(post_id) || !Number.isSafeInteger(revision) || revision < 1) {
      throw refusal('POST_REVISION_REQUIRED');
    }
    // `prepare` checks the scope too, but the audience branch below never calls it.
    editorScope(command);
    if (typeof audienceOnly !== 'boolean') throw refusal('POST_AUDIENCE_MODE_REQUIRED');
    if (!audienceOnly) {
      const prepared = await prepare(command, assertCurrent);
      await beforeSend?.();
      return posts.updatePostWithMedia(prepared, { assertCurrent });
    }
    // `images` is taken out before the names are checked. An empty list is therefore accepted, yet
    // neither it nor `media_ids` is sent.
    const { images = [], ...fields } = command;
    const isBare = Object.keys(fields).every((name) => audienceMembers.has(name));
    if (!isBare || images.length !== 0 || !isAudience(fields.privacy)) {
      throw refusal('POST_AUDIENCE_PATCH_REQUIRED');
    }
    await beforeSend?.();
    return posts.updatePostWithMedia(fields, { assertCurrent });
  }

  async function createComment(
    { image, ...fields }: CommentCommand,
    { assertCurrent = always }: WorkflowOptions = {},
  ) {
    assertCurrent();
    if (image?.file !== undefined) checkCommentImage(image.file);
    if (![fields.client_id, fields.post_id].every(isUuidString))
      throw refusal('INVALID_COMMENT_ID');
    const scope = editorScope(fields);
    // Trimmed for the check alone; the content is sent as it was typed. A single space with an
    // image passes, since the image makes up for the empty words, and without one it is refused.
    const words = typeof fields.content === 'string' ? fields.content.trim() : null;
    if (words === null || !(words || image) || characterCount(words) > maxCommentLength) {
      throw refusal('INVALID_COMMENT_CONTENT');
    }
    const image_asset_id = image
      ? await uploadPostMediaOnce(posts, image, scope, assertCurrent)
      : null;
    const reply = await posts.createPostComment({ ...fields, image_asset_id }, { assertCurrent });
    // The comment is already on the server by now. A caller that is no longer current gets the
    // error in place of the reply, but nothing is undone.
    assertCurrent();
    return reply;
  }

  async function deleteComment(
    command: Parameters<Posts['deletePostComment']>[0],
    { assertCurrent = always }: WorkflowOptions = {},
  ) {
    assertCurrent();
    const reply = await posts.deletePostComment(scoped(command), { assertCurrent });
    assertCurrent();
    return reply;
  }

  return Object.freeze<PostEditing>({
    create,
    update,
    createComment,
    deleteComment,
    // `async` matters here and below: a scope refused by `scoped` becomes a rejected promise and
    // is not thrown at the caller directly.
    delete: async (command) => posts.deletePost(scoped(command)),
    getDraftUrl: async (command) => posts.getPostMediaDraftUrl(scoped(command)),
    discardDraft: async (command) => posts.deletePostMedia(scoped(command)),
    getMentionSupport: async (scope, options) =>
      checkMentionCapabilities(posts, editorScope(scope), options),
  });
}
