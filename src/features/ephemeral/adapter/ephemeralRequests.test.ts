/*
 * Tests what becomes of a command: either the call that is sent to the backend or the refusal.
 * Each table row names a request, gives it a command and states the outcome, and one short body
 * runs all rows of a table. The constants at the top are valid commands, so a row spreads one of
 * them and changes just the member that it is about. Stories, Reels and files have a table each,
 * and signed addresses for viewers have a test of their own.
 */
import { describe, expect, it } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { reelRequests, storyRequests } from './ephemeralRequests.records.ts';

/**
 * This is the part of a command that is sent on as it is, so the expected calls spread it too.
 */
const context = { context_type: 'worker', context_id: 'w1' };
/**
 * The account id is asked for but not sent: it appears in commands and in none of the expected
 * calls.
 */
const me = { ...context, expected_account_id: idOf(9) };
const command = { ...me, command_id: idOf(8) };
/**
 * Revision 1 is the lowest that passes; the row that publishes with revision 0 shows the other
 * side of that limit.
 */
const known = { id: idOf(1), expected_revision: 1 };
const wrong = '400 INVALID_EPHEMERAL_REQUEST';
/**
 * File requests use this code for their members, but the other one for a file of the wrong type or
 * size.
 */
const wrongMedia = '400 INVALID_EPHEMERAL_MEDIA';
/** Version 7: an id like any other, but none of these. */
const laterId = idOf(1).replace('-4', '-7');

/**
 * The outcome is keyed by the backend function. `rest` comes last and holds what differs between
 * rows.
 */
const content = (action: string, rest: object) => ({
  manage_ephemeral_content: { action, ...context, command_id: idOf(8), ...rest },
});
/**
 * There is no command_id here, because reads ask for none.
 */
const read = (kind: string, action: string, rest: object) => ({
  get_ephemeral_content: { kind, action, ...context, ...rest },
});

describe('stories', () => {
  // The rows sit close to the limits: a cursor of 2049 characters is one too long, and a target
  // type without its id is half a pair. An empty patch may be published, but a missing one may
  // not. The 1000 emoji in a report are 2000 UTF-16 units and still pass, so length is not
  // measured with `length`.
  it.each<[name: keyof typeof storyRequests, command: object, outcome: unknown]>([
    ['getVisibleStories', me, read('story', 'list', { highlights_only: false })],
    [
      'getVisibleStories',
      { ...me, kind: 'reel', include_highlights: true },
      read('story', 'list', { highlights_only: true }),
    ],
    ['getVisibleStories', { ...me, include_highlights: true, highlights_only: false }, wrong],
    ['getVisibleStories', { ...me, cursor: 'x'.repeat(2049) }, wrong],
    ['getVisibleStories', { ...me, target_context_type: 'worker' }, wrong],
    ['getVisibleStories', { ...me, expected_account_id: laterId }, wrong],
    ['getInsights', { ...me, id: idOf(1), cursor: 'x' }, wrong],
    [
      'saveDraft',
      { ...command, request_id: idOf(2), patch: { caption: 'Ciao' } },
      content('create_draft', { kind: 'story', request_id: idOf(2), patch: { caption: 'Ciao' } }),
    ],
    [
      'saveDraft',
      { ...command, ...known, patch: {} },
      content('update_draft', { ...known, patch: {} }),
    ],
    ['publish', { ...command, ...known, expected_revision: 0, patch: {} }, wrong],
    ['publish', { ...command, ...known }, wrong],
    ['publish', { ...command, ...known, patch: { status: 'published' } }, wrong],
    [
      'publish',
      { ...command, ...known, patch: { presentation: { filter_id: 'sepia' } } },
      '400 INVALID_EPHEMERAL_PRESENTATION',
    ],
    [
      'toggleLike',
      { ...command, id: idOf(1), active: false, expected_revision: 0 },
      {
        manage_ephemeral_interaction: {
          action: 'like',
          ...context,
          command_id: idOf(8),
          id: idOf(1),
          active: false,
          expected_revision: 0,
        },
      },
    ],
    ['registerView', { ...command, ...known, active: false }, wrong],
    ['report', { ...command, content_id: idOf(1), reason: 'harassment' }, wrong],
    ['report', { ...command, content_id: laterId, reason: 'other' }, wrong],
    [
      'report',
      { ...command, content_id: idOf(1), reason: 'other', details: '😀'.repeat(1000) },
      {
        report_ephemeral_content: {
          ...context,
          command_id: idOf(8),
          content_id: idOf(1),
          reason: 'other',
          details: '😀'.repeat(1000),
        },
      },
    ],
    [
      'blockAuthor',
      { ...me, target_context_type: 'worker', target_context_id: 'w2', source_type: 'post' },
      wrong,
    ],
  ])('%s %j', (name, given, outcome) => {
    // Refusals are strings and calls are objects; `toEqual` compares both, so the rows need no
    // second column.
    expect(outcomeOf(storyRequests[name], given)).toEqual(outcome);
  });
});

describe('Reels', () => {
  // Another context than the one that acts (w1), so mixing up the two would show in the expected
  // call.
  const target = { context_type: 'worker', context_id: 'w2' };
  // Complete except for its text, so in the rows below the text alone decides.
  const comment = { ...command, content_id: idOf(1), request_id: idOf(2) };

  // The first row shows that highlights belong to stories: the same member is refused for Reels.
  // Naming one author twice fails just as naming none does. Archiving and deleting start from the
  // same command but end at different functions, and a new thumbnail without its request id is
  // refused.
  it.each<[name: keyof typeof reelRequests, command: object, outcome: unknown]>([
    ['getVisibleFlashReels', { ...me, highlights_only: false }, wrong],
    [
      'getAuthorReelAvailability',
      { ...me, targets: [target] },
      { get_reel_author_availability: { ...context, targets: [target] } },
    ],
    ['getAuthorReelAvailability', { ...me, targets: [target, target] }, wrong],
    ['getAuthorReelAvailability', { ...me, targets: [] }, wrong],
    ['createDraft', { ...command, request_id: idOf(2), kind: 'story', patch: {} }, wrong],
    [
      'manageFlashReelLifecycle',
      { ...command, ...known, operation: 'archive' },
      content('archive', known),
    ],
    [
      'manageFlashReelLifecycle',
      { ...command, ...known, operation: 'delete' },
      {
        'ephemeral-media': {
          action: 'delete_content',
          ...context,
          ...known,
          command_id: idOf(8),
        },
      },
    ],
    ['manageFlashReelLifecycle', { ...command, ...known, operation: 'publish' }, wrong],
    ['replaceThumbnail', { ...command, ...known, thumbnail_asset_id: idOf(3) }, wrong],
    ['listFlashReelComments', { ...me, content_id: idOf(1), cursor: 'x' }, wrong],
    ['createFlashReelComment', { ...comment, text: ' ciao' }, wrong],
    ['createFlashReelComment', { ...comment, text: 'a'.repeat(501) }, wrong],
    [
      'createFlashReelComment',
      { ...comment, text: 'ciao' },
      {
        manage_ephemeral_comment: {
          action: 'create',
          ...context,
          command_id: idOf(8),
          content_id: idOf(1),
          request_id: idOf(2),
          text: 'ciao',
        },
      },
    ],
  ])('%s %j', (name, given, outcome) => {
    expect(outcomeOf(reelRequests[name], given)).toEqual(outcome);
  });
});

describe('files', () => {
  // The bytes are really allocated, so that `size` is true to the limits under test. With 0
  // megabytes the file is empty but keeps its type.
  const file = (type: string, megabytes = 1) =>
    new Blob([new Uint8Array(megabytes * 1024 * 1024)], { type });
  // The request id is of version 7 on purpose: file requests accept it, while the ids in the other
  // tables would be refused with it. `file` and `purpose` are passed on unchecked, so rows can
  // give wrong ones.
  const upload = (blob: unknown, purpose: string) => ({
    ...me,
    request_id: laterId,
    purpose,
    file: blob,
  });

  // Null in the last column means that the upload goes through. Pictures of 10 megabytes and
  // videos of 32 are exactly at their limits, and 11 is beyond. The empty file and the unknown
  // purpose get the other code, because type, size and kind were in order.
  it.each<[what: string, requests: typeof reelRequests | typeof storyRequests, object, unknown]>([
    ['a story’s picture', storyRequests, upload(file('image/png', 10), 'primary'), null],
    ['a heavy picture', storyRequests, upload(file('image/png', 11), 'primary'), wrong],
    ['a Reel’s video', reelRequests, upload(file('video/mp4;codecs=avc1', 32), 'primary'), null],
    ['a picture for a video', reelRequests, upload(file('image/png'), 'primary'), wrong],
    ['a video as a cover', reelRequests, upload(file('video/mp4'), 'thumbnail'), wrong],
    ['a document', storyRequests, upload(file('application/pdf'), 'primary'), wrong],
    ['nothing', storyRequests, upload(null, 'primary'), wrong],
    ['an empty file', storyRequests, upload(file('image/png', 0), 'primary'), wrongMedia],
    ['another purpose', storyRequests, upload(file('image/png'), 'poster'), wrongMedia],
  ])('%s: %#', (_what, requests, given, refusal) => {
    // What is sent equals the command without the account id, so the expectation is made from the
    // command itself.
    const { expected_account_id: _, ...sent } = given as typeof me;
    const stored = { 'ephemeral-media': { action: 'save', ...sent } };
    // A row with null falls back to the stored call; the others are compared with their refusal.
    expect(outcomeOf(requests.uploadFile, given)).toEqual(refusal ?? stored);
  });

  it('are shown to a viewer by their ids', () => {
    // The viewer has members of its own, apart from the `context_type` and `context_id` that `me`
    // carries along.
    const viewer = { viewer_context_type: 'worker', viewer_context_id: 'w1' };
    const asked = { ...viewer, id: idOf(1), content_id: idOf(2) };
    // Members that the request does not ask for are accepted but left out: the context from `me`
    // does not reach the function.
    expect(outcomeOf(storyRequests.getMediaUrl, { ...me, ...asked })).toEqual({
      'ephemeral-media': { action: 'get_url', ...asked },
    });
    // A single space at the end is enough for a refusal; the id is not trimmed on the way.
    const untidy = { ...me, ...asked, viewer_context_id: 'w1 ' };
    expect(outcomeOf(storyRequests.getMediaUrl, untidy)).toBe(wrongMedia);
  });
});
