/*
 * Renders the whole `AppShell` for an owner who also has a company, and follows where navigation
 * leads and what the header says. `open` builds the auth state, the contexts, the router and the
 * providers, and returns the router, by which a test steps back or on. The mocked Home records its
 * props in `home.props`, and through them a test reaches the callbacks that the shell gives to a
 * page.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { type AuthState, AuthContext } from '#core/identity/auth.ts';
import { authState } from '#core/identity/auth.fixtures.ts';
import { workerActiveContext } from '#core/identity/identity.ts';
import { queryClient } from '#core/data/queryClient.ts';
import { ThemeProvider } from '#core/page/theme.tsx';
import { UiResumeProvider } from '#core/routing/uiResume.tsx';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import type { HomePageProps } from '#features/posts/home/HomePage.tsx';
import { AppShell } from './AppShell.tsx';

/**
 * `vi.mock` is lifted above the imports, so what it refers to is made in `vi.hoisted`, which runs
 * before them too.
 */
const home = vi.hoisted(() => ({ props: [] as HomePageProps[] }));
vi.mock('#features/posts/home/HomePage.tsx', () => ({
  default(props: HomePageProps) {
    home.props.push(props);
    return <h1>Bacheca</h1>;
  },
}));

const worker = { id: 'g1', full_name: 'Giulia Ferri' };
const postId = '4b9a1a52-6f0e-4a55-9b0a-0f1f5f6c7d8e';
const switchContext = vi.fn<UserContextValue['switchContext']>();

function open(path: string, change: Partial<AuthState> = {}) {
  const auth = authState(change);
  const contexts: UserContextValue = {
    user: auth.user,
    workerProfile: worker,
    companies: [{ id: 'c1', name: 'Forno Ferri' }],
    activeContext: {
      ...workerActiveContext('giulia', worker, 'owner'),
      authority_version: null,
    },
    loading: false,
    error: null,
    switchContext,
    refresh: () => undefined,
    recheck: async () => {},
    onConfirmedProfilePolicy: () => false,
  };
  const services = { postService: {}, runtime: auth.sessionRuntime } as unknown as Services;
  const shell = (
    <AppShell
      services={services}
      accountId="giulia"
      contexts={contexts}
      isCurrentAccount={() => true}
      getVisibilityEpoch={() => 0}
      publicForeground
      foreground
    />
  );
  // A memory router starts at the last entry, so `path` is open and `/Cerca` lies one step behind
  // it.
  const router = createMemoryRouter([{ path: '*', element: shell }], {
    initialEntries: ['/Cerca', path],
  });
  render(
    <StrictMode>
      <AuthContext value={auth}>
        <QueryClientProvider client={queryClient}>
          <ThemeProvider>
            <UiResumeProvider>
              <UserContext value={contexts}>
                <RouterProvider router={router} />
              </UserContext>
            </UiResumeProvider>
          </ThemeProvider>
        </QueryClientProvider>
      </AuthContext>
    </StrictMode>,
  );
  return router;
}

beforeEach(() => {
  // The mock looks up `home.props` at each render, so a fresh array is enough to lose the
  // callbacks of the test before.
  home.props = [];
});

describe('AppShell', () => {
  it('leads from the start to Home without a step that back would return to', async () => {
    const router = open('/');
    await screen.findByRole('heading', { name: 'Bacheca' });
    // With `/` replaced by Home, one step back lands on `/Cerca`; a pushed Home would have left
    // `/` in between.
    await act(() => router.navigate(-1));
    expect(router.state.location.pathname).toBe('/Cerca');
  });

  it('opens one post for a double tap, and nothing for a page that was left', async () => {
    const router = open('/Home');
    await screen.findByRole('heading', { name: 'Bacheca' });
    // The callbacks of this visit are held on to, so that they can be called once more after the
    // page was left.
    const left = home.props.at(-1)!.postCallbacks;
    await act(async () => {
      left.onOpenSupabaseDetail({ id: postId });
      // `replace` changes the first `4` alone, so this id begins with `5b9a1a52`. The two ids
      // differ, and the address below tells which of the two calls won.
      left.onOpenSupabaseDetail({ id: postId.replace('4', '5') });
    });
    expect(router.state.location.search).toBe(`?id=${postId}`);
    expect(screen.queryByRole('heading', { name: 'Bacheca' })).toBeNull();
    await act(() => router.navigate(-1));
    // Home is on screen again, but these callbacks belong to the visit before and must lead
    // nowhere. The newest ones then do open the same post, which shows that the age of the
    // callbacks was the reason and not the post.
    await act(async () => left.onOpenSupabaseDetail({ id: postId }));
    expect(router.state.location.pathname).toBe('/Home');
    await act(async () => home.props.at(-1)!.postCallbacks.onOpenSupabaseDetail({ id: postId }));
    expect(router.state.location.pathname).toBe('/Post');
  });

  it('says so when the profile or the session could not be left, until the next page', async () => {
    const router = open('/Home', { logout: async () => false });
    await screen.findByRole('heading', { name: 'Bacheca' });
    const select = screen.getByRole('combobox', { name: 'Profilo attivo' });
    const failure = 'Cambio profilo non riuscito. Riprova.';
    // The person was told why, which is enough.
    switchContext.mockResolvedValue(null);
    await act(async () => fireEvent.change(select, { target: { value: 'company:c1' } }));
    expect(screen.queryByText(failure)).toBeNull();
    // Unlike `null` above, `false` brings up the failure text.
    switchContext.mockResolvedValue(false);
    fireEvent.change(select, { target: { value: 'company:c1' } });
    expect(switchContext).toHaveBeenCalledWith('company', 'c1');
    await screen.findByText(failure);
    fireEvent.click(screen.getByRole('button', { name: /menu/i }));
    fireEvent.click(await screen.findByRole('button', { name: /logout/i }));
    await screen.findByText('Uscita non riuscita. Riprova.');
    // An address without a page serves as well: the message goes with the change of the location's
    // key.
    await act(() => router.navigate('/niente'));
    expect(screen.queryByText('Uscita non riuscita. Riprova.')).toBeNull();
  });
});
