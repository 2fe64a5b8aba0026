import { afterEach, expect, it, vi } from 'vitest';
import { createClient } from './client.ts';
import { isAuthOutage } from './session.ts';

afterEach(() => vi.useRealTimers());

it.each([
  ['keeps', 429, true],
  ['ends', 400, false],
])('%s a session whose renewal is answered with %i', async (_name, status, isKept) => {
  vi.useFakeTimers();
  const expired = { access_token: 'a', refresh_token: 'r', expires_at: 1, user: { id: 'me' } };
  localStorage.setItem('session', JSON.stringify(expired));
  const { auth } = createClient({
    url: 'https://ref.example.com',
    key: 'key',
    auth: { storage: localStorage, storageKey: 'session', autoRefreshToken: false },
    fetch: async () => Response.json({ msg: 'no' }, { status }),
  });
  const reading = auth.getSession();
  await vi.advanceTimersByTimeAsync(60_000);
  const { data, error } = await reading;
  expect(data.session).toBeNull();
  expect(isAuthOutage(error)).toBe(isKept);
  expect(localStorage.getItem('session') !== null).toBe(isKept);
});
