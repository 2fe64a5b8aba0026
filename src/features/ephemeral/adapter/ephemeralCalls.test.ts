import { beforeEach, expect, it, vi } from 'vitest';
import { acting, idOf, storyRow } from './content.fixtures.ts';
import { toStoryRecord } from './content.records.ts';
import { buildReelPatch, buildStoryPublishPatch } from './creator.records.ts';
import { reelCalls, storyCalls } from './ephemeralCalls.records.ts';

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

const calls = { ...storyCalls, ...reelCalls };
const id = idOf(1);
const known = { id, command_id: idOf(2), expected_revision: 1 };
const report = { command_id: idOf(2), content_id: id, reason: 'spam' };
const address = { success: true, signed_url: 'https://a.example/b', expires_in: 60, mime_type: '' };
const deleted = { success: true, id, revision: 2, media_deleted: true };
const author = (context_id: string) => ({ context_type: 'worker', context_id });
const hasNone = { ...author('a'), has_visible_reels: false };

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
  expect(() => calls[name].read(reply, { ...acting, ...command } as never)).toThrow(
    expect.objectContaining({ status: 503, code }),
  );
});

it('draws no presentation that it does not know, and counts a view by its revision', () => {
  const story = toStoryRecord(storyRow(1, { presentation: { overlays: 7 }, view_revision: 3 }));
  expect(story).toMatchObject({ overlays: [], filter_id: 'none', viewer_has_seen: true });
});

it('names a highlight, and sends a price only when there is one', () => {
  const input = { visibility: { followers: true, recruiters: false }, highlight_title: '' };
  expect(buildStoryPublishPatch({ ...input, lifetime: 'highlight' }, [id])).toMatchObject({
    privacy: 'followers',
    audience_companies: false,
    highlight_title: 'Vetrina',
  });
  expect(() => buildStoryPublishPatch({ lifetime: '24h' }, [id])).toThrow(/PRESENTATION/);
  const files = { file: new Blob(), thumbnailFile: new Blob(), duration: 1 };
  const { presentation } = buildReelPatch({ ...files, price_type: 'hourly', price_amount: 0 }, []);
  expect(presentation).toMatchObject({ price_type: null, show_rate: false });
});
