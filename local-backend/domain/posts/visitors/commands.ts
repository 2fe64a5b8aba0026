/*
 * Lets a visitor of a profile like, save, vote and comment there, by wrapping the `usual` side of
 * each procedure. A handler first opens the visit, then has the post checked for writing with the
 * `grant_epoch` that the client holds. It hands the change on with `visit.acting` and wraps the
 * outcome in a receipt for the profile. Likes, saves and votes also advance a revision kept per
 * action and post; comments have none and are told apart by `client_id`.
 */
import {
  also,
  type Checked,
  count,
  either,
  exact,
  flag,
  integer,
  list,
  maybe,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import {
  commentScopeOf,
  pollScopeOf,
  postScopeOf,
} from '#features/profile/posts/profilePost.records.ts';
import {
  commentWriteReceipt,
  interactionReceipt,
  type ProfilePollState,
  profilePollState,
} from '#features/profile/posts/receipts.records.ts';
import { defineProcedure } from '../../../core/procedure.ts';
import { refuse } from '../../../core/refusal.ts';
import { actingMembers, type Context } from '../../contexts.ts';
import { findReadableComment } from '../comments.ts';
import { countLikes, markId } from '../marks.ts';
import { type Call, openVisit, visitMembers, visitorSide } from './visit.ts';

const onPost = { ...actingMembers, ...visitMembers, post_id: uuid };
/**
 * A change proves three things apart: `grant_epoch` goes to the check for writing, `mutation_id`
 * marks a repeat of the same request, and `expected_revision` says which state the client was
 * looking at.
 */
const change = { ...onPost, grant_epoch: uuid, mutation_id: uuid, expected_revision: count };
const like = exact({ ...change, liked: flag });
const save = exact({ ...change, action: oneOf('save', 'unsave') });

type FlagChange = Checked<typeof like> | Checked<typeof save>;

/**
 * Likes and saves differ only in their payload, so one handler serves both and tells them apart by
 * the presence of `liked`. The cast widens the guard's type to the union; at run time each
 * procedure still accepts only its own shape.
 */
const flagSide = (accepts: typeof like | typeof save) =>
  visitorSide((name, usual) =>
    defineProcedure({
      name,
      actor: 'context',
      accepts: accepts as (sent: unknown) => sent is FlagChange,
      idempotency: ({ mutation_id }) => mutation_id,
      check: interactionReceipt,
      // The order matters: permission to write, then the revision, then the change. The marks and
      // the like count are read last, or the reply to a first like would still say `is_liked`
      // false.
      handler(call) {
        const { payload } = call;
        const { post_id, grant_epoch, mutation_id } = payload;
        const visit = openVisit(call, call.context, payload.profile_context_id);
        visit.writablePost(post_id, grant_epoch);
        const isLike = 'liked' in payload;
        const action = isLike ? ('like' as const) : ('save' as const);
        const revision = visit.advance(action, post_id, payload.expected_revision);
        // The usual side gets the wish in its own words, while the receipt names the kind of
        // change. An 'unsave' is passed on as such and comes back as `action` 'save' with
        // `desired` false.
        const wish = isLike ? { liked: payload.liked } : { action: payload.action };
        usual(call, { ...visit.acting, post_id, ...wish });
        return {
          success: true as const,
          function_version: 'supabase-worker-public-post-interactions-v1' as const,
          profile_scope: postScopeOf(visit.visitor),
          ...{ post_id, grant_epoch, mutation_id, action, revision },
          desired: isLike ? payload.liked : payload.action === 'save',
          already_applied: false,
          is_liked: markId(call, 'liked', post_id) !== null,
          is_saved: markId(call, 'saved', post_id) !== null,
          likes_count: countLikes(call, call.context, post_id),
        };
      },
      // A repeat gets the first reply, not the present state: its revision and like count are
      // those of the first time, even if both have moved since.
      again: ({ first }) => ({ ...first, already_applied: true }),
    }),
  );

export const withProfileLikes = flagSide(like);
export const withProfileSaves = flagSide(save);

const pollCommand = either(
  exact({ ...onPost, action: oneOf('get') }),
  exact({ ...change, action: oneOf('vote'), poll_key: uuid, option_index: integer(0, 5) }),
);
type PollCall = Call & { context: Context; payload: Checked<typeof pollCommand> };
type Tally = Pick<ProfilePollState, 'poll' | 'poll_key' | 'counts' | 'total' | 'viewer_option'>;

/**
 * `answer` serves a look, a first vote and a repeated vote. Only the first vote changes anything;
 * all three then read the tally afresh, so the reply to a vote already includes it.
 */
export const withProfileVotes = visitorSide((name, usual) => {
  function answer(call: PollCall, isRepeated: boolean): ProfilePollState {
    const { payload } = call;
    const { post_id } = payload;
    const vote = payload.action === 'vote' ? payload : null;
    const visit = openVisit(call, call.context, payload.profile_context_id);
    const post = vote ? visit.writablePost(post_id, vote.grant_epoch) : visit.post(post_id);
    // Votes on repost R of A belong to A's poll, so the usual side is asked about A. Revision and
    // grant stay with R, the post that the visitor has on the profile.
    const poll_post_id = post.original_id ?? post.id;
    const asked = { ...visit.acting, post_id: poll_post_id };
    if (vote && !isRepeated) {
      const { action, poll_key, option_index } = vote;
      visit.advance('vote', post_id, vote.expected_revision);
      usual(call, { ...asked, action, poll_key, option_index });
    }
    const tally = usual<Tally>(call, { ...asked, action: 'get' });
    const { poll, poll_key, viewer_option } = tally;
    // A vote sent with `expected_revision` 3 must find 4 here. The option alone wouldn't do: after
    // votes for options 1, 2 and 1 again it matches the first vote, but the revision is 6.
    const revision = visit.revisionOf('vote', post_id);
    // A repeated vote that another has replaced meanwhile can no longer be confirmed.
    if (vote && (viewer_option !== vote.option_index || revision !== vote.expected_revision + 1)) {
      refuse(409, 'revision_changed');
    }
    // The counts are held back until the viewer has voted. The comparison is with null because
    // option 0 is a vote too.
    const results_visible = viewer_option !== null;
    return {
      success: true,
      function_version: 'supabase-worker-public-post-poll-v1',
      profile_scope: pollScopeOf(visit.visitor, post_id, poll_post_id),
      action: payload.action,
      ...{ post_id, poll_post_id, poll, poll_key, viewer_option, results_visible, revision },
      counts: results_visible ? tally.counts : null,
      total: results_visible ? tally.total : null,
      grant_epoch: visit.grantOf(post_id),
      can_vote: visit.canWrite,
      ...(vote && {
        mutation_id: vote.mutation_id,
        option_index: vote.option_index,
        already_applied: isRepeated,
      }),
    };
  }
  return defineProcedure({
    name,
    actor: 'context',
    accepts: pollCommand,
    anyRole: ({ action }) => action === 'get',
    // A look has no key, so nothing is remembered for it and it is answered anew.
    idempotency: (sent) => (sent.action === 'vote' ? sent.mutation_id : null),
    check: profilePollState,
    handler: (call) => answer(call, false),
    // The revision is enough to keep, since `again` builds its reply from the current state.
    remember: ({ revision }) => ({ revision }),
    again: (call) => answer(call, true),
  });
});

/**
 * The post is named twice and both must agree, so the checks on the visit and the comment written
 * can't concern different posts. `mentions` goes no further than this check.
 */
const newComment = also(
  exact({
    ...onPost,
    action: oneOf('create'),
    profile_post_id: uuid,
    grant_epoch: uuid,
    client_id: uuid,
    content: text(),
    mentions: list(text(), 0),
    parent_id: maybe(uuid),
    image_asset_id: optional(uuid),
  }),
  (sent) => sent.post_id === sent.profile_post_id,
);
const writtenBefore =
  'SELECT 1 FROM post_comment WHERE post_id = ? AND author_id = ? AND client_id = ?';

/** The usual side knows a repeated comment by its `client_id`. */
export const withProfileCommenting = visitorSide((name, usual) =>
  defineProcedure({
    name,
    actor: 'context',
    accepts: newComment,
    check: commentWriteReceipt,
    handler(call) {
      const { db, context, payload } = call;
      const { action, post_id, grant_epoch, client_id, content, image_asset_id } = payload;
      const { parent_id = null } = payload;
      const visit = openVisit(call, context, payload.profile_context_id);
      visit.writablePost(post_id, grant_epoch);
      // Asked before the usual side runs, for afterwards the row exists either way. A repeat also
      // skips the check of the parent, which may have been deleted since: the client still gets
      // its receipt.
      const already_applied = Boolean(db.get(writtenBefore, post_id, context.id, client_id));
      // A 404 would tell the client that it may never write here again.
      if (parent_id && !already_applied && !findReadableComment(call, context, parent_id))
        refuse(409, 'parent_gone');
      // Shared by the call and the receipt, so both name the same content. An absent image is left
      // out rather than sent as undefined.
      const comment = {
        action,
        post_id,
        client_id,
        content,
        ...(image_asset_id && { image_asset_id }),
      };
      const { comment_id, comments_count } = usual<{ comment_id: string; comments_count: number }>(
        call,
        { ...visit.acting, ...comment, ...(parent_id && { parent_id }) },
      );
      // Here `parent_id` is present even as null, whereas the usual side gets it only when there
      // is one.
      return {
        success: true as const,
        function_version: 'supabase-worker-public-post-comment-write-v1' as const,
        profile_scope: commentScopeOf(visit.visitor, post_id),
        ...comment,
        ...{ parent_id, grant_epoch, comment_id, comments_count, already_applied },
      };
    },
  }),
);
