/*
 * Compares replies to likes, saves, votes, comments, deletions and picture uploads with the
 * command that was sent. For most of them an `exact` rule fixes the shape, and a function wraps it
 * in `also` once the command and the scope are known. `answers` is the comparison that the
 * receipts about a post share. Poll state serves both reading and voting, and the picture stage
 * both probing and saving, so their optional members are settled by the wrapping function.
 */
import { echoes } from '#backend/call.records.ts';
import {
  also,
  anything,
  type Checked,
  count,
  exact,
  flag,
  ifGiven,
  integer,
  nullable,
  oneOf,
  type Rule,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import {
  imageMembers,
  imageType,
  isPollDefinition,
  isSamePollDefinition,
  isScope,
  type ProfilePost,
  type ProfileScope,
  pollHolderOf,
} from './profilePost.records.ts';

/* A receipt counts only when it repeats scope and command, and shows what was asked for. */

interface OnPost {
  post_id: string;
  grant_epoch: string;
}
/**
 * `expected_revision` is the revision that the sender knows. `mutation_id` stays the same when the
 * command is repeated.
 */
interface Change extends OnPost {
  mutation_id: string;
  expected_revision: number;
}
export interface FlagCommand extends Change {
  action: 'like' | 'save';
  desired: boolean;
}
export interface VoteCommand extends Change {
  poll_key: string;
  option_index: number;
}
export interface CommentCommand extends OnPost {
  client_id: string;
  content: string;
  parent_id: string | null;
  image_asset_id?: string;
}
export interface DeleteCommand extends OnPost {
  comment_id: string;
}

/**
 * `profile_scope` is left open because the expected scope differs from call to call; `isScope`
 * compares it later. A receipt rule used without its wrapping function therefore says nothing
 * about whose profile it concerns.
 */
const onPost = {
  success: oneOf(true),
  profile_scope: anything,
  post_id: uuidString,
  grant_epoch: uuidString,
};
const answers = (receipt: OnPost & { profile_scope: unknown }, sent: OnPost, scope: ProfileScope) =>
  isScope(receipt.profile_scope, scope) && echoes('post_id', 'grant_epoch')(receipt, sent);

export const interactionReceipt = exact({
  ...onPost,
  function_version: oneOf('supabase-worker-public-post-interactions-v1'),
  action: oneOf('like', 'save'),
  mutation_id: uuidString,
  desired: flag,
  revision: integer(1),
  already_applied: flag,
  is_liked: flag,
  is_saved: flag,
  likes_count: count,
});
export type InteractionReceipt = Checked<typeof interactionReceipt>;

/**
 * A like sent with `expected_revision` 4 and `desired` true needs a receipt with revision 5 and
 * `is_liked` true. `already_applied` is not compared, so the answer to a repeated command passes
 * on the same terms.
 */
export const interactionReceiptFor = (sent: FlagCommand, scope: ProfileScope) =>
  also(
    interactionReceipt,
    (receipt) =>
      answers(receipt, sent, scope) &&
      echoes('action', 'mutation_id', 'desired')(receipt, sent) &&
      receipt.revision === sent.expected_revision + 1 &&
      (sent.action === 'like' ? receipt.is_liked : receipt.is_saved) === sent.desired,
  );

/**
 * With three options, counts of `[2, 0, 1]` need a total of 3. The bound of 5 on `viewer_option`
 * only suits the longest poll, so it is compared with the real number of options too. While
 * results are hidden, the vote, the counts and the total must all be null.
 */
export const profilePollState = also(
  exact({
    ...onPost,
    function_version: oneOf('supabase-worker-public-post-poll-v1'),
    poll_post_id: uuidString,
    action: oneOf('get', 'vote'),
    poll: isPollDefinition,
    poll_key: uuidString,
    viewer_option: nullable(integer(0, 5)),
    results_visible: flag,
    counts: nullable(wholeList(count)),
    total: nullable(count),
    revision: count,
    can_vote: flag,
    mutation_id: ifGiven(uuidString),
    option_index: ifGiven(integer(0, 5)),
    already_applied: ifGiven(flag),
  }),
  // Only who has voted sees results.
  ({ results_visible, viewer_option, counts, total, poll: { options } }) =>
    results_visible
      ? viewer_option !== null &&
        viewer_option < options.length &&
        counts?.length === options.length &&
        total === counts.reduce((sum, votes) => sum + votes, 0)
      : viewer_option === null && counts === null && total === null,
);
export type ProfilePollState = Checked<typeof profilePollState>;

/** For a read of the post's poll, or for the given vote on it. */
export function pollStateFor(post: ProfilePost, scope: ProfileScope, vote?: VoteCommand) {
  // For a repost, the poll's id, key and definition are compared with the carried post, while
  // `post_id` remains that of the repost.
  const holder = pollHolderOf(post);
  const asked = { post_id: post.id, grant_epoch: post.interaction?.grant_epoch ?? '' };
  // `in` binds tighter than `===`: `already_applied` must be present after a vote and absent after
  // a read. A vote for option 2 at revision 3 must come back with `viewer_option` 2 and revision
  // 4. A question or option that differs from the post's poll refuses the state.
  return also(
    profilePollState,
    (state) =>
      answers(state, asked, scope) &&
      state.poll_post_id === holder.id &&
      state.poll_key === holder.poll_key &&
      isSamePollDefinition(state.poll, holder.poll) &&
      echoes('mutation_id', 'option_index')(state, vote ?? {}) &&
      state.action === (vote ? 'vote' : 'get') &&
      'already_applied' in state === Boolean(vote) &&
      (!vote ||
        (state.revision === vote.expected_revision + 1 &&
          state.viewer_option === vote.option_index)),
  );
}

const onComment = {
  ...onPost,
  comment_id: uuidString,
  already_applied: flag,
  comments_count: count,
};

export const commentWriteReceipt = exact({
  ...onComment,
  function_version: oneOf('supabase-worker-public-post-comment-write-v1'),
  action: oneOf('create'),
  client_id: uuidString,
  content: text(),
  parent_id: nullable(uuidString),
  image_asset_id: ifGiven(uuidString),
});

/**
 * The content must come back exactly as it was sent. `comment_id` has nothing to be compared with,
 * since the sender first learns it from this receipt.
 */
export const commentWriteReceiptFor = (sent: CommentCommand, scope: ProfileScope) =>
  also(
    commentWriteReceipt,
    (receipt) =>
      answers(receipt, sent, scope) &&
      echoes('client_id', 'content', 'parent_id', 'image_asset_id')(receipt, sent),
  );

export const commentDeleteReceipt = exact({
  ...onComment,
  function_version: oneOf('supabase-worker-public-post-comment-delete-v1'),
  action: oneOf('delete'),
  already_deleted: flag,
  media_deleted: oneOf(true),
});

/**
 * A repeated deletion passes when both flags are true, a first one when both are false. One
 * without the other is refused.
 */
export const commentDeleteReceiptFor = (sent: DeleteCommand, scope: ProfileScope) =>
  also(
    commentDeleteReceipt,
    (receipt) =>
      answers(receipt, sent, scope) &&
      receipt.comment_id === sent.comment_id &&
      receipt.already_deleted === receipt.already_applied,
  );

/**
 * Has no `post_id` of its own, so `answers` does not fit: the post is named within the scope. The
 * type and size of the item must equal those of the file that was sent.
 */
export const commentImageStage = exact({
  success: oneOf(true),
  profile_scope: anything,
  grant_epoch: uuidString,
  request_id: uuidString,
  item: exact(imageMembers(1)),
  file_state: ifGiven(oneOf('pending_upload', 'ready', 'pending_delete', 'deleted')),
});

/** A probe asks what became of an upload; only its reply has a `file_state`. */
export const commentImageStageFor = (
  sent: { grant_epoch: string; request_id: string; file: Blob },
  scope: ProfileScope,
  isProbe: boolean,
) =>
  also(
    commentImageStage,
    (stage) =>
      isScope(stage.profile_scope, scope) &&
      echoes('grant_epoch', 'request_id')(stage, sent) &&
      stage.item.mime_type === sent.file.type &&
      stage.item.content_bytes === sent.file.size &&
      'file_state' in stage === isProbe,
  );

/**
 * The type is only known to be one of the three here; the caller compares it with the comment's
 * own picture.
 */
export const commentImageAddress = exact({
  success: oneOf(true),
  signed_url: isSecureAddress as Rule<string>,
  expires_in: integer(1, 300),
  mime_type: imageType,
});
