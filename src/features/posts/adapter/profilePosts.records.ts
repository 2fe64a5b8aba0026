/*
 * Builds the operations by which a visitor reads, likes, saves, votes and comments on the posts of
 * a worker's profile. Each operation is a list of parts that check members of the command and give
 * the members to send. The command names the profile's owner as its context and the visitor as its
 * viewer; the scope parts rename both for the procedure at hand. The service type at the end is
 * derived from the table, so a new entry becomes a new method.
 */
import { always, needed, type Operation, part, together } from '#backend/operation.records.ts';
import {
  contextIdText,
  contextType,
  flag,
  having,
  integer,
  list,
  nullable,
  oneOf,
  text,
  uuidString,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { createBackendError } from '#core/data/errors.ts';
import { commentText } from './comments.records.ts';
import { chosenOption, wantedSave } from './interactions.records.ts';
import { id, media, optionalId, page, rpc } from './postParts.records.ts';
import { checkCommentImage, requirePostUuid } from './postCommands.records.ts';

/**
 * Only a worker's profile can be visited, while the viewer may have another context type.
 */
const profileScope = having({
  context_type: oneOf('worker'),
  context_id: contextIdText,
  viewer_context_type: contextType,
  viewer_context_id: contextIdText,
  expected_account_id: uuidString,
});
/**
 * `expected_account_id` is claimed and checked with the scope, but `inScope` does not put it into
 * the body. A member that no part claims is refused as unsupported, so a new scope member belongs
 * in this list too.
 */
const scopeMembers = [
  'context_type',
  'context_id',
  'viewer_context_type',
  'viewer_context_id',
  'expected_account_id',
];
/**
 * The parameter names used by the callers below become the names that are sent. With owner `owner`
 * and viewer company `c1`, `visitor` gives `context_type: 'company'`, `context_id: 'c1'` and
 * `profile_context_id: 'owner'`.
 */
const inScope = (say: (owner: string, type: ContextType, id: string) => PlainRecord) =>
  part(scopeMembers, (command) => {
    // The guard also narrows the command, so the members read below have their exact types.
    if (!profileScope(command)) throw createBackendError(400, 'INVALID_PROFILE_POST_SCOPE');
    return {
      ...say(command.context_id, command.viewer_context_type, command.viewer_context_id),
      profile_visitor: true,
    };
  });

/** Whoever acts on a profile's post, and whoever only reads. */
const visitor = inScope((profile_context_id, context_type, context_id) => ({
  context_type,
  context_id,
  profile_context_id,
}));
/**
 * Takes the same input as `visitor`, but the person goes out under `viewer_` names, since nobody
 * acts in a read.
 */
const reader = inScope((profile_context_id, viewer_context_type, viewer_context_id) => ({
  viewer_context_type,
  viewer_context_id,
  profile_context_id,
}));
/**
 * The feed is selected by author, so the owner is sent as author. The fixed `worker` agrees with
 * the only type that `profileScope` accepts.
 */
const readerOfAll = inScope((author_context_id, viewer_context_type, viewer_context_id) => ({
  author_context_type: 'worker',
  author_context_id,
  viewer_context_type,
  viewer_context_id,
}));

/**
 * Sends the command's `post_id` under a second name. Operations that also list `id('post_id')`
 * send both; the image operations send only `profile_post_id`.
 */
const profilePost = part(['post_id'], ({ post_id }) => ({
  profile_post_id: requirePostUuid(post_id),
}));
const grant = id('grant_epoch');
/**
 * Zero is accepted. The upper bound leaves room for one more step: the highest accepted revision
 * plus one is still a safe integer.
 */
const revision = (code: string) =>
  needed('expected_revision', integer(0, Number.MAX_SAFE_INTEGER - 1), code);

/** A command that must be complete, with the code for one that is not. */
const whole = (refusal: string) => ({ refusal, members: 'all' }) as const;
/**
 * As the refusal of a `whole` command this covers both a missing `liked` and a surplus `saved`. A
 * bad scope keeps its own code.
 */
const badPost = 'INVALID_PROFILE_POST_COMMAND';
const badPoll = 'INVALID_PROFILE_POLL_COMMAND';
/**
 * A new comment reads `parent_id` twice: once to require that it is present, as text or null, and
 * once to require a UUID when it is not null. `mentions` must be present too, as an empty list.
 */
const badComment = 'INVALID_PROFILE_COMMENT_COMMAND';
const badImage = 'INVALID_PROFILE_IMAGE_COMMAND';

/**
 * Shared by likes, saves and votes. The expected revision stays outside because its error code
 * differs between posts and polls.
 */
const change = [id('post_id'), id('mutation_id'), grant];
const image = [visitor, profilePost, grant];

/** What a visitor does with the posts on a worker's public profile. */
export const profilePosts = {
  getProfilePosts: rpc('get_post_feed', [
    readerOfAll,
    always({ limit: 10 }),
    ...page('POST_FEED', 50),
  ]),
  toggleProfilePostLike: rpc(
    'manage_post_like',
    [visitor, needed('liked', flag, badPost), revision(badPost), ...change],
    whole(badPost),
  ),
  toggleProfilePostSave: rpc(
    'manage_post_collection',
    [visitor, wantedSave(badPost), revision(badPost), ...change],
    whole(badPost),
  ),
  getProfilePostPoll: rpc(
    'manage_post_poll_vote',
    [always({ action: 'get' }), visitor, id('post_id')],
    whole(badPoll),
  ),
  voteProfilePostPoll: rpc(
    'manage_post_poll_vote',
    [
      always({ action: 'vote' }),
      visitor,
      ...change,
      id('poll_key'),
      chosenOption(badPoll),
      revision(badPoll),
    ],
    whole(badPoll),
  ),
  getProfilePostComments: rpc('get_post_comments', [
    reader,
    id('post_id'),
    profilePost,
    always({ limit: 50 }),
    ...page('POST_COMMENTS', 100),
  ]),
  createProfilePostComment: rpc(
    'manage_post_comment',
    [
      always({ action: 'create' }),
      visitor,
      commentText(badComment),
      needed('mentions', list(text(), 0), badComment),
      needed('parent_id', nullable(text()), badComment),
      id('post_id'),
      profilePost,
      id('client_id'),
      grant,
      optionalId('parent_id'),
      together(id('image_asset_id')),
    ],
    whole(badComment),
  ),
  deleteProfilePostComment: media(
    [
      always({ action: 'delete_comment' }),
      visitor,
      id('post_id'),
      profilePost,
      id('comment_id'),
      grant,
    ],
    whole(badComment),
  ),
  saveProfilePostCommentImage: media(
    [
      always({ action: 'save' }),
      ...image,
      id('request_id'),
      part(['file'], ({ file }) => ({ file: checkCommentImage(file) })),
    ],
    whole(badImage),
  ),
  getProfilePostCommentImageStatus: media(
    [always({ action: 'get_status' }), ...image, id('request_id')],
    whole(badImage),
  ),
  discardProfilePostCommentImage: media(
    [always({ action: 'delete' }), ...image, id('id')],
    whole(badImage),
  ),
  getProfilePostCommentMediaUrl: media(
    [
      always({ action: 'get_comment_url' }),
      reader,
      id('id'),
      id('comment_id'),
      id('post_id'),
      profilePost,
    ],
    whole('INVALID_PROFILE_COMMENT_MEDIA_SCOPE'),
  ),
  getProfilePostMediaUrl: media([
    always({ action: 'get_post_url' }),
    reader,
    id('id'),
    id('post_id'),
    id('profile_post_id'),
  ]),
} satisfies Record<string, Operation>;

/**
 * The scope is typed exactly. Other members are only `unknown`, so a wrong one compiles and is
 * caught by the operation's parts at run time.
 */
interface ProfileCommand {
  context_type: 'worker';
  context_id: string;
  viewer_context_type: ContextType;
  viewer_context_id: string;
  expected_account_id: string;
  [member: string]: unknown;
}

/** `workerPublicPostsService` of the services. */
export type ProfilePostService = {
  readonly [Name in keyof typeof profilePosts]: (
    command: ProfileCommand,
  ) => Promise<{ data: unknown }>;
};
