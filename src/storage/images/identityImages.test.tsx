/*
 * Checks how portraits are read and shown, from whole avatars under a provider down to the hook by
 * itself. Most replies come from `serve`, whose addresses carry the viewer's id, so an expected
 * address also proves for whom the picture was asked. Avatars are rendered first and their
 * requests counted; then come tables of initials and accepted addresses, the memo called without
 * rendering, and the hook inside a bare component. Failures are rejected promises, and recovery is
 * set off by an `online` event or by a screen that turns active again.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { describe, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { companyActiveContext, workerActiveContext } from '#core/identity/identity.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { ProfileImageRequest } from '#features/profile/images/profileImages.records.ts';
import { AvatarImage, IdentityAvatar, safeAvatarUrl } from './IdentityAvatar.tsx';
import { IdentityImageProvider } from './IdentityImageProvider.tsx';
import type { IdentityImageService } from './identityImage.records.ts';
import { openLease, png } from './images.fixtures.ts';
import { createLocalImageCache } from './localImageCache.ts';
import { ownIdentityImageMemo } from './ownIdentityImageMemo.ts';
import { type IdentityImageOptions, useIdentityImage } from './useIdentityImage.ts';

const marco = { context_type: 'worker', context_id: 'marco', avatar_asset_id: 'a1' };
const asWorker = workerActiveContext('me', { id: 'giulia', full_name: 'Giulia' });
const asCompany = companyActiveContext('me', { id: 'legno', name: 'Legno' });

const addressOf = ({ id, viewer_context_id }: ProfileImageRequest) =>
  `https://media.example/${id}?for=${viewer_context_id}`;
/**
 * Wraps the reply in `data`, which the reader has to unwrap. The lifetime is in seconds; the
 * memo's tests vary it to see how long an address is kept.
 */
const serve = (expires_in = 300) =>
  vi.fn(
    async (request: ProfileImageRequest): Promise<unknown> => ({
      data: { success: true, signed_url: addressOf(request), mime_type: 'image/png', expires_in },
    }),
  );

/**
 * Workers and companies get the same service object, so one mock counts the requests of both
 * viewers. Each avatar also has an old address as `src`, which must not appear while the real
 * picture is pending or refused.
 */
function open(getProfileImageUrl = serve()) {
  const service = { getProfileImageUrl };
  const view = (scope: ActiveContext, people: number) => (
    <IdentityImageProvider
      accountId="me"
      authGeneration={1}
      scope={scope}
      workerService={service}
      companyService={service}
    >
      {Array.from({ length: people }, (_, index) => (
        <AvatarImage key={index} identity={marco} name="Marco Bellandi" src="https://old/1" />
      ))}
    </IdentityImageProvider>
  );
  const { rerender } = render(view(asWorker, 2));
  // Renders into the same root, so what the provider already holds outlives a change of viewer or
  // of the number of avatars.
  const show = (...of: Parameters<typeof view>) => rerender(view(...of));
  return { show, getProfileImageUrl };
}

const avatars = () => screen.getAllByRole('img', { name: 'Marco Bellandi' });
/**
 * Null stands for an avatar without an `img` element, which is how initials are told from a
 * picture.
 */
const pictures = () => avatars().map((avatar) => avatar.querySelector('img')?.src ?? null);

describe('the avatars of one person', () => {
  // Giulia's two avatars cause one request, and the third, mounted later, is served from its
  // result. Acting as Legno causes the second: the picture was resolved for another viewer and may
  // not be reused.
  it('share one request, also those that come later, until somebody else looks on', async () => {
    const { show, getProfileImageUrl } = open();
    expect(pictures()).toEqual([null, null]);
    expect(avatars()[0]).toHaveTextContent('MB');
    expect(avatars()[0]).toHaveAttribute('data-identity-media-ready', 'false');
    const forGiulia = 'https://media.example/a1?for=giulia';
    await waitFor(() => expect(pictures()).toEqual([forGiulia, forGiulia]));
    show(asWorker, 3);
    await waitFor(() => expect(pictures()).toEqual([forGiulia, forGiulia, forGiulia]));
    expect(getProfileImageUrl).toHaveBeenCalledOnce();

    show(asCompany, 1);
    // Checked without waiting: Giulia's address has to be gone in the very render that changes the
    // viewer, not only once the new answer arrives.
    expect(pictures()).toEqual([null]);
    await waitFor(() => expect(pictures()).toEqual(['https://media.example/a1?for=legno']));
    expect(getProfileImageUrl).toHaveBeenCalledTimes(2);
  });

  // A refusal must leave a mark on the element, or code that waits for pictures could not tell a
  // refused one from a slow one.
  it('keep the initials when the picture may not be seen, and say so to whoever waits', async () => {
    open(vi.fn(async () => Promise.reject(createBackendError(404))));
    await waitFor(() =>
      expect(avatars()[0]).toHaveAttribute('data-presentation-media-error', 'true'),
    );
    expect(pictures()).toEqual([null, null]);
  });

  it('try a picture that did not load again when the network is back', async () => {
    open();
    await waitFor(() => expect(pictures()[0]).not.toBeNull());
    const [avatar] = avatars();
    // The error and load events are fired by hand. After the error the `img` leaves the avatar,
    // and `online` has to bring it back before the load event can be sent to it; only that load
    // marks the avatar as ready.
    fireEvent.error(avatar!.querySelector('img')!);
    expect(pictures()[0]).toBeNull();
    act(() => void window.dispatchEvent(new Event('online')));
    await act(async () => void fireEvent.load(avatar!.querySelector('img')!));
    expect(avatar).toHaveAttribute('data-identity-media-ready', 'true');
  });
});

// Each row gives the identity, the letters and the accessible label. Two letters are the limit, so
// three names give "AM"; a company or a nameless identity gets an icon in their place, and an
// active story changes the label but not the letters.
it.each([
  [{ name: 'Anna Maria Rossi' }, 'AM', 'Anna Maria Rossi'],
  [{ name: 'Azienda', type: 'company' }, '', 'Azienda'],
  [{ alias: 'sara' }, 'S', 'sara'],
  [{}, '', 'Utente'],
  [{ name: 'Sara', hasStories: true }, 'S', 'Sara ha una storia attiva'],
])('stands for %j without a picture', (identity, letters, label) => {
  // The two online flags contradict each other on purpose: the `isOnline` prop has to win over the
  // identity's own field.
  render(<IdentityAvatar identity={{ ...identity, is_online: true }} isOnline={false} />);
  const avatar = screen.getByRole('img', { name: label });
  expect(avatar.textContent).toBe(letters);
  expect(avatar.querySelector('svg') === null).toBe(letters !== '');
  // With no picture to wait for, the avatar counts as ready from the first render.
  expect(avatar).toHaveAttribute('data-identity-media-ready', 'true');
  expect(screen.queryByText('Online')).toBeNull();
});

it.each([
  [' https://x/1 ', 'https://x/1'],
  ['/foto.png', '/foto.png'],
  ['ftp://x/1', null],
  ['javascript:alert(1)', null],
  ['https://WWW.initials.example/?name=A', null],
  ['', null],
])('shows a picture from %j: %j', (address, shown) => {
  expect(safeAvatarUrl(address, 'initials.example')).toBe(shown);
});

describe('what is remembered of own pictures', () => {
  const request = (id: string): ProfileImageRequest => ({
    context_type: 'worker',
    context_id: 'giulia',
    id,
    expected_account_id: 'me',
    viewer_context_type: 'worker',
    viewer_context_id: 'giulia',
  });
  const binding = { accountId: 'me', contextType: 'worker', contextId: 'giulia' };

  // The rows agree with five seconds taken off the lifetime and a ceiling of 240: 60 gives 55, 5
  // gives nothing, and 600 stops at 240 rather than 595.
  it.each([
    [5, 0],
    [60, 55],
    [600, 240],
  ])('lasts for an address of %i seconds %i of them', async (expires, seconds) => {
    // The clock is faked before the memo stores anything, so that its expiry moves with the timers
    // advanced below.
    vi.useFakeTimers();
    const memo = ownIdentityImageMemo({ getProfileImageUrl: serve(expires) }, binding);
    await memo.getProfileImageUrl!(request('a1'));
    const isKnown = () => Boolean(memo.peekProfileImageUrl!(request('a1')));
    // Stops one millisecond short of the end: with 55 seconds the picture is known at 54,999 ms
    // and gone at 55,000. For 0 the clock stays put, since `Math.max` lifts -1 to 0, and the
    // picture is unknown from the start.
    vi.advanceTimersByTime(Math.max(0, seconds * 1000 - 1));
    expect(isKnown()).toBe(seconds > 0);
    vi.advanceTimersByTime(1);
    expect(isKnown()).toBe(false);
  });

  it('are two pictures, and none of anybody else', async () => {
    const memo = ownIdentityImageMemo({ getProfileImageUrl: serve() }, binding);
    const others = { ...request('a1'), context_id: 'marco' };
    // Marco's picture is not the viewer's own, so it takes no place. Of the three own ones the
    // earliest, a1, gives way when a3 comes.
    for (const asked of [others, request('a1'), request('a2'), request('a3')]) {
      await memo.getProfileImageUrl!(asked);
    }
    const known = [others, request('a1'), request('a2'), request('a3')].map((asked) =>
      Boolean(memo.peekProfileImageUrl!(asked)),
    );
    expect(known).toEqual([false, false, true, true]);
  });

  it('gives the copy of the device, and asks again when that was given up', async () => {
    const localImages = createLocalImageCache(openLease().lease, {
      binding,
      // With room for one picture, holding Giulia's own has to push out Marco's, which the second
      // half of the test relies on.
      isCurrent: () => true,
      maxEntries: 1,
      // Builds a new `Response` for each call, because a body can be read only once.
      fetchImage: async () => new Response(png, { headers: { 'content-type': 'image/png' } }),
      // A new address each time lets the comparison of replies tell a picture held all along from
      // one made again.
      createUrl: () => `blob:${Math.random()}`,
      revokeUrl: () => {},
    });
    const service = { getProfileImageUrl: serve(), localImages };
    const memo = ownIdentityImageMemo(service, binding);
    const others = { ...request('a1'), context_id: 'marco' };
    const first = await memo.getProfileImageUrl!(others);
    expect(first).toMatchObject({ local_image: true });
    expect(await memo.getProfileImageUrl!(others)).toEqual(first);
    // The second read of Marco's picture came from the device. Two more requests follow: one for
    // Giulia's own picture, one for Marco's after it was pushed out.
    expect(service.getProfileImageUrl).toHaveBeenCalledOnce();
    await memo.getProfileImageUrl!(request('a1'));
    expect(await memo.getProfileImageUrl!(others)).not.toEqual(first);
    expect(service.getProfileImageUrl).toHaveBeenCalledTimes(3);
  });
});

describe('reading a picture by oneself', () => {
  const service = {
    getProfileImageUrl: serve(),
    getAnonymousProfileImageUrl: serve(),
    resolveProfileMedia: vi.fn(async () => ({ url: 'https://own/1', mimeType: 'image/png' })),
  } satisfies IdentityImageService;
  // Context and viewer are the same here; the rows below change one thing at a time to leave the
  // owner's path.
  const owner: IdentityImageOptions = {
    contextId: 'giulia',
    assetId: 'a1',
    accountId: 'me',
    viewerContextType: 'worker',
    viewerContextId: 'giulia',
    viewMode: 'owner',
    owner: true,
    service,
  };
  function Picture(options: IdentityImageOptions) {
    const { url, status } = useIdentityImage(options);
    // An `output` element has the implicit role `status`, by which `shown` finds it.
    return <output>{`${status} ${url}`}</output>;
  }
  const shown = () => screen.getByRole('status').textContent;

  // An anonymous request names no viewer, hence `for=undefined`. An old address is used only where
  // there is no asset id and the reader is not the owner; an asset without a service is an error,
  // not an empty picture.
  it.each<[string, IdentityImageOptions, string]>([
    ['its owner', owner, 'ready https://own/1'],
    ['an owner who acts as somebody else', { ...owner, viewerContextId: 'x' }, 'inactive null'],
    [
      'anybody',
      { contextId: 'marco', assetId: 'a1', viewMode: 'anonymous_visitor', service },
      'ready https://media.example/a1?for=undefined',
    ],
    ['an old record', { contextId: 'x', legacyUrl: 'http://old/1' }, 'ready http://old/1'],
    ['an owner without one', { ...owner, assetId: null, legacyUrl: 'http://old/1' }, 'empty null'],
    ['a company without a service', { ...owner, owner: false, service: null }, 'error null'],
  ])('%s', async (_name, options, expected) => {
    render(<Picture {...options} />);
    await waitFor(() => expect(shown()).toBe(expected));
  });

  // Turning active again repeats the failed request. Once the picture is there, leaving the screen
  // changes the status but keeps the address, and the count stays at two.
  it('tries again what failed when its screen is active once more', async () => {
    const getProfileImageUrl = serve();
    getProfileImageUrl.mockRejectedValueOnce(createBackendError(503));
    const options = { ...owner, owner: false, service: { getProfileImageUrl } };
    const { rerender } = render(<Picture {...options} />);
    await waitFor(() => expect(shown()).toBe('error null'));
    rerender(<Picture {...options} active={false} />);
    expect(shown()).toBe('inactive null');
    rerender(<Picture {...options} />);
    await waitFor(() => expect(shown()).toBe('ready https://media.example/a1?for=giulia'));
    rerender(<Picture {...options} active={false} />);
    expect(shown()).toBe('inactive https://media.example/a1?for=giulia');
    expect(getProfileImageUrl).toHaveBeenCalledTimes(2);
  });

  // Here the screen stays active throughout, so the `online` event alone has to cause the second
  // attempt.
  it('tries again what failed without a connection once that is back', async () => {
    const getProfileImageUrl = serve();
    getProfileImageUrl.mockRejectedValueOnce(createBackendError(503));
    render(<Picture {...{ ...owner, owner: false, service: { getProfileImageUrl } }} />);
    await waitFor(() => expect(shown()).toBe('error null'));
    window.dispatchEvent(new Event('online'));
    await waitFor(() => expect(shown()).toBe('ready https://media.example/a1?for=giulia'));
  });
});
