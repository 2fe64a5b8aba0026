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

it('reads what is open to anybody although the session is refused', async () => {
  const session = {
    access_token: 'ended',
    refresh_token: 'r',
    expires_at: 1e11,
    user: { id: 'me' },
  };
  localStorage.setItem('session', JSON.stringify(session));
  const client = createClient({
    url: 'https://ref.example.com',
    key: 'key',
    auth: { storage: localStorage, storageKey: 'session', autoRefreshToken: false },
    fetch: async (_input, init) => {
      const isAnybody = new Headers(init?.headers).get('Authorization') === 'Bearer key';
      return Response.json({ shown: isAnybody }, { status: isAnybody ? 200 : 401 });
    },
  });
  expect(await client.rpc('resolve_public_alias', {})).toMatchObject({ data: { shown: true } });
  const asMe = client.rpc('get_current_account', {}).setHeader('Authorization', 'Bearer ended');
  expect(await asMe).toMatchObject({ status: 401 });
});
