/*
 * Renders the layer inside StrictMode, a memory router and an auth context, and checks when a
 * saved page appears, when it gives way and what is released afterwards. Tests of the layer start
 * from open, which prepares a visited browser, lets a callback change it before the first render,
 * and returns show for a new auth state or live content and go for navigation. The last test
 * leaves the layer out and mounts useScopedServices directly.
 */
import { act, render, renderHook, screen, waitFor } from '@testing-library/react';
import { type ReactNode, StrictMode } from 'react';
import { MemoryRouter, useNavigate } from 'react-router';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { companyActiveContext } from '#core/identity/identity.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { buildHubSnapshot, buildWorkFrame } from '#features/jobs/hub/savedHub.records.ts';
import { buildMessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
import { buildOwnerProfileSnapshot } from '#features/profile/cached/savedProfile.records.ts';
import { conversation, ownProfile, worker, workAnswer } from '../snapshots/snapshots.fixtures.ts';
import { CachedPresentationLayer } from './CachedPresentationLayer.tsx';
import {
  blockPresentationClaim,
  currentPresentationClaim,
  setPresentationClaim,
} from './claims.ts';
import { account, home, openVisitedBrowser, workerScope } from './presentation.fixtures.ts';
import type { SavedPage } from './presentation.records.ts';
import { openStartPage, readStartPage, savedStartOf } from './startPage.ts';
import { useScopedServices } from './useScopedServices.ts';

// Both promises are already settled, so nothing that waits for the first page is held up here.
vi.mock('#core/page/firstPage.ts', () => ({
  firstPage: Promise.resolve(),
  afterFirstPage: Promise.resolve(),
}));

// Fetched in the middle of a test, on a busy machine their code takes longer than that waits for a page.
beforeAll(async () => {
  await Promise.all(['home', 'messages', 'work', 'profile-owner'].map(loadCachedView));
});

/**
 * Valid for 3,600,000 ms, one hour, so it does not run out in the middle of a test.
 */
const ticket = (accountId = 'giulia') => ({
  accountId,
  expiresAt: Date.now() + 3_600_000,
  epoch: 1,
});
/**
 * With Boolean as the check, any ticket vouches and null does not. The change is spread last, so a
 * test can take the identity away again.
 */
const vouched = (change: Partial<AuthState> = {}) => {
  const state = authState();
  const sessionRuntime = { ...state.sessionRuntime, canPresentCachedAccount: Boolean };
  return { ...state, sessionRuntime, presentationIdentity: ticket(), ...change };
};
const checking: Partial<AuthState> = { ...signedOut, isLoadingAuth: true };

beforeEach(() => {
  fakeScreen();
  // Judges visibility by the hidden attribute alone, on the element or an ancestor; styles do not
  // count.
  Element.prototype.checkVisibility = function (this: Element) {
    return !this.closest('[hidden]');
  };
  // Vitest runs the returned function after each test. The patched prototype and faked timers
  // would otherwise carry over into the next one.
  return () => {
    Reflect.deleteProperty(Element.prototype, 'checkVisibility');
    vi.useRealTimers();
    openStartPage('giulia', false);
  };
});

/**
 * The query answers null where no saved page is up, so absence can be asserted, and throws where
 * two are.
 */
const saved = () => screen.queryByLabelText('Contenuti salvati sul dispositivo');

type Browser = Awaited<ReturnType<typeof openVisitedBrowser>>;

/**
 * The visit runs before the render, so what it saves is already there when the layer first looks.
 */
async function open(
  path = '/Home',
  auth = vouched(checking),
  visit = async (_browser: Browser) => {},
) {
  const browser = await openVisitedBrowser();
  await visit(browser);
  let navigate: ReturnType<typeof useNavigate>;
  // Sits inside the router to catch its navigate function, which go calls later from outside the
  // tree.
  function Page({ children }: { children?: ReactNode }) {
    navigate = useNavigate();
    return children;
  }
  // Building the same tree for the first render and for show keeps the layer mounted with its
  // state. The initial entry counts only on mounting, so an address reached through go survives a
  // rerender.
  const page = (auth: AuthState, children?: ReactNode) => (
    <StrictMode>
      <MemoryRouter initialEntries={[path]}>
        <AuthContext value={auth}>
          <CachedPresentationLayer services={browser.services} loadView={loadCachedView}>
            <Page>{children}</Page>
          </CachedPresentationLayer>
        </AuthContext>
      </MemoryRouter>
    </StrictMode>
  );
  const view = render(page(auth));
  return {
    ...browser,
    show: (auth: AuthState, children?: ReactNode) => view.rerender(page(auth, children)),
    go: (to: string) => act(() => navigate(to)),
  };
}

/**
 * Carries a key because one test puts it in an array beside a picture.
 */
const ready = (
  <p key="ready" data-persistent-page-ready="true">
    Home vera
  </p>
);
const live = <div data-retained-application-route="home">{ready}</div>;

it('stands in for Home until the live one is painted, which borrows its pictures', async () => {
  const { show, go, urls, presentationStore } = await open('/');
  await waitFor(() => expect(saved()).toBeInTheDocument());
  expect(screen.getByRole('heading', { name: /Giulia$/, hidden: true })).toBeInTheDocument();
  expect(screen.getByText('Post 1')).toBeInTheDocument();
  // The one picture of a copy that was read once.
  expect(urls.size).toBe(1);

  // A session that is checked again has nobody to vouch for it for a moment.
  show(vouched({ ...checking, presentationIdentity: null }));
  // Both '/' and '/Home' lead to the same request, home and community, so this change of address
  // must not take the saved page away.
  await go('/Home');
  show(vouched());
  expect(saved()).toBeInTheDocument();

  show(vouched(), live);
  await waitFor(() => expect(saved()).toBeNull());
  show(vouched(), live);
  // Home was handed over already: a detour to a path without a saved page must not bring its copy
  // back.
  await go('/Aiuto');
  await go('/Home');
  expect(saved()).toBeNull();

  expect([savedStartOf('giulia', worker) !== null, savedStartOf('marco', worker)]).toEqual([
    true,
    null,
  ]);
  // Purging the account takes the remembered start with it and releases the picture, so urls falls
  // from 1 to 0.
  await presentationStore.purgeAccount(account);
  expect([savedStartOf('giulia', worker), urls.size]).toEqual([null, 0]);
});

it('shows the copy that was read at the start, and a newer one once the live page was seen', async () => {
  const { show, see, copy, urls } = await open(
    '/Home',
    undefined,
    async ({ presentationStore }) => {
      openStartPage('giulia', true);
      // The memory router leaves the window's own address alone, so it is set by hand before the
      // start page is read.
      history.replaceState(null, '', '/Home');
      readStartPage(presentationStore, 'ref');
    },
  );
  await waitFor(() => expect(saved()).toHaveTextContent('Post 1'));
  expect(urls.size).toBe(1);
  show(vouched(), live);
  await waitFor(() => expect(saved()).toBeNull());

  const [post] = copy.items;
  await see(home, { ...copy, items: [{ ...post!, content: 'Post nuovo' }] });
  // The generation is one of the parts of the layer's tenure. Raising it lets a saved page stand
  // in again after the handover.
  show(vouched({ ...checking, authGeneration: 2 }));
  await waitFor(() => expect(saved()).toHaveTextContent('Post nuovo'));
});

/**
 * One conversation is needed, since the layer does not show a saved messages page whose items are
 * empty.
 */
const messages = buildMessagesSnapshot({
  inventory_complete: true,
  conversations: [conversation],
});
const profile = buildOwnerProfileSnapshot('worker', ownProfile);
const frame = buildWorkFrame(['search', 'explore', 'opportunities'], workAnswer);
// In the preview row the query names g1, the worker who acts, so the route resolves to
// profile-preview-owner instead of profile-owner. For another profile there would be no request at
// all.
it.each([
  ['/Messaggi', 'messages', 'main', messages, 'Edilnord'],
  ['/ProfiloLavoratore', 'profile-owner', 'worker', profile, 'Falegname'],
  ['/ProfiloLavoratore?workerId=g1', 'profile-preview-owner', 'worker', profile, 'Falegname'],
  ['/Lavoro', 'work', 'main', buildHubSnapshot('work', workAnswer, { frame }), 'Restauro'],
])('stands in for %s once its live page was saved', async (address, domain, key, copy, text) => {
  await open(address, undefined, ({ see }) => see({ domain, key }, copy!));
  await waitFor(() => expect(saved()).toHaveTextContent(text), { timeout: 18_000 });
});

it('does not delay a live page that is about to come, nor wait for its pictures', async () => {
  // Only setTimeout is faked; promises and the clock run on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  openStartPage('giulia', true).isAnswered = true;
  const { show } = await open();
  // After 1000 ms the saved page is still held back; 2000 ms later, at 3000 in all, it is due.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(saved()).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(2000));
  vi.useRealTimers();
  await waitFor(() => expect(saved()).toBeInTheDocument());

  // The picture says that it is not ready, yet the ready paragraph beside it is enough for the
  // handover.
  const picture = <i key="picture" data-post-media-ready="false" />;
  show(vouched(), <div data-retained-application-route="home">{[ready, picture]}</div>);
  await waitFor(() => expect(saved()).toBeNull());
});

it('stands in at once where the session could not be checked', async () => {
  // No time passes, after which the live page would count as late.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const authError = { type: 'unknown' as const, message: 'Sessione non disponibile.' };
  // The layer hands the failed check to useLateness, which then does not wait for the faked timer.
  await open('/Home', vouched({ ...signedOut, authError }));
  vi.useRealTimers();
  await waitFor(() => expect(saved()).toBeInTheDocument());
});

it('does not show a page as it was before the person last saw it', async () => {
  const { services, show, go } = await open('/Aiuto', vouched());
  const View = () => <p aria-label="Contenuti salvati sul dispositivo">Ieri</p>;
  // The empty page object matters: the layer looks for 'kind' in it, which would throw on
  // undefined.
  const page = { page: {}, scope: workerScope, View } as unknown as SavedPage;
  let held: SavedPage | null = page;
  const prepared = {
    ready: Promise.resolve(),
    read: () => held,
    // Emptying held makes every later read answer null, which the last assertion rests on.
    dispose: () => void (held = null),
  };
  const claim = {
    accountId: 'giulia',
    contextType: 'worker',
    contextId: 'g1',
    live: true,
  } as const;
  // The key has to equal what pageKey makes of domain and key, or the layer would miss this page
  // and turn to a cold read.
  const preparedPages = new Map([['messages:main', prepared]]);
  act(() => void setPresentationClaim(services, { ...claim, preparedPages }));
  await go('/Messaggi');
  expect(saved()).toHaveTextContent('Ieri');
  const pages = ['messages', 'work'].map((name) => (
    <div key={name} data-retained-application-route={name}>
      <p data-persistent-page-ready="true">Oggi</p>
    </div>
  ));
  show(vouched(), pages);
  await waitFor(() => expect(saved()).toBeNull());
  await go('/Lavoro');
  // Leaves real time for the handover on the other page before the way back.
  await act(() => new Promise((end) => setTimeout(end, 100)));
  await go('/Messaggi');
  // The prepared page was disposed when the live messages took over, so its read now answers null
  // and yesterday's text stays away.
  expect(saved()).toBeNull();
});

it.each<[string, (browser: Awaited<ReturnType<typeof open>>) => unknown]>([
  ['nobody is signed in any more', ({ show }) => show(authState(signedOut))],
  ['another tab signs out', ({ presentationStore }) => presentationStore.purgeAccount(account)],
  ['the gate locks the account', ({ services }) => blockPresentationClaim(services, 'giulia')],
  [
    'somebody else signs in',
    ({ show }) => show(vouched({ presentationIdentity: ticket('marco') })),
  ],
  [
    'they act for a company now',
    ({ services }) =>
      setPresentationClaim(services, {
        accountId: 'giulia',
        contextType: 'company',
        contextId: 'e1',
        live: false,
        preparedPages: new Map(),
      }),
  ],
  ['the address has no saved page', ({ go }) => go('/Aiuto')],
])('goes at once when %s', async (_name, leave) => {
  const browser = await open();
  await waitFor(() => expect(saved()).toBeInTheDocument());
  // The await covers rows that answer with a promise, such as the purge; the others pass straight
  // through.
  await act(async () => {
    await leave(browser);
  });
  // Checked without waitFor: the saved page must be gone as soon as act ends, while its pictures
  // may be released a moment later.
  expect(saved()).toBeNull();
  await waitFor(() => expect(browser.urls.size).toBe(0));
});

it('offers a way on where the live page does not come', async () => {
  const { show } = await open();
  await waitFor(() => expect(saved()).toBeInTheDocument());
  // No button yet: the notice offers one only after 3000 ms or once the live page is known to have
  // failed.
  expect(screen.queryByRole('button', { name: /Riprova/ })).toBeNull();
  const checkAppState = vi.fn();
  const authError = { type: 'unknown' as const, message: 'Sessione non disponibile.' };
  show(vouched({ ...signedOut, authError, checkAppState }));
  act(() => screen.getByRole('button', { name: /Riprova/ }).click());
  window.dispatchEvent(new Event('online'));
  // One call comes from the click, the other from the online event, which the notice answers while
  // the check has failed.
  expect(checkAppState).toHaveBeenCalledTimes(2);
});

it('binds the services to whoever acts, also when React mounts twice', async () => {
  const { services, index, urls } = await openVisitedBrowser();
  const options: Parameters<typeof useScopedServices>[0] = {
    services: { ...services, postWorkflow: {} } as typeof services,
    accountId: 'giulia',
    authGeneration: 1,
    continuity: null,
    scope: worker,
    displayName: 'Giulia Ferrero',
    loadView: loadCachedView,
  };
  const { result, rerender, unmount } = renderHook(useScopedServices, {
    initialProps: options,
    wrapper: StrictMode,
  });
  // Kept from before the change of scope, so that the old binding can be tried again afterwards.
  const first = result.current;
  // An empty act lets pending effects and promises settle before the cache is read.
  await act(async () => {});
  const home = { domain: 'home', key: 'community' };
  expect(await first.cache!.read(home)).not.toBeNull();
  expect(first.services.postWorkflow.localImages).toBe(first.images);
  expect(currentPresentationClaim(options.services)).toMatchObject({ live: true, contextId: 'g1' });
  const remembered = { domain: 'startup', key: 'index' };
  // The index is written in the background, so the read is repeated until the name is there.
  await vi.waitFor(async () =>
    expect(await index.read(remembered)).toMatchObject({
      value: { displayName: 'Giulia Ferrero' },
    }),
  );

  const company = companyActiveContext('giulia', { id: 'e1', name: 'Edilnord' }, null, 'owner');
  rerender({ ...options, scope: company });
  await act(async () => {});
  // The old cache read this very page above. Once the company acts it must answer null, and the
  // new scope gets a cache of its own.
  expect(await first.cache!.read(home)).toBeNull();
  expect(result.current.cache).not.toBe(first.cache);
  unmount();
  await act(async () => {});
  // The claim stays registered after unmounting; only its live flag drops.
  expect(currentPresentationClaim(options.services)?.live).toBe(false);
  expect(urls.size).toBe(0);
});
