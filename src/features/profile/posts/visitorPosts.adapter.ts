/*
 * Carries the reads and commands of one visitor to the backend service and gives back only data
 * that passed its rule. The calls go through `ask`, which adds the visitor's context, picks the
 * service method by name and checks the reply. The expected scopes come from the same visitor as
 * that context, so the two cannot drift apart. Staging a picture takes several such calls, which
 * the shared upload routine makes through a small store.
 */
import { cleanFile } from '#core/files/withoutMetadata.ts';
import { also, checkReply, type Rule } from '#core/data/exact.ts';
import { uploadPostMediaOnce } from '#features/composer/workflow/uploadOnce.adapter.ts';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';
import type { ProfilePostService } from '#features/posts/adapter/profilePosts.records.ts';
import { mediaAddress } from '#features/posts/adapter/replies.records.ts';
import { commentsPageFor, type PageCursor, postPageFor } from './pages.records.ts';
import {
  commentScopeOf,
  commentsPageSize,
  type ProfileComment,
  type ProfilePost,
  type ProfileVisitor,
  pollHolderOf,
  pollScopeOf,
  postScopeOf,
  postsPageSize,
} from './profilePost.records.ts';
import {
  type CommentCommand,
  commentDeleteReceiptFor,
  commentImageAddress,
  commentImageStageFor,
  commentWriteReceiptFor,
  type DeleteCommand,
  type FlagCommand,
  interactionReceiptFor,
  pollStateFor,
  type VoteCommand,
} from './receipts.records.ts';

/** The posts of one profile for one visitor: commands get their scope, and replies are checked. */
export function createVisitorPosts(service: ProfilePostService, visitor: ProfileVisitor) {
  // `context_*` is the profile being looked at and `viewer_context_*` the visitor looking. The
  // scopes hold the same values under other names, with the profile as the author.
  const base = {
    context_type: 'worker',
    context_id: visitor.targetId,
    viewer_context_type: visitor.viewerContextType,
    viewer_context_id: visitor.viewerContextId,
    expected_account_id: visitor.accountId,
  } as const;
  const postScope = postScopeOf(visitor);
  const commentScope = (postId: string) => commentScopeOf(visitor, postId);
  // Takes the whole post instead of an id, because for a repost the scope must also name the
  // carried post.
  const pollScope = (post: ProfilePost) => pollScopeOf(visitor, post.id, pollHolderOf(post).id);

  // `sent` is spread last, so a member with the same name would replace the visitor's context;
  // callers must not pass one. `T` follows from the rule, so the result has the type that was
  // checked.
  async function ask<T>(name: keyof ProfilePostService, sent: object, rule: Rule<T>, code: string) {
    const { data } = await service[name]({ ...base, ...sent });
    return checkReply(rule, data, code);
  }

  return Object.freeze({
    // The cursor is sent and also given to the rule, so the page is checked against the place it
    // was asked from.
    readPosts: (cursor: PageCursor | null) =>
      ask(
        'getProfilePosts',
        { limit: postsPageSize, cursor },
        postPageFor(postScope, cursor),
        'INVALID_PUBLIC_POST_RECEIPT',
      ),
    /** Of a repost's picture, `post_id` names the carried post. */
    readPictureAddress: (picture: { id: string; post_id: string; profile_post_id: string }) =>
      ask('getProfilePostMediaUrl', picture, mediaAddress, 'PROFILE_POST_MEDIA_UNAVAILABLE'),
    // The service gets `liked` or `saved` in place of `action` and `desired`, for example `liked:
    // true` beside the ids and the revision. The receipt rule still gets the whole command, since
    // the receipt repeats both members.
    setFlag(command: FlagCommand) {
      const { action, desired, ...change } = command;
      return ask(
        action === 'like' ? 'toggleProfilePostLike' : 'toggleProfilePostSave',
        { ...change, [action === 'like' ? 'liked' : 'saved']: desired },
        interactionReceiptFor(command, postScope),
        'INVALID_PROFILE_INTERACTION_ACK',
      );
    },

    // Without a vote the rule accepts only the answer to a read, so a vote's receipt cannot stand
    // in for it.
    readPoll: (post: ProfilePost) =>
      ask(
        'getProfilePostPoll',
        { post_id: post.id },
        pollStateFor(post, pollScope(post)),
        'INVALID_PROFILE_POLL_RECEIPT',
      ),
    // The post must be the current one: its poll, key and grant are what the receipt is compared
    // with.
    vote: (post: ProfilePost, command: VoteCommand) =>
      ask(
        'voteProfilePostPoll',
        command,
        pollStateFor(post, pollScope(post), command),
        'INVALID_PROFILE_POLL_VOTE_RECEIPT',
      ),

    readComments: (post_id: string, cursor: PageCursor | null) =>
      ask(
        'getProfilePostComments',
        { post_id, limit: commentsPageSize, cursor },
        commentsPageFor(commentScope(post_id), cursor),
        'INVALID_PROFILE_COMMENTS_RECEIPT',
      ),
    // For a comment without a picture the expected type is undefined, which no checked `mime_type`
    // equals, so the reply is refused.
    readCommentImageAddress: ({ id, post_id, image }: ProfileComment) =>
      ask(
        'getProfilePostCommentMediaUrl',
        { post_id, comment_id: id, id: image?.id },
        also(commentImageAddress, ({ mime_type }) => mime_type === image?.mime_type),
        'INVALID_PROFILE_COMMENT_IMAGE_RECEIPT',
      ),
    /** Gives the image's id. It asks first, so that a retry uploads nothing twice. */
    async stageImage({ post_id, grant_epoch }: CommentCommand, chosen: PostMediaDraft) {
      // As it will be sent: its size is compared with the stored one.
      const image = { ...chosen, file: await cleanFile(chosen.file) };
      const code = 'INVALID_PROFILE_COMMENT_IMAGE_STAGE';
      // `image` brings the request id and the cleaned file. The rule must be built from that file,
      // not the chosen one, as cleaning can change the size.
      const rule = (isProbe: boolean) =>
        commentImageStageFor({ grant_epoch, ...image }, commentScope(post_id), isProbe);
      // Gives the upload routine the two calls it works with. The status reply must have a
      // `file_state` and the save reply must not, so neither passes for the other.
      const store = {
        getPostMediaStatus: (sent: object) =>
          ask('getProfilePostCommentImageStatus', sent, rule(true), code),
        savePostMedia: (sent: object) =>
          ask('saveProfilePostCommentImage', sent, rule(false), code),
      };
      const scope = { post_id, grant_epoch };
      return uploadPostMediaOnce(store, image, scope, undefined, { manualRecovery: true });
    },
    // `mentions` is sent empty, in line with the rule for comments that are read, which accepts no
    // mentions. It is not part of the command, so the receipt is not compared with it.
    createComment: (command: CommentCommand) =>
      ask(
        'createProfilePostComment',
        { ...command, mentions: [] },
        commentWriteReceiptFor(command, commentScope(command.post_id)),
        'INVALID_PROFILE_COMMENT_WRITE_RECEIPT',
      ),
    // Receipts about comments repeat the comment scope, so `postScope` would refuse them for the
    // missing `post_id` and `view`.
    deleteComment: (command: DeleteCommand) =>
      ask(
        'deleteProfilePostComment',
        command,
        commentDeleteReceiptFor(command, commentScope(command.post_id)),
        'INVALID_PROFILE_COMMENT_DELETE_RECEIPT',
      ),
  });
}

export type VisitorPosts = ReturnType<typeof createVisitorPosts>;
