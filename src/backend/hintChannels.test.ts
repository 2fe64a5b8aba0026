import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { errorCode } from '#core/data/errors.ts';
import { notificationTopic, scriptedClient, settle } from './hintChannels.fixtures.ts';
import type { HintOptions } from './hintChannels.records.ts';
import { createRealtimeHintChannel } from './hintChannels.ts';

const worker: HintOptions = { context_type: 'worker', context_id: ' w1 ' };
const company: HintOptions = { context_type: 'company', context_id: 'c1' };
const hint = { type: 'notifications_changed', context_type: 'worker', context_id: 'w1' };

async function joined(options: Partial<HintOptions> = {}) {
  const { client, script } = scriptedClient();
  const hints = createRealtimeHintChannel(client);
  const heard = vi.fn();
  const told = { onError: vi.fn(), onClose: vi.fn() };
  const leave = hints.subscribe(heard, { ...worker, ...told, ...options });
  await leave.ready;
  return { client, script, hints, heard, leave, channel: script.channels[0]!, ...told };
}

describe('a hint channel', () => {
  it('is joined once for all who ask for the same context, and left with the last of them', async () => {
    const { script, hints, heard, leave, channel } = await joined();
    const second = vi.fn();
    const leaveSecond = hints.subscribe(second, worker);
    await leaveSecond.ready;
    channel.hint('1');
    expect([heard.mock.calls, second.mock.calls]).toEqual([[[hint]], [[hint]]]);
    expect(script.calls).toEqual(['get_notification_realtime_channel']);
    leave();
    await settle();
    await settle();
    expect(channel.open).toBe(true);
    leaveSecond();
    await settle();
    await settle();
    expect(channel.open).toBe(false);
    expect(script.authListeners.size).toBe(0);
  });

  it('gives way to another context, whose listeners are told so', async () => {
    const { hints, heard, onClose, channel } = await joined();
    const waiting = hints.subscribe(vi.fn(), company);
    const other = hints.subscribe(vi.fn(), worker);
    expect(onClose).toHaveBeenCalledExactlyOnceWith(undefined);
    channel.hint('1');
    expect(heard).not.toHaveBeenCalled();
    await expect(waiting.ready).rejects.toMatchObject({ code: 'NOTIFICATION_SUBSCRIPTION_CLOSED' });
    await other.ready;
  });

  it('joins the same topic again only after it was really left', async () => {
    const { script, hints, leave } = await joined();
    leave();
    await hints.subscribe(vi.fn(), worker).ready;
    expect(script.channels.map(({ topic, open }) => [topic, open])).toEqual([
      [notificationTopic, false],
      [notificationTopic, true],
    ]);
  });

  it('shares the connection with a second channel object of the same topic', async () => {
    const { client, script, leave, channel } = await joined();
    const heard = vi.fn();
    await createRealtimeHintChannel(client).subscribe(heard, worker).ready;
    leave();
    channel.hint('1');
    expect(heard).toHaveBeenCalledExactlyOnceWith(hint);
    expect(script.channels).toHaveLength(1);
  });

  it('passes each change on once, and forgets the oldest beyond 256', async () => {
    const { heard, channel } = await joined();
    for (const payload of [{ changed: 'true', id: 'a' }, { changed: true, id: '' }, null]) {
      channel.broadcast(payload);
    }
    expect(heard).not.toHaveBeenCalled();
    for (let id = 0; id < 257; id += 1) channel.hint(`${id}`);
    channel.hint('256');
    expect(heard).toHaveBeenCalledTimes(257);
    channel.hint('0');
    expect(heard).toHaveBeenCalledTimes(258);
  });

  it('outlives a lost connection and says when it is back', async () => {
    const { heard, onError, onClose, channel } = await joined();
    channel.status('CHANNEL_ERROR');
    expect(errorCode(onError.mock.lastCall![0])).toBe('NOTIFICATION_REALTIME_UNAVAILABLE');
    channel.status('SUBSCRIBED');
    window.dispatchEvent(new Event('online'));
    expect(heard.mock.calls).toEqual([
      [{ ...hint, reason: 'reconnected' }],
      [{ ...hint, reason: 'online' }],
    ]);
    expect(onClose).not.toHaveBeenCalled();
    channel.status('CLOSED');
    expect(errorCode(onClose.mock.lastCall![0])).toBe('NOTIFICATION_REALTIME_UNAVAILABLE');
  });

  describe('that could not be joined, or was closed', () => {
    beforeEach(() => {
      vi.useFakeTimers();
      vi.spyOn(Math, 'random').mockReturnValue(0.5);
    });
    afterEach(() => {
      vi.useRealTimers();
      vi.restoreAllMocks();
    });

    async function late(options: Partial<HintOptions> = {}) {
      const { client, script } = scriptedClient();
      script.answer = 'TIMED_OUT';
      const hints = createRealtimeHintChannel(client);
      const onBack = vi.fn();
      const leave = hints.subscribe(vi.fn(), { ...worker, onBack, ...options });
      await expect(leave.ready).rejects.toMatchObject({
        code: 'NOTIFICATION_REALTIME_UNAVAILABLE',
      });
      return { script, hints, onBack, leave };
    }

    it('is tried ever more rarely, and handed to those who wait once it stands', async () => {
      const heard = vi.fn();
      const { script, hints, onBack } = await late();
      onBack.mockImplementation(() => hints.subscribe(heard, worker));
      const tries: number[] = [];
      for (const seconds of [3, 4, 8, 16]) {
        await vi.advanceTimersByTimeAsync(seconds * 1000);
        tries.push(script.channels.length);
      }
      expect(tries).toEqual([2, 3, 4, 5]);
      expect(onBack).not.toHaveBeenCalled();
      script.answer = 'SUBSCRIBED';
      await vi.advanceTimersByTimeAsync(60_000);
      expect(onBack).toHaveBeenCalledOnce();
      expect(script.channels.map(({ open }) => open)).toEqual([...Array(5).fill(false), true]);
      script.channels.at(-1)!.hint('1');
      expect(heard).toHaveBeenCalledExactlyOnceWith(hint);
    });

    it('is back as soon as anybody joins it', async () => {
      const { script, hints, onBack } = await late();
      script.answer = 'SUBSCRIBED';
      hints.subscribe(vi.fn(), worker);
      await vi.advanceTimersByTimeAsync(1);
      expect(onBack).toHaveBeenCalledOnce();
      await vi.advanceTimersByTimeAsync(60_000);
      expect(script.channels).toHaveLength(2);
    });

    it('returns after the server closed it, ever later while that goes on, and not with all others', async () => {
      const { client, script } = scriptedClient();
      const hints = createRealtimeHintChannel(client);
      const join = vi.fn(() => void hints.subscribe(vi.fn(), { ...worker, onBack: join }));
      join();
      await vi.advanceTimersByTimeAsync(1);
      async function secondsAway(): Promise<number> {
        script.channels.at(-1)!.status('CLOSED');
        const [joins, since] = [join.mock.calls.length, Date.now()];
        while (join.mock.calls.length === joins) await vi.advanceTimersByTimeAsync(100);
        expect(join).toHaveBeenCalledTimes(joins + 1);
        return Math.round((Date.now() - since) / 1000);
      }
      expect([await secondsAway(), await secondsAway(), await secondsAway()]).toEqual([2, 4, 8]);
      await vi.advanceTimersByTimeAsync(60_000);
      vi.mocked(Math.random).mockReturnValue(0.99);
      expect([await secondsAway(), await secondsAway()]).toEqual([3, 6]);
      expect(script.channels.filter(({ open }) => open)).toHaveLength(1);
    });

    it.each([
      [[402, 408, 429, 500, 540, 544], 2],
      [[401, 403, 404, 409], 1],
    ])('whose name was refused with %j is asked for %i times', async (statuses, times) => {
      for (const refusal of statuses) {
        const { client, script } = scriptedClient();
        script.refusal = refusal;
        const options = { ...worker, onBack() {} };
        const leave = createRealtimeHintChannel(client).subscribe(vi.fn(), options);
        await vi.advanceTimersByTimeAsync(3000);
        expect([refusal, script.calls.length]).toEqual([refusal, times]);
        leave();
      }
    });

    type Late = Awaited<ReturnType<typeof late>> & { abort: AbortController };
    it.each<[string, (channel: Late) => unknown]>([
      ['whoever waited has left', ({ leave }) => leave()],
      ['the signal says so', ({ abort }) => abort.abort()],
      ['the backend refuses it', ({ script }) => (script.session = null)],
      ['nobody waits from the first', () => {}],
    ])('is not tried any more when %s', async (name, end) => {
      const onBack = name.startsWith('nobody') ? undefined : () => {};
      const abort = new AbortController();
      const channel = await late({ signal: abort.signal, onBack });
      end({ ...channel, abort });
      await vi.advanceTimersByTimeAsync(60_000);
      expect(channel.script.channels).toHaveLength(1);
      expect(vi.getTimerCount()).toBe(0);
    });

    it('is left in the middle of a further try', async () => {
      const { script, leave } = await late();
      script.answer = null;
      await vi.advanceTimersByTimeAsync(3000);
      leave();
      await vi.advanceTimersByTimeAsync(60_000);
      expect(script.channels.map(({ open }) => open)).toEqual([false, false]);
    });
  });

  it('ends when another account signs in, but not when a token is renewed', async () => {
    const { script, onClose } = await joined();
    script.signIn({ access_token: 'newer', user: { id: 'me' } });
    expect(onClose).not.toHaveBeenCalled();
    script.signIn(null);
    expect(errorCode(onClose.mock.lastCall![0])).toBe('ACCOUNT_CHANGED');
  });

  it('closes by an abort signal, also one that was aborted before', async () => {
    const abort = new AbortController();
    const { onClose } = await joined({ signal: abort.signal });
    abort.abort();
    expect(onClose).toHaveBeenCalledExactlyOnceWith(undefined);
    const { client } = scriptedClient();
    const late = createRealtimeHintChannel(client).subscribe(vi.fn(), {
      ...worker,
      signal: abort.signal,
    });
    await expect(late.ready).rejects.toMatchObject({ code: 'NOTIFICATION_SUBSCRIPTION_CLOSED' });
  });

  const nobody = { session: null };
  it.each([
    ['nobody signed in', nobody, {}, {}, 'SESSION_REQUIRED'],
    ['nobody in place of an account', nobody, {}, { expected_account_id: 'me' }, 'ACCOUNT_CHANGED'],
    ['another account', {}, {}, { expected_account_id: 'other' }, 'ACCOUNT_CHANGED'],
    [
      'topic in upper case',
      {},
      { topic: notificationTopic.toUpperCase() },
      {},
      'INVALID_NOTIFICATION_CHANNEL',
    ],
    ['public topic', {}, { private: 'true' }, {}, 'INVALID_NOTIFICATION_CHANNEL'],
    ['another event', {}, { event: 'chat_changed' }, {}, 'INVALID_NOTIFICATION_CHANNEL'],
    [
      'refused join',
      { answer: 'CHANNEL_ERROR' as const },
      {},
      {},
      'NOTIFICATION_REALTIME_UNAVAILABLE',
    ],
  ])('is not joined: %s', async (_name, state, reply, options, code) => {
    const { client, script } = scriptedClient(reply);
    Object.assign(script, state);
    const told = { onError: vi.fn(), onClose: vi.fn() };
    const asked = { ...worker, ...options, ...told };
    const { ready } = createRealtimeHintChannel(client).subscribe(vi.fn(), asked);
    await expect(ready).rejects.toMatchObject({ code });
    expect(told.onError).toHaveBeenCalledOnce();
    expect(told.onClose).toHaveBeenCalledOnce();
  });

  it('refuses a blank context at once', () => {
    const { subscribe } = createRealtimeHintChannel(scriptedClient().client);
    expect(() => subscribe(vi.fn(), { ...worker, context_id: ' ' })).toThrow('Dati non validi');
  });
});
