/*
 * Exercises the sign-in flow and the check of authorisation addresses against a client double,
 * storage in memory and a mocked browser. Tests of completion start from an attempt already in
 * storage, while the test of beginning starts from none. The clock stands still at 1,000,000, so
 * the age of an attempt depends on its `issuedAt` alone.
 */
import { expect, it, vi } from 'vitest';
import { assertAuthorizationAddress } from './oauthAddresses.ts';
import { createOAuthFlow } from './oauthFlow.ts';
import {
  createClientDouble,
  flowId,
  memoryStorage,
  projectUrl,
  returnAddress,
  sessionOf,
} from './session.fixtures.ts';

function openFlow(stored?: object) {
  const backend = createClientDouble();
  const storage = memoryStorage(stored && { intent: JSON.stringify(stored) });
  const browser = { open: vi.fn(async () => {}), close: vi.fn(async () => {}) };
  // The second argument, false, makes this a web flow, so `returnAddress` must pass the web check
  // of callback addresses as soon as the flow is created.
  const flow = createOAuthFlow(
    {
      client: backend.client,
      projectUrl,
      storage,
      storageKey: 'intent',
      providers: ['google'],
      callbackUrl: returnAddress,
      browser,
      now: () => 1_000_000,
    },
    false,
  );
  return { backend, storage, browser, flow };
}

const intent = { provider: 'google', flowId, issuedAt: 1_000_000 };
const back = `${returnAddress}?sb_flow_id=${flowId}`;

// The first five fail while the address is read, the fifth with a code one character over the
// limit of 2048. The last is well formed and fails only against the stored flow id.
it.each([
  [
    'another address',
    `https://elsewhere.test/auth/supabase?sb_flow_id=${flowId}&code=a`,
    'CALLBACK_INVALID',
  ],
  ['a parameter nobody asked for', `${back}&code=a&state=b`, 'CALLBACK_INVALID'],
  ['no code', back, 'CODE_MISSING'],
  ['two codes', `${back}&code=a&code=b`, 'CODE_MISSING'],
  ['a code without end', `${back}&code=${'a'.repeat(2049)}`, 'CODE_MISSING'],
  ['another attempt', `${returnAddress}?sb_flow_id=flow-0002&code=a`, 'INTENT_MISMATCH'],
])('keeps the attempt when a return has %s', async (_, address, code) => {
  const { flow, storage, backend } = openFlow(intent);
  await expect(flow.complete(address)).rejects.toThrow(`SUPABASE_AUTH_${code}`);
  expect(storage.held.size).toBe(1);
  expect(backend.calls).toEqual([]);
});

// The ages come to 600,001, one over the limit, and to -1. The third attempt is fresh, but its
// provider is not enabled in this flow.
it.each([
  ['too old', { ...intent, issuedAt: 399_999 }],
  ['from the future', { ...intent, issuedAt: 1_000_001 }],
  ['of another provider', { ...intent, provider: 'apple' }],
])('refuses an attempt %s', async (_, stored) => {
  const { flow } = openFlow(stored);
  await expect(flow.complete(`${back}&code=a`)).rejects.toThrow('SUPABASE_AUTH_INTENT_INVALID');
  expect(await flow.hasPending()).toBe(true);
  await flow.cancel();
  expect(await flow.hasPending()).toBe(false);
});

it('gives up the attempt before the code is exchanged, whatever comes of it', async () => {
  const { flow, storage, backend, browser } = openFlow(intent);
  backend.client.auth.exchangeCodeForSession = async () => {
    expect(storage.held.size).toBe(0);
    throw new Error('offline');
  };
  await expect(flow.complete(`${back}&code=a`)).rejects.toThrow('SUPABASE_AUTH_EXCHANGE_FAILED');
  expect(browser.close).toHaveBeenCalledOnce();
  // The same address now fails earlier and with another code, because no stored attempt is left to
  // match.
  await expect(flow.complete(`${back}&code=a`)).rejects.toThrow('SUPABASE_AUTH_INTENT_MISMATCH');
});

it('begins one attempt at a time and never beside a session', async () => {
  const { flow, backend, browser } = openFlow();
  // Not awaited, so the second call meets the guard in memory. The third comes after the first has
  // finished and is stopped by the stored attempt instead.
  const first = flow.begin('google');
  await expect(flow.begin('google')).rejects.toThrow('SUPABASE_AUTH_FLOW_IN_PROGRESS');
  await first;
  await expect(flow.begin('google')).rejects.toThrow('SUPABASE_AUTH_FLOW_IN_PROGRESS');
  await flow.cancel();
  backend.session = sessionOf('anna');
  await expect(flow.begin('google')).rejects.toThrow('SUPABASE_AUTH_ACCOUNT_CHANGED');
  expect(browser.open).toHaveBeenCalledTimes(1);
});

it.each<[string, (url: URL) => unknown]>([
  ['another host', (url) => (url.host = 'elsewhere.test')],
  ['a plain address', (url) => (url.protocol = 'http:')],
  ['another page', (url) => (url.pathname = '/auth/v1/verify')],
  ['an unhashed proof', (url) => url.searchParams.set('code_challenge_method', 'plain')],
  ['two providers', (url) => url.searchParams.append('provider', 'google')],
  ['a return elsewhere', (url) => url.searchParams.set('redirect_to', 'https://elsewhere.test/')],
])('opens no authorisation page with %s', (_, spoil) => {
  // A complete address has to pass first, so that the later failure can only come from the one
  // change that `spoil` makes. The second provider has the same value as the first; being there
  // twice is enough for a refusal.
  const url = new URL(`${projectUrl}/auth/v1/authorize?provider=google`);
  url.searchParams.set('redirect_to', back);
  url.searchParams.set('code_challenge', 'c'.repeat(43));
  url.searchParams.set('code_challenge_method', 's256');
  const attempt = {
    projectOrigin: projectUrl,
    provider: 'google',
    flowId,
    callbackUrl: returnAddress,
  };
  expect(() => assertAuthorizationAddress(url.href, attempt)).not.toThrow();
  spoil(url);
  expect(() => assertAuthorizationAddress(url.href, attempt)).toThrow(/^SUPABASE_AUTH/);
});
