import { describe, expect, it, vi } from 'vitest';
import { scriptedClient, settle } from './hintChannels.fixtures.ts';
import { createPostActivityChannel } from './postActivityChannel.ts';

const scope = { context_type: 'worker', context_id: 'w1', expected_account_id: 'me' } as const;
const page = { data: { items: [{ id: 1, activity: { version: 1 } }], cursor: null } };
const plainPage = { data: { items: [{ id: 1 }], cursor: null } };

function open(answer: 'SUBSCRIBED' | 'CHANNEL_ERROR' = 'SUBSCRIBED') {
  const { client, script } = scriptedClient({
    topic: 'quillorant-post-activity',
    event: 'post_activity_changed',
  });
  script.answer = answer;
  return { activity: createPostActivityChannel(client), script };
}
const stampOf = (reply: object) =>
  (reply as { data: { activity_snapshot?: string } }).data.activity_snapshot;

describe('reads of post activity', () => {
  it('carry a stamp that holds until something changes', async () => {
    const { activity, script } = open();
    const heard = vi.fn();
    await activity.subscribe(heard, scope).ready;
    const first = stampOf(await activity.read(scope, async () => page));
    expect(first).toMatch(/^\d+:1:0$/);
    expect(activity.isReady(scope, first)).toBe(true);
    expect(activity.isReady({ ...scope, context_id: 'w2' }, first)).toBe(false);

    const channel = script.channels[0]!;
    channel.hint('1', { domain: 'likes' });
    channel.hint('2', { domain: 'spotify_activity' });
    expect(heard).toHaveBeenCalledOnce();
    expect(activity.isReady(scope, first)).toBe(true);
    channel.hint('1', { domain: 'post_activity' });
    expect(activity.isReady(scope, first)).toBe(false);

    const second = stampOf(await activity.read(scope, async () => page));
    expect(activity.isReady(scope, second)).toBe(true);
    window.dispatchEvent(new Event('online'));
    expect(activity.isReady(scope, second)).toBe(true);
    channel.status('TIMED_OUT');
    expect(activity.isReady(scope, second)).toBe(false);
    channel.status('SUBSCRIBED');
    expect(activity.isReady(scope, second)).toBe(false);
  });

  it('stay true while other posts change, and lose only what changed meanwhile', async () => {
    const { activity, script } = open();
    await activity.subscribe(vi.fn(), scope).ready;
    const posts = ['p1', 'p2'].map((id) => ({ id, activity: { version: 1 } }));
    const reply = await activity.read(scope, async () => {
      script.channels[0]!.hint('1', { domain: 'post_activity', post_ids: ['p2', 'p3'] });
      return { data: { items: posts } };
    });
    expect(reply.data.items).toEqual([posts[0], { id: 'p2' }]);
    expect(activity.isReady(scope, stampOf(reply))).toBe(true);
  });

  it('do not bring back a channel that the server has just closed', async () => {
    const { activity, script } = open();
    const leave = activity.subscribe(vi.fn(), { ...scope, onBack() {} });
    await leave.ready;
    script.channels[0]!.status('CLOSED');
    expect(await activity.read(scope, async () => page)).toEqual(plainPage);
    expect(script.calls).toHaveLength(1);
    leave();
  });

  it('are repeated without activity when a change arrives in between', async () => {
    const { activity, script } = open();
    await activity.subscribe(vi.fn(), scope).ready;
    const request = vi.fn(async () => page);
    request.mockImplementationOnce(async () => {
      script.channels[0]!.hint('1', { domain: 'post_activity' });
      return page;
    });
    expect(await activity.read(scope, request)).toEqual(plainPage);
    expect(request).toHaveBeenCalledTimes(2);
  });

  it('go without activity when the channel cannot be joined, and fail without a session', async () => {
    const { activity } = open('CHANNEL_ERROR');
    expect(await activity.read(scope, async () => page)).toEqual(plainPage);
    const { activity: unnamed, script: broken } = open();
    broken.reply.topic = '';
    expect(await unnamed.read(scope, async () => page)).toEqual(plainPage);
    const { activity: other, script } = open();
    script.session = null;
    await expect(other.read(scope, async () => page)).rejects.toMatchObject({
      code: 'ACCOUNT_CHANGED',
    });
    await expect(
      other.read({ ...scope, expected_account_id: undefined }, async () => page),
    ).rejects.toMatchObject({ code: 'POST_ACTIVITY_ACCOUNT_REQUIRED' });
  });

  it('do not wait for a channel that somebody else is joining', async () => {
    const { activity, script } = open();
    script.answer = null;
    const subscription = activity.subscribe(vi.fn(), scope);
    expect(await activity.read(scope, async () => page)).toEqual(plainPage);
    script.channels[0]!.status('SUBSCRIBED');
    await subscription.ready;
    expect(stampOf(await activity.read(scope, async () => page))).toBeDefined();
  });

  it('of one context wait for each other', async () => {
    const { activity } = open();
    const first = Promise.withResolvers<typeof page>();
    const second = vi.fn(async () => page);
    const reads = [activity.read(scope, () => first.promise), activity.read(scope, second)];
    await settle();
    expect(second).not.toHaveBeenCalled();
    first.resolve(page);
    await Promise.all(reads);
    expect(second).toHaveBeenCalledOnce();
  });

  it('end with the screen that asked for them', async () => {
    const { activity } = open();
    const assertCurrent = vi.fn();
    const read = activity.read(
      scope,
      async () => {
        assertCurrent.mockImplementation(() => {
          throw new Error('gone');
        });
        return page;
      },
      { assertCurrent },
    );
    await expect(read).rejects.toThrow('gone');
  });
});

it('passes on no hint of a change made here, also when it overtakes the reply', async () => {
  const { activity, script } = open();
  const heard = vi.fn();
  await activity.subscribe(heard, scope).ready;
  const hint = (id: string, change_ids?: string[]) =>
    script.channels[0]!.hint(id, { domain: 'post_activity', change_ids });
  await activity.change(async () => {
    await settle();
    hint('mine');
    hint('all mine', ['mine']);
    hint('not all mine', ['mine', 'another']);
    await settle();
    return { liked: true, change_id: 'mine' };
  });
  await settle();
  expect(heard).toHaveBeenCalledOnce();
  hint('another');
  expect(heard).toHaveBeenCalledTimes(2);
  expect(heard.mock.lastCall![0]).toEqual({
    type: 'post_activity_changed',
    context_type: 'worker',
    context_id: 'w1',
    domain: 'post_activity',
  });
});

it('takes the next hint for its own where the reply names none', async () => {
  const { activity, script } = open();
  const heard = vi.fn();
  await activity.subscribe(heard, scope).ready;
  const hint = (id: string, domain = 'post_activity') => script.channels[0]!.hint(id, { domain });
  await activity.change(async () => ({ liked: true }));
  hint('1', 'spotify_activity');
  expect(heard).toHaveBeenCalledOnce();
  hint('2');
  expect(heard).toHaveBeenCalledOnce();
  hint('3');
  expect(heard).toHaveBeenCalledTimes(2);
  await activity.change(async () => ({ liked: true, change_id: null }));
  hint('4');
  expect(heard).toHaveBeenCalledTimes(3);
});

it('lets nobody wait long for the reply to a change', async () => {
  const { activity, script } = open();
  const heard = vi.fn();
  await activity.subscribe(heard, scope).ready;
  vi.useFakeTimers();
  void activity.change(() => new Promise(() => {}));
  script.channels[0]!.hint('1', { domain: 'post_activity' });
  expect(heard).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
