/*
 * Describes each backend call for stories and Reels: which request it makes, what command it takes
 * and how its reply is checked before anyone uses it. Most replies pass two gates: `receiptOf`
 * makes sure that the reply answers this very command, then a rule checks its shape, and some are
 * reshaped into rows after that. Deletions and media calls skip the first gate and compare ids or
 * purposes with the command where they need to. A reply that does not fit is thrown as an error
 * and never handed on half read. The service types at the end are derived from the tables, so a
 * new entry there is a new method.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import { chooseOperation, type OperationChoice, payloadOf } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, type Checked, type Rule } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import type { Acting, asViewer } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { toCommentRow, toContentRow } from './content.records.ts';
import type { mediaRequests } from './ephemeralMedia.records.ts';
import type { ephemeralReportReasons } from './ephemeralParts.records.ts';
import type { ContentPatch } from './ephemeralPatch.records.ts';
import * as replies from './ephemeralReplies.records.ts';
import { reelRequests, storyRequests } from './ephemeralRequests.records.ts';

/**
 * A reply that repeats the `command_id` must repeat this one, or it is taken for the answer to
 * something else.
 */
type Commanding = Acting & { command_id: string };
/**
 * A command on content that exists already, with the revision that the caller takes it to have.
 */
type Known = Commanding & { id: string; expected_revision: number };
type Creation = Commanding & { request_id: string; kind?: 'story' | 'reel'; patch: ContentPatch };
type Change = Known & { patch: ContentPatch };
type Interaction = Known & { active: boolean };
type Paged = Acting & { limit?: number; cursor?: string | null };
type Upload = Acting & { request_id: string };
export type ReportReason = (typeof ephemeralReportReasons)[number];
export type LifecycleOperation = 'archive' | 'restore' | 'delete';

export interface ListOptions {
  target_context_type?: ProfileTarget['context_type'];
  target_context_id?: string;
  limit?: number;
  cursor?: string | null;
  include_archived?: boolean;
  /** Stories only: the highlights, and nothing else. */
  include_highlights?: boolean;
}

export interface ThumbnailChange {
  id: string;
  expected_revision: number;
  thumbnail_asset_id: string;
  thumbnail_request_id: string;
}

/**
 * The codes tell apart a reply that answers another command or has the wrong shape, an unreadable
 * page and an unreadable media reply.
 */
const badReceipt = 'INVALID_EPHEMERAL_RECEIPT';
const badPage = 'INVALID_EPHEMERAL_PAGE';
const badMedia = 'INVALID_EPHEMERAL_MEDIA_RECEIPT';

/** A reply need not repeat who acted, the command's id or its action; what it repeats must fit. */
function receiptOf(request: OperationChoice, data: unknown, command: object) {
  // The comparison is with the payload as it is sent, not with the command, because the request
  // decides which members go out and under which action.
  const sent = payloadOf(chooseOperation(request, command), command);
  const reply = checkReply(isRecord, data, badReceipt);
  // Null in a reply counts as not given. A member that was not sent must not come back with a
  // value: a list call that gets a `command_id` is refused.
  const fits = (name: string) => (reply[name] ?? undefined) === sent[name];
  const isAnswer =
    (reply.context_type === undefined || (fits('context_type') && fits('context_id'))) &&
    ['command_id', 'action'].every((name) => reply[name] === undefined || fits(name));
  // The status is 503 and not 400, since the data entered is not what failed.
  // `tagReelPublishFailure` puts no note on such an error.
  if (!isAnswer) throw createBackendError(503, badReceipt);
  return reply;
}

/**
 * Takes its arguments in steps so that a call can name the `Command` type while `Value` is still
 * inferred from the rule. The receipt is checked before the rule, so a page meant for another
 * profile fails as a receipt and not as a page.
 */
const procedure =
  <Command extends object>(request: OperationChoice) =>
  <Value>(rule: Rule<Value>, code = badReceipt) =>
    call<Command>(request).readsWith((data, command) =>
      checkReply(rule, receiptOf(request, data, command), code),
    );

/**
 * Rows are filled in only after the whole page has passed, so one story with a bad id refuses the
 * page.
 */
const pageOf = (request: OperationChoice) =>
  procedure<Acting & ListOptions>(request)(replies.contentPage, badPage).gives((page) => ({
    ...page,
    items: page.items.map(toContentRow),
  }));
const detail = (request: OperationChoice) =>
  procedure<Acting & { id: string }>(request)(replies.detailReply).gives(({ item }) => ({
    item: toContentRow(item),
  }));
const interaction = (request: OperationChoice) =>
  procedure<Interaction>(request)(replies.interactionReply);

/** Gives the row that was written, wherever the reply holds it. */
const write = <Command extends object>(request: OperationChoice) =>
  call<Command>(request).readsWith((data, command) => {
    const reply = receiptOf(request, data, command);
    // The row is looked for under three names, and null moves on to the next. If none is there,
    // the reply itself must be the row, as in `{ id, revision: 2 }`.
    const row = reply.item ?? reply.content ?? reply.draft ?? reply;
    return checkReply(replies.writtenRow, row, 'EPHEMERAL_CONTENT_UNCONFIRMED');
  });

/**
 * A deletion that is still pending, or whose media are not deleted yet, is an error and not a
 * success. The id must be the one that was asked for.
 */
const deletion = (request: OperationChoice) =>
  call<Known>(request)
    .replies(replies.deletionReply, 'EPHEMERAL_DELETE_PENDING')
    .where(echoes('id'));

/**
 * Reports on stories and on Reel comments both use this call and the story request; `comment_id`
 * is there for a comment.
 */
const report = procedure<
  Commanding & { content_id: string; comment_id?: string; reason: ReportReason; details?: string }
>(storyRequests.report)(replies.reportReply);

const block = procedure<
  Acting & {
    target_context_type: ProfileTarget['context_type'];
    target_context_id: string;
    source_type: 'story' | 'flash_reel_comment';
    source_id: string;
    reason?: string;
  }
>(storyRequests.blockAuthor)(replies.anyReceipt);

/**
 * A reply that does not report success is a bad media reply. One that does, but lacks what this
 * call needs, gets the caller's own code.
 */
const succeeded = <Value>(rule: Rule<Value>, data: unknown, code: string) =>
  checkReply(rule, checkReply(replies.doneReply, data, badMedia), code);

/**
 * Stories and Reels share these checks but send their own requests. An upload must repeat its
 * `request_id` and purpose, so the answer for a cover cannot pass for that of the video. A status
 * may have a null item; an item that is given must belong to the request.
 */
const mediaCalls = (requests: ReturnType<typeof mediaRequests>) => ({
  uploadFile: call<Upload & { file: Blob; purpose: 'primary' | 'thumbnail' }>(requests.uploadFile)
    .readsWith((data) => succeeded(replies.savedReply, data, 'EPHEMERAL_UPLOAD_UNCONFIRMED').item)
    .where(echoes('request_id', 'purpose'), 'EPHEMERAL_UPLOAD_UNCONFIRMED'),
  getMediaStatus: call<Upload>(requests.getMediaStatus)
    .replies(replies.statusReply, badMedia)
    .where(({ item }, { request_id }) => item === null || item.request_id === request_id),
  discardMedia: call<Upload>(requests.discardMedia).readsWith((data) =>
    succeeded(replies.discardReply, data, 'EPHEMERAL_DISCARD_PENDING'),
  ),
  getMediaUrl: call<{ id: string; content_id: string } & ReturnType<typeof asViewer>>(
    requests.getMediaUrl,
  ).replies(replies.addressReply, badMedia),
  getDeletionStatus: deletion(requests.getDeletionStatus),
});

/**
 * `saveDraft` takes a creation, which has a `request_id` and no content id yet, or a change to a
 * known draft.
 */
export const storyCalls = {
  getVisibleStories: pageOf(storyRequests.getVisibleStories),
  getStoryDetail: detail(storyRequests.getStoryDetail),
  getInsights: procedure<Acting & { id: string; limit?: number }>(storyRequests.getInsights)(
    replies.insightsReply,
  ).gives(replies.toStoryInsights),
  toggleLike: interaction(storyRequests.toggleLike),
  registerView: interaction(storyRequests.registerView),
  delete: deletion(storyRequests.delete),
  markNotInterested: interaction(storyRequests.markNotInterested),
  report,
  blockAuthor: block,
  listDrafts: pageOf(storyRequests.listDrafts),
  saveDraft: write<Creation | Change>(storyRequests.saveDraft),
  deleteDraft: deletion(storyRequests.deleteDraft),
  publish: write<Change>(storyRequests.publish),
  setHighlight: procedure<Change>(storyRequests.setHighlight)(replies.anyReceipt),
  ...mediaCalls(storyRequests),
};

const keyOf = ({ context_type, context_id }: ProfileTarget) => `${context_type}:${context_id}`;
/**
 * Archive, restore and delete share one request, but a delete is read with the stricter rules of a
 * deletion.
 */
const lifecycle = reelRequests.manageFlashReelLifecycle;

/**
 * A replaced cover counts only if the reply names the same Reel and asset and the revision rose by
 * exactly one: after `expected_revision` 1 it must be 2. Comments are given the `content_id` of
 * the command in case their rows leave it out, and a new comment's reply may come without its
 * item.
 */
export const reelCalls = {
  getAuthorReelAvailability: call<Acting & { targets: readonly ProfileTarget[] }>(
    reelRequests.getAuthorReelAvailability,
  )
    .replies(replies.availabilityReply, 'INVALID_REEL_AUTHOR_AVAILABILITY')
    .where(echoes('context_type', 'context_id'))
    .where(({ authors }, { targets }) => {
      const answered = new Set(authors.map(keyOf));
      // Both conditions are needed. For the targets a and b, the answer a, a has the right length
      // but lacks b, and the answer a, b, c has every target but one author too many.
      return authors.length === targets.length && targets.every((one) => answered.has(keyOf(one)));
    }),
  getVisibleFlashReels: pageOf(reelRequests.getVisibleFlashReels),
  getFlashReelDetail: detail(reelRequests.getFlashReelDetail),
  createDraft: write<Creation>(reelRequests.createDraft),
  publishFlashReel: write<Change>(reelRequests.publishFlashReel),
  manageFlashReelLifecycle: call<Known & { operation: LifecycleOperation }>(lifecycle).readsWith(
    (data, command): Checked<typeof replies.lifecycleReply> =>
      command.operation === 'delete'
        ? deletion(lifecycle).read(data, command)
        : procedure(lifecycle)(replies.lifecycleReply).read(data, command),
  ),
  replaceThumbnail: procedure<Commanding & ThumbnailChange>(reelRequests.replaceThumbnail)(
    replies.thumbnailReceipt,
    'INVALID_REEL_THUMBNAIL_REPLACEMENT_RECEIPT',
  ).where(
    (receipt, command) =>
      echoes('id', 'thumbnail_asset_id')(receipt, command) &&
      receipt.revision === command.expected_revision + 1,
    'INVALID_REEL_THUMBNAIL_REPLACEMENT_RECEIPT',
  ),
  registerFlashReelView: interaction(reelRequests.registerFlashReelView),
  toggleFlashReelLike: interaction(reelRequests.toggleFlashReelLike),
  listFlashReelComments: procedure<Paged & { content_id: string }>(
    reelRequests.listFlashReelComments,
  )(replies.commentPage, badPage).gives((page, { content_id }) => ({
    ...page,
    items: page.items.map((row) => toCommentRow(row, content_id)),
  })),
  createFlashReelComment: procedure<
    Commanding & { content_id: string; request_id: string; text: string; parent_id?: string | null }
  >(reelRequests.createFlashReelComment)(replies.commentReceipt).gives(
    ({ item, ...reply }, { content_id }) => ({
      ...reply,
      ...(item && { item: toCommentRow(item, content_id) }),
    }),
  ),
  deleteFlashReelComment: procedure<Known & { content_id: string }>(
    reelRequests.deleteFlashReelComment,
  )(replies.commentRemoval),
  reportFlashReelComment: report,
  blockFlashReelCommentAuthor: block,
  ...mediaCalls(reelRequests),
};

export type StoryService = Operations<typeof storyCalls>;
type ReelOperations = Operations<typeof reelCalls>;
/** A cover can be replaced only where the backend has that deployed. */
export type ReelService = Omit<ReelOperations, 'replaceThumbnail'> & {
  /**
   * Both members may be missing. The creator offers new covers only when the flag is true and the
   * function is there.
   */
  readonly thumbnailReplacementEnabled?: boolean;
  readonly replaceThumbnail?: ReelOperations['replaceThumbnail'];
};
