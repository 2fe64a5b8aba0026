/*
 * Runs the real client against a `fetch` written in the test, to see when it renews a token and
 * when it gives a session up. `openBackend` keeps its own clock and counts renewals, while the
 * fake system time plays the device's clock, so the two can disagree. Later tests sign in first,
 * then move the clocks, then call through `createBackendCaller`.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createBackendCaller } from './caller.ts';
import { createClient } from './client.ts';
import { isAuthOutage } from './session.ts';

afterEach(() => vi.useRealTimers());

/** On a device that holds this session. */
function openClient(send: typeof fetch, session?: object) {
  localStorage.clear();
  const held = { refresh_token: 'r', user: { id: 'me' }, ...session };
  if (session) localStorage.setItem('session', JSON.stringify(held));
  return createClient({
    url: 'https://ref.example.com',
    key: 'key',
    auth: { storage: localStorage, storageKey: 'session', autoRefreshToken: false },
    fetch: send,
  });
}

it.each([
  ['keeps', 429, '<html>', true],
  ['keeps', 409, '{}', true],
  ['keeps', 544, '<html>', true],
  ['keeps', 400, '<html>', true],
  ['ends', 400, '{}', false],
])('%s a session whose renewal is answered with %i %s', async (_name, status, body, isKept) => {
  vi.useFakeTimers();
  const refuse = async () => new Response(body, { status });
  // An `expires_at` of 1 is long past, so reading the session has to renew it first.
  const { auth } = openClient(refuse, { access_token: 'a', expires_at: 1 });
  const reading = auth.getSession();
  // Reading has started but is not yet awaited: fake time must run on so that waits between
  // attempts can end.
  await vi.advanceTimersByTimeAsync(60_000);
  const { data, error } = await reading;
  expect(data.session).toBeNull();
  expect(isAuthOutage(error)).toBe(isKept);
  expect(localStorage.getItem('session') !== null).toBe(isKept);
});

it('reads what is open to anybody although the session is refused', async () => {
  const client = openClient(
    async (_input, init) => {
      const isAnybody = new Headers(init?.headers).get('Authorization') === 'Bearer key';
      return Response.json({ shown: isAnybody }, { status: isAnybody ? 200 : 401 });
    },
    { access_token: 'ended', expires_at: 1e11 },
  );
  expect(await client.rpc('resolve_public_alias', {})).toMatchObject({ data: { shown: true } });
  // The session is not due for renewal, so its refusal stands. Only the header set here makes the
  // request speak for the account; the one above went out with the key.
  const asMe = client.rpc('get_current_account', {}).setHeader('Authorization', 'Bearer ended');
  expect(await asMe).toMatchObject({ status: 401 });
});

const hour = 3600;

/** A backend with a clock of its own, in seconds, whose tokens last an hour. */
function openBackend() {
  const backend = {
    now: 1_800_000_000,
    renewals: 0,
    isAuthOut: false,
    refusal: {},
    // A token that ends exactly now is already refused. Tests may replace this rule.
    accepts: (end: number) => end > backend.now,
    async fetch(input: unknown, init?: RequestInit) {
      const isRenewal = String(input).includes('grant_type=refresh_token');
      // Answered before the count goes up, so `renewals` holds only renewals that succeeded.
      if (isRenewal && backend.isAuthOut) return new Response('<html>', { status: 544 });
      if (isRenewal) backend.renewals += 1;
      if (String(input).includes('/auth/')) return Response.json(backend.session());
      // Tokens here look like `.claims.`, so the second part holds the claims in base64.
      const [, claims = ''] = new Headers(init?.headers).get('Authorization')!.split('.');
      const { exp } = JSON.parse(atob(claims)) as { exp: number };
      return backend.accepts(exp)
        ? Response.json({ done: true })
        : Response.json(backend.refusal, { status: 401 });
    },
    session() {
      const exp = backend.now + hour;
      // `turn` makes a renewed token differ from the last one even when the clock has not moved
      // between them.
      const access_token = `.${btoa(JSON.stringify({ exp, turn: backend.renewals }))}.`;
      const life = { expires_in: hour, expires_at: exp };
      return { access_token, ...life, refresh_token: 'r', user: { id: 'me' } };
    },
  };
  return backend;
}

const setClock = (seconds: number) => vi.setSystemTime(seconds * 1000);
const signIn = { email: 'a@b.it', password: 'p' };

it.each([
  ['ahead of', 2 * hour],
  ['behind', -2 * hour],
])('renews a token once an hour on a device whose clock is %s the backend’s', async (_, shift) => {
  vi.useFakeTimers();
  const backend = openBackend();
  setClock(backend.now + shift);
  const client = openClient(backend.fetch);
  await client.auth.signInWithPassword(signIn);
  const { rpc } = createBackendCaller(client);
  // Calls come half an hour apart: at 0 and 30 minutes the first token holds, at 60 it has just
  // ended, at 90 its successor holds, at 120 that one ends. Judged by the device's clock,
  // `expires_at` would be off by two hours.
  for (const renewals of [0, 0, 1, 1, 2]) {
    await expect(rpc('get_thing')).resolves.toEqual({ data: { done: true } });
    expect(backend.renewals).toBe(renewals);
    backend.now += hour / 2;
    setClock(backend.now + shift);
  }
});

it.each([
  ['set right', 2 * hour, 0, {}],
  ['set back too far', 0, -2 * hour, { message: 'JWT expired' }],
])(
  'renews a token once for all calls that it is too old for after the clock was %s',
  async (_name, before, after, refusal) => {
    vi.useFakeTimers();
    const backend = openBackend();
    backend.refusal = refusal;
    setClock(backend.now + before);
    const client = openClient(backend.fetch);
    await client.auth.signInWithPassword(signIn);
    backend.now += hour;
    // The backend has moved on an hour, so the token has ended there. In both rows the device's
    // clock now stands an hour earlier than at sign-in, so it shows no time as having passed.
    setClock(backend.now + after);
    const { rpc, edge } = createBackendCaller(client);
    const calls = Array.from({ length: 5 }, () => [rpc('manage_thing'), edge('thing-media', {})]);
    await expect(Promise.all(calls.flat())).resolves.toHaveLength(10);
    // Ten calls at once meet the same old token and must share one renewal.
    expect(backend.renewals).toBe(1);
  },
);

it('does not go on renewing a token that is refused for another reason', async () => {
  vi.useFakeTimers();
  const backend = openBackend();
  // Refuses even a token that was just renewed, so renewing cannot help.
  backend.accepts = () => false;
  setClock(backend.now + 2 * hour);
  const client = openClient(backend.fetch);
  await client.auth.signInWithPassword(signIn);
  const { edge } = createBackendCaller(client);
  // Runs once for each letter, four calls in a row; only one renewal may come of them all.
  for (const _ of 'five') await expect(edge('thing', {})).rejects.toMatchObject({ status: 401 });
  expect(backend.renewals).toBe(1);
});

it('takes no outage of the auth server for the end of a session whose token is too old', async () => {
  vi.useFakeTimers();
  const backend = openBackend();
  // Touches renewals only, so signing in below still works.
  backend.isAuthOut = true;
  setClock(backend.now + 2 * hour);
  const client = openClient(backend.fetch);
  await client.auth.signInWithPassword(signIn);
  backend.now += hour;
  setClock(backend.now);
  const { rpc } = createBackendCaller(client);
  // The handler is attached at once, because the call may reject while the fake time is being
  // advanced.
  const failure = rpc('get_thing').catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(8000);
  // A 401 here would count as a refused session; 503 leaves it standing.
  expect(await failure).toMatchObject({ status: 503 });
});
