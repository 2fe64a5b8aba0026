import { expect, it, vi } from 'vitest';
import { idOf, samplePost } from '#features/posts/adapter/replies.fixtures.ts';
import type { HomeSnapshot } from '#storage/snapshots/home.records.ts';
import { readSentHome } from './sentHome.ts';

const giulia = { id: 'giulia', role: 'developer' };
const worker = { context_type: 'worker', context_id: idOf(5) };
const contexts = {
  worker_profile: { id: idOf(5), full_name: 'Giulia Rossi' },
  companies: [],
  active_context: worker,
  contexts: [{ ...worker, role: 'owner' }],
};
const post = (n: number, change = {}) => ({
  ...samplePost,
  id: idOf(n),
  media: [],
  poll: null,
  privacy: 'public',
  ...change,
});

async function read({ account = giulia as object, items = [post(10), post(11)] } = {}) {
  const readFeed = vi.fn(async () => ({ items, has_more: false }));
  const home = await readSentHome({
    accountId: 'giulia',
    readFeed,
    account: Promise.resolve(account),
    contexts: Promise.resolve(contexts),
  });
  const shown = (home?.read()?.page as HomeSnapshot | undefined)?.items.map(({ id }) => id);
  return { home, shown, readFeed };
}

it('draws the first posts as they were sent, up to one that the live page draws otherwise', async () => {
  expect((await read()).shown).toEqual([idOf(10), idOf(11)]);
  const items = [post(10), post(11, { privacy: 'followers' }), post(12)];
  expect((await read({ items })).shown).toEqual([idOf(10)]);
  expect((await read({ items: items.slice(1) })).home).toBeNull();
});

it('stands in for Home of the same account and context only, until it is let go', async () => {
  const { home } = await read();
  const context = { contextType: 'worker', contextId: idOf(5) } as const;
  const target = { accountId: 'giulia', path: '/Home', search: '', context };
  expect(home!.serves(target)).toBe(true);
  expect(home!.serves({ ...target, accountId: 'marco' })).toBe(false);
  expect(home!.serves({ ...target, path: '/Messaggi' })).toBe(false);
  expect(home!.serves({ ...target, context: { ...context, contextId: idOf(2) } })).toBe(false);
  home!.dispose();
  expect(home!.read()).toBeNull();
});

it.each([
  ['another account', { ...giulia, id: 'marco' }],
  ['an account that is being erased', { ...giulia, account_erasure_pending: true }],
  ['somebody who may only use the phone’s app', { id: 'giulia', role: 'user' }],
  ['a refusal', { code: 'PT401' }],
])('shows nothing to %s, nor asks for posts', async (_who, account) => {
  const { home, readFeed } = await read({ account });
  expect(home).toBeNull();
  expect(readFeed).not.toHaveBeenCalled();
});
