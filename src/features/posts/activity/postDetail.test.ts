/*
 * Drives the post detail runtime with a fake service and checks the short string that its snapshot
 * is turned into. `open` catches the subscription's listener and options in the shared `channel`,
 * so that a test can send hints, errors and closings by itself. The stamp in `channel` ties
 * reading and subscribing together: replies carry it as their snapshot, and the readiness check
 * compares against it. The last test leaves the runtime aside and gives replies straight to the
 * validator.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { HintOptions, RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { validatePostDetailReceipt } from '../adapter/postCalls.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, sampleActivity, samplePost, samplePostDetail } from '../adapter/replies.fixtures.ts';
import { busy, scope } from '../feed/feed.fixtures.ts';
import { createPostDetailRuntime } from './postDetail.controller.ts';

const activity = { version: 1, items: [sampleActivity] };
const getDetail = vi.fn<PostService['getDetail']>();
const channel = {
  stamp: '1',
  hint: (() => {}) as (hint: Partial<RealtimeHintEvent>) => void,
  options: {} as HintOptions,
};

beforeEach(() => {
  channel.stamp = '1';
  // The reply reads the stamp when it is called, so a test that changes the stamp gets it in the
  // next reading. The reset also drops rejections that an earlier test queued and did not use.
  getDetail.mockReset().mockImplementation(async () => ({
    ...samplePost,
    activity,
    activity_snapshot: channel.stamp,
  }));
});

function open(activityPreview = true) {
  const runtime = createPostDetailRuntime({
    service: {
      getDetail,
      subscribePostActivityEvents(listener, options) {
        channel.hint = (hint) => listener(hint as RealtimeHintEvent);
        channel.options = options;
        // `ready` never settles, so nothing here can depend on its outcome. Ending the
        // subscription reports a closing without an error.
        return Object.assign(() => options.onClose?.(), { ready: new Promise<void>(() => {}) });
      },
      isPostActivityReady: (_, stamp) => stamp === channel.stamp,
    },
    scope,
    postId: samplePost.id,
    isCurrent: () => true,
    activityPreview,
  });
  // Joins what holds at the moment: status 'ready' with a post that is being read again gives
  // 'ready post refreshing'. Parts that do not hold fall out, so one string checks that they are
  // absent too.
  const shown = () => {
    const { status, post, refreshing, outdated } = runtime.getSnapshot();
    const flags = [
      refreshing && 'refreshing',
      outdated && 'outdated',
      post?.activity && 'activity',
    ];
    return [status, post && 'post', ...flags.filter(Boolean)].filter(Boolean).join(' ');
  };
  return { ...runtime, shown };
}

it('shows the post with its activity until something happens, and reads it again then', async () => {
  const detail = open();
  // Until `setActive(true)`, a refresh gives false and the state stays 'paused'.
  expect([await detail.refresh(), detail.shown()]).toEqual([false, 'paused']);
  detail.setActive(true);
  const first = detail.refresh();
  expect(detail.shown()).toBe('loading');
  await first;
  expect(detail.shown()).toBe('ready post activity');
  channel.hint({ domain: 'spotify_activity' });
  expect(detail.shown()).toBe('ready post activity');
  // The stamp must move before the hint: a snapshot of '1' then no longer passes
  // `isPostActivityReady`, and the activity is hidden until a reply with '2' has come.
  channel.stamp = '2';
  channel.hint({ domain: 'post_activity' });
  expect(detail.shown()).toBe('ready post refreshing');
  // The hint starts this reading, so the test holds no promise for it and has to wait for the
  // state.
  await vi.waitFor(() => expect(detail.shown()).toBe('ready post activity'));
  detail.setActive(false);
  expect(detail.shown()).toBe('paused');
});

it('keeps the post while the backend is busy, and not when it is gone or forbidden', async () => {
  const detail = open(false);
  detail.setActive(true);
  await detail.refresh();
  // Rejects one call only; the refresh after it gets the usual reply again and clears 'outdated'.
  getDetail.mockRejectedValueOnce(busy);
  expect([await detail.refresh(), detail.shown()]).toEqual([false, 'ready post outdated']);
  await detail.refresh();
  expect(detail.shown()).toBe('ready post');
  getDetail.mockRejectedValueOnce(createBackendError(404));
  await detail.refresh();
  expect(detail.shown()).toBe('error');

  const live = open();
  live.setActive(true);
  await live.refresh();
  // An error on the channel leaves the post in place, while a closing with `ACCOUNT_CHANGED` ends
  // in 'error' without it.
  channel.options.onError?.(busy);
  expect(live.shown()).toBe('ready post activity');
  channel.options.onClose?.(createBackendError(409, 'ACCOUNT_CHANGED'));
  expect(live.shown()).toBe('error');
});

it('accepts a reply about this post only', () => {
  const good = validatePostDetailReceipt({ ...samplePostDetail, can_edit: true }, samplePost.id);
  expect(good).toMatchObject({ can_edit: true, activity_snapshot: '1:1:0' });
  const bad = [
    { ...samplePostDetail, post: { ...samplePost, id: idOf(5) } },
    { ...samplePostDetail, post: { ...samplePost, revision: undefined } },
    { ...samplePostDetail, post: { ...samplePost, original_post: samplePost } },
    null,
  ];
  for (const reply of bad) {
    expect(() => validatePostDetailReceipt(reply, samplePost.id)).toThrow(
      expect.objectContaining({ code: 'POST_DETAIL_UNAVAILABLE' }),
    );
  }
});
