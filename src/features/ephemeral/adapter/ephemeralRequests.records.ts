/*
 * Lists the requests that can be made for stories and for Reels, under the names by which callers
 * ask for them. Most entries only combine shared parts. A few choose between requests by looking
 * at the command: a draft by whether it has an id, a Reel's lifecycle by its `operation`. Both
 * tables take in the file requests of their kind, and both delete content through the media
 * function instead of `manage_ephemeral_content`.
 */
import { pickAlias } from '#backend/commandParts.records.ts';
import {
  always,
  byAction,
  check,
  type OperationChoice,
  type Part,
  part,
} from '#backend/operation.records.ts';
import {
  also,
  characters,
  contextIdText,
  contextType,
  distinct,
  ephemeralId,
  exact,
  flag,
  nullable,
  oneOf,
  wholeList,
} from '#core/data/exact.ts';
import { deleteContent, mediaRequests } from './ephemeralMedia.records.ts';
import {
  block,
  command,
  content,
  createDraft,
  id,
  known,
  like,
  may,
  must,
  notInterested,
  page,
  patch,
  read,
  refusal,
  report,
  request,
  view,
} from './ephemeralParts.records.ts';

const highlightNames = ['include_highlights', 'highlights_only'];
/**
 * Two names are understood for one wish, and one is sent. With neither, `highlights_only` is
 * false; `include_highlights: true` alone makes it true; two names that contradict each other are
 * refused.
 */
const highlights = [
  part(highlightNames, (command) => ({
    highlights_only: pickAlias(command, highlightNames, refusal) ?? false,
  })),
  check(({ highlights_only }) => flag(highlights_only), refusal),
];

/**
 * Both are built once, ahead of any call, since `saveDraft` only has to choose between them.
 */
const saveNew = createDraft('story');
const saveAgain = content('update_draft', ...known, patch('story'));

/**
 * Insights accept a limit but no real cursor: null is the only value that passes, so there is no
 * second page to ask for.
 */
export const storyRequests = {
  getVisibleStories: read('story', 'list', ...highlights),
  getStoryDetail: read('story', 'detail'),
  getInsights: request('get_ephemeral_insights', id('id'), ...page(oneOf(null))),
  toggleLike: like,
  registerView: view,
  delete: deleteContent,
  markNotInterested: notInterested,
  report,
  blockAuthor: block,
  listDrafts: read('story', 'drafts'),
  // Only a missing id means a new draft. An id of null goes to the update and is refused there.
  saveDraft: (draft) => (draft.id === undefined ? saveNew : saveAgain),
  deleteDraft: deleteContent,
  publish: content('publish', ...known, patch('story')),
  setHighlight: content('highlight', ...known, patch('story')),
  ...mediaRequests('story'),
} satisfies Record<string, OperationChoice>;

/**
 * Takes 1 to 30 authors. They are compared by a joined key, because two equal objects are still
 * different objects: naming worker w2 twice gives 'worker:w2' twice and is refused.
 */
const authors = distinct(
  wholeList(exact({ context_type: contextType, context_id: contextIdText }), 30, 1),
  ({ context_type, context_id }) => `${context_type}:${context_id}`,
);
/**
 * For comments that are written or deleted. Listing them goes through `request` instead, as
 * reading needs no command_id.
 */
const comment = (action: string, ...parts: readonly Part[]) =>
  command('manage_ephemeral_comment', always({ action }), id('content_id'), ...parts);

/**
 * An `operation` other than the three listed is refused, 'publish' too, which has its own entry.
 * The text of a comment is not trimmed for the caller: ' ciao' is refused, and so are 501
 * characters.
 */
export const reelRequests = {
  getAuthorReelAvailability: request('get_reel_author_availability', must('targets', authors)),
  getVisibleFlashReels: read('reel', 'list'),
  getFlashReelDetail: read('reel', 'detail'),
  createDraft: createDraft('reel'),
  publishFlashReel: content('publish', ...known, patch('reel')),
  manageFlashReelLifecycle: byAction(
    {
      archive: content('archive', ...known),
      restore: content('restore', ...known),
      delete: deleteContent,
    },
    refusal,
    { member: 'operation' },
  ),
  replaceThumbnail: content(
    'replace_thumbnail',
    ...known,
    id('thumbnail_asset_id'),
    id('thumbnail_request_id'),
  ),
  registerFlashReelView: view,
  toggleFlashReelLike: like,
  listFlashReelComments: request(
    'manage_ephemeral_comment',
    always({ action: 'list' }),
    id('content_id'),
    ...page(ephemeralId),
  ),
  createFlashReelComment: comment(
    'create',
    id('request_id'),
    must(
      'text',
      also(characters(1, 500), (words) => words === words.trim()),
    ),
    may('parent_id', nullable(ephemeralId)),
  ),
  deleteFlashReelComment: comment('delete', ...known),
  reportFlashReelComment: report,
  blockFlashReelCommentAuthor: block,
  ...mediaRequests('reel'),
} satisfies Record<string, OperationChoice>;
