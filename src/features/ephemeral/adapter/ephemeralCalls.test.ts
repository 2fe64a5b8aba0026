/*
 * Checks how replies are read, without any network: each case hands a made-up reply straight to
 * the `read` of a call. The first table holds replies that must be refused, with the code expected
 * for each; the second holds good replies and lists the members that they cannot do without. The
 * single tests after them cover the upload's state, the story record and the two patch builders.
 * The rows come from the shared fixtures, and each command is completed with `acting`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { acting, idOf, reelRow, storyRow } from './content.fixtures.ts';
import { toStoryRecord } from './content.records.ts';
import { buildReelPatch, buildStoryPublishPatch } from './creator.records.ts';
import { reelCalls, storyCalls } from './ephemeralCalls.records.ts';

// `void` keeps the spy from being returned, because Vitest would run a function returned by
// `beforeEach` as clean-up.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

/**
 * Names that are in both tables, such as `uploadFile` and `getMediaStatus`, stand here for the
 * Reel's call, since it is spread last.
 */
const calls = { ...storyCalls, ...reelCalls };
const id = idOf(1);
const known = { id, command_id: idOf(2), expected_revision: 1 };
const report = { command_id: idOf(2), content_id: id, reason: 'spam' };
/**
 * The refused cases change one member each: 61 seconds in place of 60, or an address without
 * https.
 */
const address = { success: true, signed_url: 'https://a.example/b', expires_in: 60, mime_type: '' };
const deleted = { success: true, id, revision: 2, media_deleted: true };
const author = (context_id: string) => ({ context_type: 'worker', context_id });
/**
 * Given twice for the targets a and b, so the number of answers is right and only the missing b
 * can refuse it.
 */
const hasNone = { ...author('a'), has_visible_reels: false };

// The columns are the call, the command, the reply and the expected code. The first two cases have
// a valid, empty page, so only the comparison with the command can refuse them; the third fails on
// the page itself.
it.each<[keyof typeof calls, object, object, string]>([
  ['getVisibleStories', {}, { items: [], command_id: id }, 'INVALID_EPHEMERAL_RECEIPT'],
  ['getVisibleStories', {}, { items: [], ...author('eve') }, 'INVALID_EPHEMERAL_RECEIPT'],
  ['getVisibleStories', {}, { items: [{ ...storyRow(1), id: 'x' }] }, 'INVALID_EPHEMERAL_PAGE'],
  ['toggleLike', { ...known, active: true }, { command_id: id }, 'INVALID_EPHEMERAL_RECEIPT'],
  ['report', report, { action: 'report' }, 'INVALID_EPHEMERAL_RECEIPT'],
  ['publish', { ...known, patch: {} }, { item: { id } }, 'EPHEMERAL_CONTENT_UNCONFIRMED'],
  ['getMediaUrl', {}, { ...address, expires_in: 61 }, 'INVALID_EPHEMERAL_MEDIA_RECEIPT'],
  [
    'getMediaUrl',
    {},
    { ...address, signed_url: 'http://a.example' },
    'INVALID_EPHEMERAL_MEDIA_RECEIPT',
  ],
  [
    'getMediaStatus',
    {},
    { success: true, file_state: 'not_found' },
    'INVALID_EPHEMERAL_MEDIA_RECEIPT',
  ],
  [
    'uploadFile',
    {},
    { success: true, file_state: 'pending_upload' },
    'EPHEMERAL_UPLOAD_UNCONFIRMED',
  ],
  ['delete', known, { ...deleted, pending: true }, 'EPHEMERAL_DELETE_PENDING'],
  [
    'manageFlashReelLifecycle',
    { ...known, operation: 'delete' },
    { ...deleted, media_deleted: false },
    'EPHEMERAL_DELETE_PENDING',
  ],
  [
    'getAuthorReelAvailability',
    { targets: [author('a'), author('b')] },
    { success: true, ...author('me'), authors: [hasNone, hasNone] },
    'INVALID_REEL_AUTHOR_AVAILABILITY',
  ],
])('%s with %j does not trust %j', (name, command, reply, code) => {
  // The calls take different commands, so no single type fits them all; `never` lets the table
  // pass any. The command is spread after `acting` and could replace its members.
  expect(() => calls[name].read(reply, { ...acting, ...command } as never)).toThrow(
    expect.objectContaining({ status: 503, code }),
  );
});

const comment = {
  id,
  content_id: id,
  revision: 2,
  text: 'Bravo',
  created_at: '2026-03-02T08:30:00',
  request_id: id,
  ...author('ada'),
  author: { name: 'Ada' },
  can_delete: true,
};
const newComment = { command_id: id, content_id: id, request_id: id, text: 'Bravo' };
/**
 * Serves as the command and as the item of the reply, so the `request_id` and the purpose agree.
 */
const media = { id, request_id: idOf(3), purpose: 'primary' };
/**
 * The revision is 2 because the command expects 1, and a replacement must raise it by one.
 */
const cover = {
  id,
  action: 'replace_thumbnail',
  state: 'published',
  revision: 2,
  primary_asset_id: idOf(4),
  thumbnail_asset_id: idOf(5),
  previous_thumbnail_asset_id: idOf(6),
  already_applied: false,
};

// The last column names the paths that must be present, separated by spaces and in the order in
// which they are reported. An empty text means that the reply is still accepted without any one of
// its members. A rule that becomes stricter or looser shows up here as a changed list.
it.each<[keyof typeof calls, object, object, string]>([
  [
    'getVisibleStories',
    {},
    { items: [storyRow(1)], next_cursor: null },
    'items items.0 items.0.id',
  ],
  ['listDrafts', {}, { items: [storyRow(1)] }, 'items items.0 items.0.id'],
  ['getVisibleFlashReels', {}, { items: [reelRow(1)] }, 'items items.0 items.0.id'],
  ['getStoryDetail', { id }, { item: storyRow(1) }, 'item item.id'],
  ['listFlashReelComments', { content_id: id }, { items: [comment] }, 'items items.0 items.0.id'],
  ['createFlashReelComment', newComment, { id, item: comment }, 'id'],
  ['deleteFlashReelComment', { ...known, content_id: id }, { comments_count: 2 }, ''],
  ['toggleLike', { ...known, active: true }, { item: storyRow(1) }, ''],
  ['registerFlashReelView', { ...known, active: true }, { item: reelRow(1) }, ''],
  ['report', report, { already_reported: false }, ''],
  ['getInsights', { id }, { views_count: 1, views: [{ id }], has_more: { views: true } }, ''],
  [
    'saveDraft',
    { ...known, patch: {} },
    { draft: { id, revision: 1 } },
    'draft draft.id draft.revision',
  ],
  ['manageFlashReelLifecycle', { ...known, operation: 'restore' }, { id, revision: 2 }, ''],
  [
    'uploadFile',
    media,
    { success: true, file_state: 'ready', item: media },
    'success file_state item item.id item.request_id item.purpose',
  ],
  [
    'getMediaStatus',
    media,
    { success: true, file_state: 'ready', item: media },
    'success file_state item item.id item.request_id',
  ],
  [
    'replaceThumbnail',
    { ...known, thumbnail_asset_id: idOf(5), thumbnail_request_id: id },
    { success: true, ...cover },
    `success ${Object.keys(cover).join(' ')}`,
  ],
])('%s %j: says what cannot be missing', (name, command, reply, members) => {
  const row = calls[name] as Call<object, unknown>;
  const demanded = demandedOf(row, { ...acting, ...command }, reply);
  // Splitting an empty text would give a list with one empty name, so that case is turned into an
  // empty list by hand.
  expect(demanded).toEqual(members ? members.split(' ') : []);
});

it('takes an upload whose item says that it is ready', () => {
  // The state is given inside the item here, and not beside it as in the table above.
  const read = (item: object) =>
    calls.uploadFile.read({ success: true, item }, { ...acting, ...media } as never);
  expect(read({ ...media, file_state: 'ready' })).toMatchObject({ id });
  expect(() => read({ ...media, file_state: 'pending_upload' })).toThrow(
    expect.objectContaining({ code: 'EPHEMERAL_UPLOAD_UNCONFIRMED' }),
  );
});

it('draws no presentation that it does not know, and counts a view by its revision', () => {
  // The overlays are unreadable on purpose and must become an empty list. The row does not say
  // whether it was seen, so the revision of 3 decides.
  const story = toStoryRecord(storyRow(1, { presentation: { overlays: 7 }, view_revision: 3 }));
  expect(story).toMatchObject({ overlays: [], filter_id: 'none', viewer_has_seen: true });
});

it('names a highlight, and sends a price only when there is one', () => {
  // The empty title must become "Vetrina", which happens only because the lifetime is that of a
  // highlight.
  const input = { visibility: { followers: true, recruiters: false }, highlight_title: '' };
  expect(buildStoryPublishPatch({ ...input, lifetime: 'highlight' }, [id])).toMatchObject({
    privacy: 'followers',
    audience_companies: false,
    highlight_title: 'Vetrina',
  });
  // There is no visibility in this input, and no default takes its place.
  expect(() => buildStoryPublishPatch({ lifetime: '24h' }, [id])).toThrow(/PRESENTATION/);
  const files = { file: new Blob(), thumbnailFile: new Blob(), duration: 1 };
  // The type is given but the amount is 0, so the type must be dropped as well.
  const { presentation } = buildReelPatch({ ...files, price_type: 'hourly', price_amount: 0 }, []);
  expect(presentation).toMatchObject({ price_type: null, show_rate: false });
});
