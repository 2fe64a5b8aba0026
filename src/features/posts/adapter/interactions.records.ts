/*
 * Defines the calls for liking, saving, hiding, reposting, voting in polls and reacting to
 * comments. Each operation lists the parts that read its command: the wanted state, the context
 * that acts, and the ids concerned. Calls that share a backend function are told apart by
 * `action`, which is either fixed or worked out from the command.
 */
import {
  always,
  check,
  given,
  needed,
  type Operation,
  part,
  unsent,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { flag, integer, nullable, oneOf, text } from '#core/data/exact.ts';
import { actor, context, id, rpc } from './postParts.records.ts';
import { commentReaction } from './replies.records.ts';

/**
 * Turns the wanted state into an action: true gives 'save', false gives 'unsave'. A missing value
 * throws, since reading it as false would remove a saved post unasked.
 */
export const wantedSave = (code: string) =>
  part(['saved'], ({ saved }) => {
    if (typeof saved !== 'boolean') throw createBackendError(400, code);
    return { action: saved ? 'save' : 'unsave' };
  });

/**
 * Counted from zero: 0 to 5 covers the six options that a poll may have at most.
 */
export const chosenOption = (code: string) => needed('option_index', integer(0, 5), code);

/**
 * `usual` holds unless the command gives an action from `allowed`, so the order of the first two
 * parts matters. The check looks at the resulting action: 'unhide' with a `hidden_id` alone
 * passes, while 'hide' with one, or both ids together, is refused. After that just one of the ids
 * is sent, with `post_id` demanded when there is no `hidden_id`.
 */
const hiding = (usual: 'hide' | 'unhide', ...allowed: string[]) =>
  rpc('manage_post_collection', [
    always({ action: usual }),
    given('action', oneOf(...allowed), 'INVALID_POST_COLLECTION_ACTION'),
    actor('saver_'),
    // By its entry, a post can be shown again that nobody can read any more.
    check(
      ({ action }, { hidden_id, post_id }) =>
        hidden_id === undefined || (action === 'unhide' && post_id === undefined),
      'INVALID_POST_COLLECTION_REFERENCE',
    ),
    part(['post_id', 'hidden_id'], (command, sent) =>
      id(command.hidden_id === undefined ? 'post_id' : 'hidden_id').read(command, sent),
    ),
  ]);

/**
 * Shared by reading and setting, so that both ask about the same person and post.
 */
const reposting = [actor('reposter_'), id('post_id')];
const polling = [actor('voter_'), id('post_id')];

/** Every command names the state that is wanted, so sending it twice does no harm. */
export const interactions = {
  togglePostLike: rpc('manage_post_like', [
    needed('liked', flag, 'POST_LIKED_STATE_REQUIRED'),
    actor('liker_'),
    id('post_id'),
  ]),
  toggleSavePost: rpc('manage_post_collection', [
    wantedSave('POST_SAVED_STATE_REQUIRED'),
    actor('saver_'),
    id('post_id'),
  ]),
  removeSavedPost: rpc(
    'remove_saved_post',
    [
      unsent(needed('expected_account_id', text(1, undefined, /\S/), 'POST_ACCOUNT_REQUIRED')),
      context,
      id('post_id'),
      id('saved_entry_id'),
    ],
    { refusal: 'INVALID_SAVED_POST_FIELDS' },
  ),
  hidePost: hiding('hide', 'hide', 'unhide'),
  unhide: hiding('unhide', 'unhide'),
  getRepostState: rpc('manage_post_repost', [always({ action: 'get' }), ...reposting]),
  toggleRepost: rpc('manage_post_repost', [
    always({ action: 'set' }),
    ...reposting,
    needed('reposted', flag, 'POST_REPOSTED_STATE_REQUIRED'),
  ]),
  getPoll: rpc('manage_post_poll_vote', [always({ action: 'get' }), ...polling]),
  votePoll: rpc('manage_post_poll_vote', [
    always({ action: 'vote' }),
    ...polling,
    id('poll_key'),
    chosenOption('INVALID_POLL_OPTION'),
  ]),
  toggleCommentReaction: rpc('manage_post_comment_reaction', [
    needed('reaction', nullable(commentReaction), 'COMMENT_REACTION_STATE_REQUIRED'),
    actor(),
    id('comment_id'),
  ]),
} satisfies Record<string, Operation>;
