import { beforeEach, expect, it, vi } from 'vitest';
import { createRequestGate } from './requestGate.ts';

const project = 'https://abcdefghijklmnopqrst.backend.test';
const procedure = (name: string) => `${project}/rest/v1/rpc/${name}`;
const post = { method: 'POST' };

beforeEach(() => {
  vi.useFakeTimers();
});

/**
 * Each call of `send` queues its own resolver, so a request the gate still holds has nothing for
 * `answer` to release.
 */
function openGate() {
  const answers: (() => void)[] = [];
  const send = vi.fn(
    () => new Promise<Response>((resolve) => answers.push(() => resolve(new Response('ok')))),
  );
  const gate = createRequestGate({ fetch: send, projectUrl: project });
  // Advancing by zero lets pending promise callbacks run while the clock stands still.
  const moments = () => vi.advanceTimersByTimeAsync(0);
  // The returned object is filled in later, so read `of` only after `moments`. An abort carries a
  // numeric `code`, hence the fallback to the error's name.
  const outcome = (request: Promise<Response>) => {
    const result = { of: 'waiting' };
    request.then(
      () => (result.of = 'answered'),
      (error: Error & { code?: unknown }) =>
        (result.of = typeof error.code === 'string' ? error.code : error.name),
    );
    return result;
  };
  return {
    gate,
    send,
    moments,
    outcome,
    // Empties the queue as it answers; requests sent afterwards need another call.
    answer: () => answers.splice(0).forEach((give) => give()),
  };
}

it('holds ordinary requests while the app sleeps, and only the latest ticket wakes it', async () => {
  const { gate, send, moments, outcome, answer } = openGate();
  const underway = outcome(gate.fetch(procedure('get_post_feed'), post));
  await moments();
  expect(gate.canRetain()).toBe(false);
  const first = gate.hibernate();
  const latest = gate.hibernate();
  const held = outcome(gate.fetch(procedure('manage_post'), post));
  const elsewhere = outcome(gate.fetch('https://images.test/a.png'));
  const auth = outcome(gate.fetch(`${project}/auth/v1/token?grant_type=refresh_token`, post));
  const owner = outcome(gate.fetch(procedure('get_current_account'), post));
  await moments();
  answer();
  await moments();
  // The first request did get its response, but the gate keeps that back until it wakes. The other
  // two were never sent, which leaves three calls of `send`: the feed, the token and the account.
  expect([underway.of, held.of, elsewhere.of]).toEqual(['waiting', 'waiting', 'waiting']);
  expect([auth.of, owner.of]).toEqual(['answered', 'answered']);
  expect(send).toHaveBeenCalledTimes(3);

  expect(gate.wake(first)).toBe(false);
  expect(gate.wake(latest)).toBe(true);
  await moments();
  // Only now are the two held requests on the wire, so they need an answer of their own.
  answer();
  await moments();
  expect([underway.of, held.of, elsewhere.of]).toEqual(['answered', 'answered', 'answered']);
  expect(gate.canRetain()).toBe(true);
});

it('retires what began before it opened or blocked, except the traffic of the sign-in', async () => {
  const { gate, moments, outcome, answer } = openGate();
  const heard: boolean[] = [];
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Subscribed first, so that `heard` fills only if a throwing listener does not stop the next
  // one.
  gate.subscribe(() => {
    throw new Error('a reader that fails');
  });
  gate.subscribe((blocked) => heard.push(blocked));
  const underway = outcome(gate.fetch(procedure('get_post_feed'), post));
  const refresh = outcome(gate.fetch(`${project}/auth/v1/token`, post));
  const generation = gate.checkpoint();
  gate.hibernate();
  const held = outcome(gate.fetch(procedure('manage_post'), post));
  // Waits on the hibernation, which `open` ends after raising the generation; the checkpoint is
  // then out of date.
  const settled = gate.settle(generation).catch((error: unknown) => error);
  gate.open();
  expect(await settled).toMatchObject({ code: 'NATIVE_RESUME_STALE' });
  answer();
  await moments();
  expect([underway.of, held.of, refresh.of]).toEqual([
    'NATIVE_RESUME_STALE',
    'NATIVE_RESUME_STALE',
    'answered',
  ]);

  gate.block();
  expect(gate.hibernate()).toBeNull();
  await expect(gate.fetch('https://images.test/a.png')).rejects.toMatchObject({
    code: 'NATIVE_RESUME_BLOCKED',
  });
  await expect(gate.settle(gate.checkpoint())).rejects.toMatchObject({
    code: 'NATIVE_RESUME_BLOCKED',
  });
  // One entry each for `open` and `block`; hibernating and refusing requests notify nobody.
  expect(heard).toEqual([false, true]);
});

it('ends a held request that its caller gave up', async () => {
  const { gate, moments, outcome } = openGate();
  const abort = new AbortController();
  gate.hibernate();
  const held = outcome(gate.fetch(procedure('manage_post'), { ...post, signal: abort.signal }));
  await moments();
  abort.abort();
  await moments();
  expect(held.of).toBe('AbortError');
});

it("lets the owner's own reads through while they are verified, and no longer", async () => {
  const { gate, moments, outcome, answer } = openGate();
  await expect(gate.verifyOwnerReads(async () => 1)).rejects.toMatchObject({
    code: 'NATIVE_RESUME_BLOCKED',
  });
  gate.block();
  const content = procedure('get_ephemeral_content');
  const late: ReturnType<typeof outcome>[] = [];
  const result = gate.verifyOwnerReads(async () => {
    // Sent and answered while the verification runs. The second one also starts within it, but its
    // response arrives after the verification has ended and is therefore dropped.
    late.push(outcome(gate.fetch(content, post)));
    await gate.fetch(procedure('get_context_bootstrap'), post);
    late.push(outcome(gate.fetch(content, post)));
    return 'read';
  });
  await moments();
  answer();
  expect(await result).toBe('read');
  answer();
  await moments();
  expect(late.map(({ of }) => of)).toEqual(['answered', 'NATIVE_RESUME_STALE']);
  expect(gate.isBlocked()).toBe(true);

  const endless = gate
    .verifyOwnerReads(() => new Promise(() => {}), { timeoutMs: 60_000 })
    .catch((error: unknown) => error);
  // The requested 60,000 ms are cut to the ceiling of 15,000, so this advance is enough.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await endless).toMatchObject({ code: 'NATIVE_RESUME_TIMEOUT' });
});

// Each ending breaks one condition of a bare origin: path, query or fragment.
it.each(['/api', '?a=1', '#a'])('refuses a project address that ends in %s', (rest) => {
  const open = () => createRequestGate({ fetch, projectUrl: project + rest });
  expect(open).toThrow('Invalid project URL');
});
