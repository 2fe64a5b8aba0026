/*
 * Checks the way of a saved page from the device to memory and out again, against a real cache in
 * a replaced browser. The first tests call restoreCachedPage() directly and count the picture
 * addresses left over; the next go through preparePage(), which adds withdrawal and expiry. The
 * table at the end fixes which addresses have a saved copy at all, and for whom.
 */
import { expect, it, vi } from 'vitest';
import { localImageKey } from '../images/localImageCache.ts';
import { buildHomeSnapshot } from '../snapshots/homeSnapshot.ts';
import { postOf, uuidOf, worker } from '../snapshots/snapshots.fixtures.ts';
import { cachedRouteRequest } from './cachedRoute.ts';
import { pageImages } from './pageImages.ts';
import { preparePage } from './preparePage.ts';
import { home, openVisitedBrowser, workerScope } from './presentation.fixtures.ts';
import { restoreCachedPage } from './restoreCachedPage.ts';

const options = {
  request: home,
  scope: workerScope,
  // Stays true throughout, so a page in these tests ends through its lease, its expiry or
  // dispose().
  isCurrent: () => true,
  loadView: async () => () => null,
};

it('gives a page with all its pictures, or nothing and keeps none of them', async () => {
  const { lease, urls, copy } = await openVisitedBrowser();
  const page = await restoreCachedPage({ ...options, lease });
  expect(page?.page).toEqual(copy);
  // One name and one address: the author's avatar is the single picture of this Home.
  expect([...page!.images]).toEqual([['avatar:worker:m1', 'blob:1']]);
  page!.dispose();
  expect(urls.size).toBe(0);

  // Every picture fails to decode, so none counts as found and the page is refused, though its
  // bytes are on the device.
  const decode = () => Promise.reject(new Error('broken picture'));
  expect(await restoreCachedPage({ ...options, lease, decode })).toBeNull();
  const [picture] = pageImages(copy);
  await lease.remove({ domain: 'media', key: localImageKey(picture!.resource) });
  // Home may end early, but here no post is left before the gap, so the answer is null and not an
  // empty page.
  expect(await restoreCachedPage({ ...options, lease })).toBeNull();
  expect(urls.size).toBe(0);
});

it('ends Home before the first post whose picture was never loaded', async () => {
  const { lease, copy } = await openVisitedBrowser();
  // The third post has a picture that was not put on the device, because the copy is written
  // without see(). The first post to lack one is at index 2, so slice(0, 2) keeps posts 1 and 2;
  // the fourth goes too, although its own pictures are there.
  const posts = [postOf(1), postOf(2), postOf(3, { media: [{ id: uuidOf(9) }] }), postOf(4)];
  const value = buildHomeSnapshot(posts, worker, { frame: copy.frame })!;
  await lease.write({ ...home, value });
  const restored = await restoreCachedPage({ ...options, lease });
  expect(restored?.page).toEqual({ ...value, items: value.items.slice(0, 2) });
});

it.each([
  ['one of its pictures', { domain: 'media', key: 'any' }],
  ['itself', home],
])('a prepared page goes when the device withdraws %s', async (_name, withdrawn) => {
  const { lease, urls } = await openVisitedBrowser();
  const onChange = vi.fn();
  const page = preparePage({ ...options, lease, onChange });
  await page.ready;
  expect(page.read()).toMatchObject({ scope: workerScope, request: home });
  // Another copy of the same domain: the key differs from `community`, so the page has to stay.
  await lease.remove({ domain: 'home', key: 'following' });
  expect(page.read()).not.toBeNull();
  await lease.remove(withdrawn);
  // Two calls of onChange: one when the page came and one when it went.
  expect([page.read(), urls.size, onChange.mock.calls.length]).toEqual([null, 0, 2]);
});

it('a prepared page ends with its copy', async () => {
  const { lease } = await openVisitedBrowser();
  // The 300 ms are far below the day that Home may last, so they decide when the timer fires.
  await lease.write({ ...home, value: (await openVisitedBrowser()).copy, ttlMs: 300 });
  const page = preparePage({ ...options, lease, onChange: () => {} });
  await page.ready;
  await vi.waitFor(() => expect(page.read()).toBeNull());
});

const giulia = { contextType: 'worker', contextId: 'g1' } as const;
const edilnord = { contextType: 'company', contextId: 'e1' } as const;
// An undefined pair means that the address has no saved copy. The same path can differ by who acts
// and by its search: a worker's own profile has one, that of `m1` has none, and a company gets
// none under the worker's path.
it.each([
  ['/', '', giulia, 'home', 'community'],
  ['/Messaggi', '', giulia, 'messages', 'main'],
  ['/Messaggi', '?conversationId=c1', giulia, undefined, undefined],
  ['/GestioneAzienda', '', edilnord, 'profile-owner', 'company'],
  ['/GestioneAzienda', '', giulia, undefined, undefined],
  ['/ProfiloLavoratore', '?manage=visibility', giulia, 'profile-owner', 'worker'],
  ['/ProfiloLavoratore', '?manage=visibility', edilnord, undefined, undefined],
  ['/ProfiloLavoratore', '?workerId=g1', giulia, 'profile-preview-owner', 'worker'],
  ['/ProfiloLavoratore', '?workerId=m1', giulia, undefined, undefined],
  ['/Network', '', giulia, undefined, undefined],
])('the saved copy of %s%s', (path, search, context, domain, key) => {
  const request = cachedRouteRequest(path, search, context);
  expect([request?.domain, request?.key]).toEqual([domain, key]);
});
