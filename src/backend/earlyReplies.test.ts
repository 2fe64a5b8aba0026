import { expect, it, vi } from 'vitest';
import { askEarly, takeEarlyReply } from './earlyReplies.ts';

const address = 'https://project.test/rest/v1/rpc/get_current_account';
const headers = { apikey: 'key', Authorization: 'Bearer mine' };
const take = (authorization = headers.Authorization, body = '{}') =>
  takeEarlyReply(address, authorization, body);

it('gives a reply once, to the same question of the same session', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ id: 'giulia' }));
  void askEarly(address, headers);
  expect(take('Bearer other')).toBeNull();
  expect(take(undefined, '{"payload":{}}')).toBeNull();
  expect(await (await take())!.json()).toEqual({ id: 'giulia' });
  expect(take()).toBeNull();
});

it.each([
  ['a refusal', async () => Response.json({ code: 'PT401' }, { status: 401 })],
  ['no network', async () => Promise.reject(new TypeError('Failed to fetch'))],
])('lets the client ask itself after %s', async (_name, fetch) => {
  vi.stubGlobal('fetch', fetch);
  void askEarly(address, headers);
  expect(await take()).toBeNull();
});

it('forgets a reply that nobody took at the start', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async () => Response.json({ id: 'giulia' }));
  void askEarly(address, headers);
  vi.advanceTimersByTime(15_000);
  expect(take()).toBeNull();
});
