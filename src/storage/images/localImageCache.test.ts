/*
 * Drives the local image cache against a device store from the fixtures, while the network, the
 * backend's reply and the making of blob addresses are mocked. The cases call `open` for a cache;
 * giving a second one the same device plays a later visit, with empty memory but stored pictures.
 * They judge the outcome by counting authorizations and downloads, and by what is left in the set
 * of live blob addresses and in the device store.
 */
import { describe, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import { openLease, png } from './images.fixtures.ts';
import { createLocalImageCache, localImageKey } from './localImageCache.ts';

/**
 * The binding in `open` has the contextId `mine`, so `portrait('mine')` counts as an own picture
 * and other ids as somebody else's.
 */
const portrait = (contextId: string, assetId = 'a1'): LocalImageResource => ({
  kind: 'identity',
  contextType: 'worker',
  contextId,
  assetId,
});
const postImage: LocalImageResource = {
  kind: 'post',
  postId: 'p1',
  authorContextType: 'company',
  authorContextId: 'c1',
  assetId: 'a1',
};
const address = 'https://media.example/a1?token=1';
/**
 * This reply is wrapped in `data`; some cases below answer with the bare `granted.data`, and the
 * cache reads both shapes.
 */
const granted = { data: { success: true, signed_url: address, mime_type: 'image/png' } };
const answer = (body: BodyInit = png, type = 'image/png', headers = {}) =>
  new Response(body, { headers: { 'content-type': type, ...headers } });

type Options = Partial<Parameters<typeof createLocalImageCache>[1]>;

/**
 * `device` is taken out because it is no option of the cache. The other options are spread last,
 * so a case replaces what it names; what it leaves out, such as `allowOwnCache`, keeps the cache's
 * own default.
 */
function open({
  device = openLease(),
  ...options
}: Options & { device?: ReturnType<typeof openLease> } = {}) {
  const live = new Set<string>();
  const fetchImage = vi.fn(async () => answer());
  const authorize = vi.fn(async (): Promise<unknown> => granted);
  // Counts up and is never reset, so `blob:3` is the third address made even when earlier ones
  // were revoked.
  let made = 0;
  const cache = createLocalImageCache(device.lease, {
    binding: { accountId: 'me', contextType: 'worker', contextId: 'mine' },
    isCurrent: () => true,
    fetchImage,
    createUrl() {
      made += 1;
      live.add(`blob:${made}`);
      return `blob:${made}`;
    },
    revokeUrl: (url) => live.delete(url),
    shownUrls: () => new Set(),
    ...options,
  });
  const resolve = (resource: LocalImageResource) =>
    cache.resolveAuthorized({ resource, authorize });
  return { cache, device, live, fetchImage, authorize, resolve };
}

describe('the name of a picture', () => {
  // Without a revision the last part is an empty string. The number 3 and the string '3' give
  // different keys, because JSON keeps the quotes.
  it.each<[LocalImageResource, string]>([
    [portrait('w1'), '["image",1,"identity","worker","w1","a1",""]'],
    [{ ...postImage, revision: '3' }, '["image",1,"post","p1","company","c1","a1","3"]'],
    [{ ...postImage, revision: 3 }, '["image",1,"post","p1","company","c1","a1",3]'],
    [
      { ...postImage, revision: '2026-01-02T10:00:00 Z' },
      '["image",1,"post","p1","company","c1","a1","2026-01-02T10:00:00 Z"]',
    ],
    [
      {
        kind: 'ephemeral',
        contentKind: 'reel',
        contentId: 'r1',
        authorContextType: 'worker',
        authorContextId: 'w1',
        assetId: 'a1',
        revision: 0,
      },
      '["image",1,"ephemeral","reel","r1","worker","w1","a1",0]',
    ],
  ])('%j', (resource, key) => {
    expect(localImageKey(resource)).toBe(key);
  });

  // One field at a time is changed on a valid resource. A revision may hold colons and a space, as
  // the table above shows, but an `assetId` with either is refused.
  it.each([
    { assetId: 'a:1' },
    { assetId: 'a 1' },
    { assetId: '' },
    { postId: 'https://x' },
    { authorContextType: 'admin' },
    { revision: -1 },
    { revision: 'a?b' },
  ])('is refused for %j', (change) => {
    const resource = { ...postImage, ...change } as LocalImageResource;
    expect(() => localImageKey(resource)).toThrow('INVALID_LOCAL_IMAGE_RESOURCE');
  });
});

describe('a picture of somebody else', () => {
  it('is fetched once, and asked for anew every time', async () => {
    const { cache, fetchImage, authorize, resolve, device } = open();
    const resource = portrait('w1');
    const shown = await resolve(resource);
    expect(shown).toMatchObject({ url: 'blob:1', local: true, persisted: true });
    // Both presentations work without the backend: the first is for own pictures only, the second
    // needs `allowSnapshotPresentation`, which is off by default. So the copy in memory is not
    // given out.
    expect(await cache.getOwnPresentation({ resource })).toBeNull();
    expect(await cache.getSnapshotPresentation({ resource })).toBeNull();
    expect(await resolve(resource)).toMatchObject({ url: 'blob:1' });
    expect([authorize.mock.calls.length, fetchImage.mock.calls.length]).toEqual([2, 1]);

    // Same device, new memory: `peekImage` finds nothing, yet after the backend's yes the stored
    // bytes are used and no download is made.
    const later = open({ device });
    expect(later.cache.peekImage(resource)).toBeNull();
    expect(await later.resolve(resource)).toMatchObject({ local: true, presentationOnly: false });
    expect(later.authorize).toHaveBeenCalledOnce();
    expect(later.fetchImage).not.toHaveBeenCalled();
  });

  it('is taken from the saved page that shows it, but only once the backend allows it', async () => {
    const resource = portrait('w1');
    const saved = open();
    await saved.resolve(resource);
    const revokeUrl = (url: string) => saved.live.delete(url);
    // The two caches have separate devices, so a picture without a fetch can only come from
    // `findShown`.
    const live = open({ findShown: saved.cache.peekImage, revokeUrl });
    live.authorize.mockRejectedValueOnce(createBackendError(403, 'DENIED'));
    await expect(live.resolve(resource)).rejects.toThrow('Accesso non consentito');
    expect(await live.resolve(resource)).toMatchObject({ url: 'blob:1', presentationOnly: false });
    expect(live.fetchImage).not.toHaveBeenCalled();

    // Both caches share `blob:1`. It outlives the first `dispose` and is revoked when its last
    // holder lets go.
    saved.cache.dispose();
    expect([...saved.live]).toEqual(['blob:1']);
    live.cache.dispose();
    expect([...saved.live]).toEqual([]);
  });

  // A thrown refusal keeps its own status, here 404; a reply that says no or has an address
  // without https is turned into a 403 by the cache.
  it.each([
    ['the backend refuses', () => Promise.reject(createBackendError(404, 'GONE')), 404],
    ['the reply says no', async () => ({ ...granted.data, success: false }), 403],
    ['the address is not safe', async () => ({ ...granted.data, signed_url: 'http://x/1' }), 403],
  ])('leaves the device when %s', async (_name, refuse, status) => {
    const { cache, authorize, resolve, device, live } = open();
    await resolve(postImage);
    authorize.mockImplementation(refuse);
    await expect(resolve(postImage)).rejects.toMatchObject({ status });
    expect(cache.peekImage(postImage)).toBeNull();
    expect([live.size, device.stored.size]).toEqual([0, 0]);
  });

  it('stays when the backend only cannot be reached', async () => {
    const { authorize, resolve, device } = open();
    await resolve(postImage);
    // A 503 does not count as a refusal: the call fails, but the stored copy is kept for the next
    // try.
    authorize.mockRejectedValue(createBackendError(503));
    await expect(resolve(postImage)).rejects.toMatchObject({ status: 503 });
    expect(device.stored.size).toBe(1);
  });

  it('can be seen as part of a saved page, for as long as that is shown', async () => {
    const { device, resolve } = open();
    await resolve(postImage);
    let isPageShown = true;
    const page = open({ device, allowSnapshotPresentation: () => isPageShown });
    const found = await page.cache.getSnapshotPresentation({ resource: postImage });
    expect(found).toMatchObject({ url: 'blob:1', presentationOnly: true });
    expect(page.cache.peekImage(postImage)).not.toBeNull();
    // Permission is asked again at each `peekImage`. Once it is gone the held picture is dropped,
    // not just hidden, hence no live address.
    isPageShown = false;
    expect(page.cache.peekImage(postImage)).toBeNull();
    expect(page.live.size).toBe(0);
  });
});

it('shows own pictures without asking, where that is allowed', async () => {
  const { device, resolve } = open();
  await resolve(portrait('mine'));
  const again = open({ device, allowOwnCache: () => true });
  expect(await again.resolve(portrait('mine'))).toMatchObject({ local: true });
  expect(again.authorize).not.toHaveBeenCalled();
  const asking = open({ device });
  await asking.resolve(portrait('mine'));
  expect(asking.authorize).toHaveBeenCalledOnce();
});

// The backend grants each of these, but the bytes cannot be kept, so the call resolves with the
// network address instead of failing. The declared length 8388609 is one more than 8 * 1024 * 1024
// = 8388608; the case after it really sends that many bytes.
it.each<[string, Partial<typeof granted.data>, () => Response]>([
  ['of another kind', { mime_type: 'image/svg+xml' }, () => answer('<svg/>', 'image/svg+xml')],
  ['called something else', {}, () => answer(png, 'text/html')],
  ['that is not what it is called', {}, () => answer('<html></html>')],
  [
    'too large by its own word',
    {},
    () => answer(png, 'image/png', { 'content-length': '8388609' }),
  ],
  ['too large in truth', {}, () => answer(new Uint8Array(8 * 1024 * 1024 + 1))],
  ['that is gone', {}, () => new Response(null, { status: 404 })],
])('shows from the network a picture %s', async (_name, change, response) => {
  const { cache, authorize, fetchImage, device } = open();
  fetchImage.mockImplementation(async () => response());
  authorize.mockResolvedValue({ ...granted.data, ...change });
  const resource = portrait('w1');
  const shown = await cache.resolveAuthorized({ resource, authorize });
  expect(shown).toMatchObject({ url: address, local: false });
  expect(device.stored.size).toBe(0);
});

describe('at the same time', () => {
  it('many who want a picture wait for one download and one read of the device', async () => {
    const { device, resolve, fetchImage } = open();
    fetchImage.mockImplementation(async () => answer(png, 'IMAGE/PNG; charset=binary'));
    const shown = await Promise.all([resolve(postImage), resolve(postImage), resolve(postImage)]);
    expect(new Set(shown.map(({ url }) => url))).toEqual(new Set(['blob:1']));
    expect([fetchImage.mock.calls.length, device.reads]).toEqual([1, 1]);
    // Two new caches on one lease start together and add a single read, from 1 to 2: reads are
    // shared per lease, not per cache.
    await Promise.all([open({ device }).resolve(postImage), open({ device }).resolve(postImage)]);
    expect(device.reads).toBe(2);
  });

  it('a picture that was replaced meanwhile is not shown, and can be read again at once', async () => {
    const { cache, device, resolve, fetchImage } = open();
    const first = Promise.withResolvers<Response>();
    fetchImage.mockReturnValueOnce(first.promise);
    const early = resolve(postImage);
    // The first download has to be under way before the picture is invalidated; otherwise the
    // second `resolve` could take the pending response.
    await vi.waitFor(() => expect(fetchImage).toHaveBeenCalledOnce());
    await cache.invalidateImage(postImage);
    expect(await resolve(postImage)).toMatchObject({ local: true });
    first.resolve(answer());
    await expect(early).rejects.toThrow('LOCAL_IMAGE_READER_RETIRED');
    expect(device.stored.size).toBe(1);
  });

  it('a purge of the device ends what is being read from it', async () => {
    const { device, resolve } = open();
    await resolve(portrait('mine'));
    const { cache } = open({ device });
    const reading = cache.getOwnPresentation({ resource: portrait('mine') });
    // `reading` already waits for the device here, as the call runs up to its first wait at once.
    // A purge makes it end with null rather than an error.
    device.tell({ type: 'purged', domain: null, key: null });
    expect(await reading).toBeNull();
  });
});

describe('memory', () => {
  it('gives up the picture that was not used for longest, but none that is on screen', async () => {
    const shown = new Set<string>();
    const { cache, resolve, live } = open({ maxEntries: 2, shownUrls: () => shown });
    // `peekImage` counts as use, so calling `held` also reorders: afterwards the first id it lists
    // is the least recently used.
    const held = () => ['a', 'b', 'c', 'd'].filter((id) => cache.peekImage(portrait(id)));
    await resolve(portrait('a'));
    await resolve(portrait('b'));
    cache.peekImage(portrait('a'));
    await resolve(portrait('c'));
    expect(held()).toEqual(['a', 'c']);
    expect(live).toEqual(new Set(['blob:1', 'blob:3']));

    // `held` touched `a` before `c`, so by age `a` would go next. Being on screen saves it, and
    // `c` makes room for `d`.
    shown.add('blob:1');
    await resolve(portrait('d'));
    expect(held()).toEqual(['a', 'd']);
    // Now both entries are on screen, so `b` finds no room and is shown from its network address.
    shown.add('blob:4');
    expect(await resolve(portrait('b'))).toMatchObject({ url: address, local: false });
    expect(held()).toEqual(['a', 'd']);
  });

  it('forgets what has expired or comes from the future, and everything at the end', async () => {
    let now = Date.now();
    const { cache, resolve, live } = open({ now: () => now });
    await resolve(postImage);
    now -= 1000;
    expect(cache.peekImage(postImage)).toBeNull();
    now += 1000;
    await resolve(postImage);
    // 86,400,000 ms is one day, the lifetime of somebody else's picture.
    now += 86_400_000;
    expect(cache.peekImage(postImage)).toBeNull();
    await resolve(portrait('w1'));
    expect(live.size).toBe(1);
    cache.dispose();
    expect([live.size, cache.peekImage(portrait('w1'))]).toEqual([0, null]);
    await expect(resolve(postImage)).rejects.toThrow('LOCAL_IMAGE_READER_RETIRED');
  });
});

it('serves only the account and context that it was made for', async () => {
  let isCurrent = true;
  const { cache, authorize, resolve } = open({ isCurrent: () => isCurrent });
  const resource = portrait('w1');
  const other = cache.resolveAuthorized({ resource, authorize, expectedAccountId: 'another' });
  await expect(other).rejects.toThrow('LOCAL_IMAGE_ACCOUNT_MISMATCH');
  // `isCurrent` turns false while the backend's answer is awaited, so the check after that wait
  // rejects.
  const reading = resolve(resource);
  isCurrent = false;
  await expect(reading).rejects.toThrow('LOCAL_IMAGE_READER_RETIRED');
  const binding = { accountId: 'me', contextType: 'worker', contextId: 'a/b' };
  expect(() => open({ binding })).toThrow('LOCAL_IMAGE_SCOPE_REQUIRED');
});
