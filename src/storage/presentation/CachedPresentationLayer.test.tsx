import { act, render, renderHook, screen, waitFor } from '@testing-library/react';
import { type ReactNode, StrictMode } from 'react';
import { MemoryRouter, useNavigate } from 'react-router';
import { beforeEach, expect, it, vi } from 'vitest';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { companyActiveContext } from '#core/identity/identity.ts';
import { worker } from '../snapshots/snapshots.fixtures.ts';
import { CachedPresentationLayer } from './CachedPresentationLayer.tsx';
import {
  blockPresentationClaim,
  currentPresentationClaim,
  setPresentationClaim,
} from './claims.ts';
import { createColdPage } from './coldPage.ts';
import { currentEarlyPage } from './earlyPage.ts';
import { paintEarlyPage } from './paintEarlyPage.tsx';
import { account, openVisitedBrowser, workerScope } from './presentation.fixtures.ts';
import type { SavedPage } from './presentation.records.ts';
import { useHandOver } from './useHandOver.ts';
import { useScopedServices } from './useScopedServices.ts';

vi.mock('#core/page/firstPage.ts', () => ({ firstPage: Promise.resolve() }));

const ticket = (accountId = 'giulia') => ({
  accountId,
  expiresAt: Date.now() + 3_600_000,
  epoch: 1,
});
const vouched = (change: Partial<AuthState> = {}) => {
  const state = authState();
  const sessionRuntime = { ...state.sessionRuntime, canPresentCachedAccount: Boolean };
  return { ...state, sessionRuntime, presentationIdentity: ticket(), ...change };
};
const checking: Partial<AuthState> = { ...signedOut, isLoadingAuth: true };

beforeEach(() => {
  Element.prototype.checkVisibility = function (this: Element) {
    return !this.closest('[hidden]');
  };
  return () => {
    Reflect.deleteProperty(Element.prototype, 'checkVisibility');
    vi.useRealTimers();
  };
});

const saved = () => screen.queryByLabelText('Contenuti salvati sul dispositivo');

async function open(path = '/Home', auth = vouched(checking)) {
  const browser = await openVisitedBrowser();
  let navigate: ReturnType<typeof useNavigate>;
  function Page({ children }: { children?: ReactNode }) {
    navigate = useNavigate();
    return children;
  }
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

const live = (
  <div data-retained-application-route="home">
    <p data-persistent-page-ready="true">Home vera</p>
  </div>
);

it('stands in for Home until the live one is painted, and not again after it', async () => {
  const { show, go, urls } = await open('/');
  await waitFor(() => expect(saved()).toBeInTheDocument());
  expect(screen.getByRole('heading', { name: /Giulia$/, hidden: true })).toBeInTheDocument();
  expect(screen.getByText('Post 1')).toBeInTheDocument();

  // A session that is checked again has nobody to vouch for it for a moment.
  show(vouched({ ...checking, presentationIdentity: null }));
  await go('/Home');
  show(vouched());
  expect(saved()).toBeInTheDocument();

  show(vouched(), live);
  await waitFor(() => expect(saved()).toBeNull());
  await waitFor(() => expect(urls.size).toBe(0));
  show(vouched(), live);
  await go('/Aiuto');
  await go('/Home');
  expect(saved()).toBeNull();
});

it('does not keep anybody from a live page whose picture never comes', () => {
  vi.useFakeTimers();
  const inSight = { left: 0, top: 0, right: 300, bottom: 300 } as DOMRect;
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(inSight);
  render(
    <div data-retained-application-route="home">
      <p data-persistent-page-ready="true">
        <i data-post-media-ready="false" />
      </p>
    </div>,
  );
  const options = { path: '/Home', route: 'home:community', isHome: true, tenure: {} };
  const { result: isOver } = renderHook(() => useHandOver(options));
  act(() => void vi.advanceTimersByTime(5000));
  expect(isOver.current).toBe(false);
  act(() => void vi.advanceTimersByTime(10_000));
  expect(isOver.current).toBe(true);
});

it('does not show a page as it was before the person last saw it', async () => {
  const { services, show, go } = await open('/Aiuto', vouched());
  const View = () => <p aria-label="Contenuti salvati sul dispositivo">Ieri</p>;
  const page = { page: {}, scope: workerScope, View } as unknown as SavedPage;
  let held: SavedPage | null = page;
  const prepared = {
    ready: Promise.resolve(),
    read: () => held,
    dispose: () => void (held = null),
  };
  const claim = {
    accountId: 'giulia',
    contextType: 'worker',
    contextId: 'g1',
    live: true,
  } as const;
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
  await act(() => new Promise((end) => setTimeout(end, 100)));
  await go('/Messaggi');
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
  await act(async () => {
    await leave(browser);
  });
  expect(saved()).toBeNull();
});

it.each([
  ['stays for whoever it is of', 'giulia', true],
  ['goes when the session is somebody else’s', 'marco', false],
])('what the start painted %s', async (_name, accountId, stays) => {
  const { presentationStore } = await openVisitedBrowser();
  const home = { accountId: 'giulia', path: '/Home', search: '', context: null };
  const cold = createColdPage(presentationStore, 'ref', home, loadCachedView);
  await cold.start();
  act(() => paintEarlyPage('giulia', cold));
  expect(saved()).toBeInTheDocument();
  await open('/Home', vouched({ ...checking, presentationIdentity: ticket(accountId) }));
  expect([saved() !== null, currentEarlyPage() !== null]).toEqual([stays, stays]);
  act(() => currentEarlyPage()?.close());
});

it('leaves no cover over the application when a saved page cannot be drawn', async () => {
  const { presentationStore, urls } = await openVisitedBrowser();
  const home = { accountId: 'giulia', path: '/Home', search: '', context: null };
  const cold = createColdPage(presentationStore, 'ref', home, async () => () => {
    throw new Error('broken');
  });
  await cold.start();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Inside `act` React throws the error instead of reporting it to the root.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  paintEarlyPage('giulia', cold);
  expect([document.querySelector('.ql-shield'), urls.size]).toEqual([null, 0]);
});

it('offers a way on where the live page does not come', async () => {
  const { show } = await open();
  await waitFor(() => expect(saved()).toBeInTheDocument());
  expect(screen.queryByRole('button', { name: /Riprova/ })).toBeNull();
  const checkAppState = vi.fn();
  const authError = { type: 'unknown' as const, message: 'Sessione non disponibile.' };
  show(vouched({ ...signedOut, authError, checkAppState }));
  act(() => screen.getByRole('button', { name: /Riprova/ }).click());
  window.dispatchEvent(new Event('online'));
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
  const first = result.current;
  await act(async () => {});
  const home = { domain: 'home', key: 'community' };
  expect(await first.cache!.read(home)).not.toBeNull();
  expect(first.services.postWorkflow.localImages).toBe(first.images);
  expect(currentPresentationClaim(options.services)).toMatchObject({ live: true, contextId: 'g1' });
  const remembered = { domain: 'startup', key: 'index' };
  await vi.waitFor(async () =>
    expect(await index.read(remembered)).toMatchObject({
      value: { displayName: 'Giulia Ferrero' },
    }),
  );

  const company = companyActiveContext('giulia', { id: 'e1', name: 'Edilnord' }, null, 'owner');
  rerender({ ...options, scope: company });
  await act(async () => {});
  expect(await first.cache!.read(home)).toBeNull();
  expect(result.current.cache).not.toBe(first.cache);
  unmount();
  await act(async () => {});
  expect(currentPresentationClaim(options.services)?.live).toBe(false);
  expect(urls.size).toBe(0);
});
