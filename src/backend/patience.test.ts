import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { onNetworkBack } from '#core/page/windowEvents.ts';

const project = 'https://project.test';
const feed = `${project}/rest/v1/rpc/get_post_feed`;
const second = 1000;

/** `fetch` as a line on which `answer` says what comes back; without it, nothing ever does. */
async function openLine() {
  const line = { answer: null as ((address: string) => Response) | null, looks: 0, cut: 0 };
  vi.stubGlobal('fetch', (address: string, { signal }: RequestInit = {}) => {
    if (address.endsWith('/health')) line.looks += 1;
    const reply = line.answer?.(address);
    if (reply) return Promise.resolve(reply);
    return new Promise((_, fail) => {
      signal?.addEventListener('abort', () => {
        line.cut += 1;
        fail(signal.reason);
      });
    });
  });
  // Patience is that of a page: each test has its own.
  vi.resetModules();
  const { patientFetch } = await import('./patience.ts');
  const ask = (address = feed, body?: BodyInit) => {
    const call = { end: 'waits' };
    void patientFetch(address, { method: 'POST', body })
      .then((reply) => reply.text())
      .then(
        (text) => (call.end = text),
        (error: Error) => (call.end = error.name),
      );
    return call;
  };
  return { line, ask };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('tells when to ask again after a session that could not be read', async () => {
  vi.doMock('#core/release/buildEnvironment.ts', () => ({
    buildEnvironment: { SUPABASE_URL: project },
  }));
  const { line } = await openLine();
  line.answer = () => new Response('yes');
  const back = vi.fn();
  const stop = onNetworkBack(back);
  const { findSession } = await import('./session.ts');
  const reading = findSession({ getSession: () => new Promise(() => {}) }).catch(() => 'failed');
  await vi.advanceTimersByTimeAsync(10 * second);
  expect([await reading, back.mock.calls.length]).toEqual(['failed', 1]);
  stop();
});

it('gives up a silent read, waits longer for the next, and tells when the backend speaks', async () => {
  const { line, ask } = await openLine();
  const back = vi.fn();
  const stop = onNetworkBack(back);
  const first = ask();
  await vi.advanceTimersByTimeAsync(8 * second);
  expect(first.end).toBe('TimeoutError');
  const next = ask();
  await vi.advanceTimersByTimeAsync(12 * second);
  expect([next.end, back.mock.calls.length]).toEqual(['waits', 0]);
  expect(line.looks).toBeGreaterThan(1);

  line.answer = () => new Response('yes');
  await vi.advanceTimersByTimeAsync(10 * second);
  // Once for what was given up before, and once for what was still waiting then.
  expect([next.end, back.mock.calls.length]).toEqual(['TimeoutError', 2]);
  stop();
});

it('tells of the end of each silence at once, and ever later of a backend where one call hangs', async () => {
  // Of all devices, which come back apart, the one that asks most often.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const { line, ask } = await openLine();
  const back = vi.fn();
  const stop = onNetworkBack(back);
  const speaks = (address: string) => new Response(address);
  for (let outage = 0; outage < 7; outage += 1) {
    line.answer = null;
    ask();
    await vi.advanceTimersByTimeAsync(40 * second);
    back.mockClear();
    line.answer = speaks;
    await vi.advanceTimersByTimeAsync(7 * second);
    expect(back).toHaveBeenCalled();
  }
  back.mockClear();
  vi.stubGlobal('fetch', (address: string, { signal }: RequestInit) =>
    address.endsWith('/health')
      ? Promise.resolve(speaks(address))
      : new Promise((_, fail) => signal!.addEventListener('abort', () => fail(signal!.reason))),
  );
  for (let asked = 0; asked < 30; asked += 1) {
    ask();
    await vi.advanceTimersByTimeAsync(10 * second);
  }
  expect(back.mock.calls.length).toBeLessThan(15);
  stop();
});

it('gives up at once what was sent into a network that has gone meanwhile', async () => {
  const { ask } = await openLine();
  const old = ask();
  await vi.advanceTimersByTimeAsync(3 * second);
  const fresh = ask();
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  expect([old.end, fresh.end]).toEqual(['TimeoutError', 'waits']);
});

it('tells what leaving the page has ended only when it is gone, or still there a while later', async () => {
  const listening = vi.spyOn(window, 'addEventListener');
  const { line, ask } = await openLine();
  // Only the browser itself can send this event.
  const leave = () => {
    const call = listening.mock.calls.findLast(([name]) => name === 'beforeunload')!;
    (call[1] as (event: object) => void)({ isTrusted: true });
  };
  line.answer = () => {
    throw new TypeError('NetworkError');
  };
  const like = `${project}/rest/v1/rpc/manage_post_like`;
  const askAll = async () => {
    const calls = [ask(), ask(like), ask(`${project}/functions/v1/post-media`, new FormData())];
    await vi.advanceTimersByTimeAsync(0);
    return () => [...new Set(calls.map(({ end }) => end))].join();
  };
  expect((await askAll())()).toBe('TypeError');

  leave();
  const stayed = await askAll();
  await vi.advanceTimersByTimeAsync(9 * second);
  expect(stayed()).toBe('waits');
  await vi.advanceTimersByTimeAsync(second);
  expect(stayed()).toBe('TypeError');
  expect((await askAll())()).toBe('TypeError');

  leave();
  const left = await askAll();
  expect(left()).toBe('waits');
  window.dispatchEvent(new Event('pagehide'));
  await vi.advanceTimersByTimeAsync(0);
  expect(left()).toBe('TypeError');
  // Back from where the browser kept it, or asked whether anything is unsaved.
  window.dispatchEvent(new Event('beforeunload'));
  expect((await askAll())()).toBe('TypeError');
  listening.mockRestore();
});

it('does not cut what still arrives, however slowly', async () => {
  const { line, ask } = await openLine();
  let send!: ReadableStreamDefaultController<Uint8Array>;
  line.answer = () =>
    new Response(new ReadableStream<Uint8Array>({ start: (reply) => void (send = reply) }));
  const slow = ask();
  for (const part of ['a', 'b', 'c']) {
    await vi.advanceTimersByTimeAsync(7 * second);
    send.enqueue(new TextEncoder().encode(part));
  }
  send.close();
  await vi.advanceTimersByTimeAsync(60 * second);
  expect([slow.end, line.looks]).toEqual(['abc', 0]);
});

it.each([
  ['an upload', `${project}/functions/v1/post-media`, new FormData()],
  ['a sign-in', `${project}/auth/v1/token?grant_type=password`, '{}'],
])('waits for %s as long as it takes', async (_name, address, body) => {
  const { ask } = await openLine();
  const command = ask(address, body);
  await vi.advanceTimersByTimeAsync(600 * second);
  expect(command.end).toBe('waits');
});

it.each([
  ['manage_post', 'create'],
  ['manage_post_moderation', 'set_post_status'],
])('stops waiting for a silent %s, but never cuts it', async (procedure, action) => {
  const { line, ask } = await openLine();
  const address = `${project}/rest/v1/rpc/${procedure}`;
  const command = ask(address, JSON.stringify({ payload: { action } }));
  await vi.advanceTimersByTimeAsync(24 * second);
  expect(command.end).toBe('waits');
  await vi.advanceTimersByTimeAsync(second);
  expect([command.end, line.cut]).toEqual(['Error', 0]);
});

it('stops waiting for the reply of a command that ends halfway, but not while some of it arrives', async () => {
  const { line, ask } = await openLine();
  const part = new TextEncoder().encode('a');
  let send!: ReadableStreamDefaultController<Uint8Array>;
  line.answer = () =>
    new Response(new ReadableStream<Uint8Array>({ start: (reply) => void (send = reply) }));
  const command = ask(`${project}/rest/v1/rpc/manage_post_like`);
  for (const _ of [1, 2]) {
    await vi.advanceTimersByTimeAsync(24 * second);
    send.enqueue(part);
  }
  await vi.advanceTimersByTimeAsync(24 * second);
  expect(command.end).toBe('waits');
  await vi.advanceTimersByTimeAsync(second);
  expect(command.end).toBe('Error');
});

it.each([
  ['a list', `${project}/rest/v1/rpc/manage_chat_conversations`, '{"payload":{"action":"list"}}'],
  ['an address', `${project}/functions/v1/post-media`, '{"action":"get_post_url"}'],
  ['a renewed token', `${project}/auth/v1/token?grant_type=refresh_token`, '{}'],
])('gives up %s', async (_name, address, body) => {
  const { ask } = await openLine();
  const read = ask(address, body);
  await vi.advanceTimersByTimeAsync(8 * second);
  expect(read.end).toBe('TimeoutError');
});

it.each([
  ['read', feed, 8],
  ['command', `${project}/rest/v1/rpc/manage_post_like`, 25],
])(
  'does not count the hours that a %s slept through with the device',
  async (_name, address, limit) => {
    const { ask } = await openLine();
    const call = ask(address);
    vi.setSystemTime(Date.now() + 3600 * second);
    await vi.advanceTimersByTimeAsync(limit * second);
    expect(call.end).toBe('waits');
    await vi.advanceTimersByTimeAsync(limit * second);
    expect(call.end).not.toBe('waits');
  },
);
