/*
 * Supplies the layout's tests with one person, her contexts and two ways to render. contextsOf
 * builds the user context, renderSignedIn wraps any element in the root's providers and a memory
 * router, and renderLayout puts the whole signed-in frame inside that. The context given to the
 * frame as a prop and the one given to the provider are the same object, so parts that read either
 * of them agree.
 */
import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { vi } from 'vitest';
import { AuthContext } from '#core/identity/auth.ts';
import { authState } from '#core/identity/auth.fixtures.ts';
import { companyActiveContext, workerActiveContext } from '#core/identity/identity.ts';
import { ownerProfilePath } from '#core/routing/paths.ts';
import type { ContextRole } from '#core/identity/scope.ts';
import { ThemeProvider } from '#core/page/theme.tsx';
import { UiResumeProvider } from '#core/routing/uiResume.tsx';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import { SignedInLayout, type SignedInLayoutProps } from './SignedInLayout.tsx';

export const user = { id: 'account-1', role: 'developer' };
/**
 * Tests rely on these ids and names, for example on the select value 'company:company-1'.
 */
const workerProfile = { id: 'worker-1', full_name: 'Giulia Rossi' };
const company = { id: 'company-1', name: 'Officine Rossi' };

/** Giulia, who owns a worker profile and a company, acting as one of the two. */
export function contextsOf(
  type: 'worker' | 'company',
  { role = 'owner', ...change }: Partial<UserContextValue> & { role?: ContextRole } = {},
): UserContextValue {
  // The change is spread last and replaces whole fields. The active context is built from the
  // default records before that, so contextsOf('company', { companies: [] }) still acts as
  // company-1.
  return {
    user,
    workerProfile,
    companies: [company],
    activeContext:
      type === 'company'
        ? companyActiveContext(user.id, company, null, role)
        : workerActiveContext(user.id, workerProfile, role),
    loading: false,
    error: null,
    switchContext: vi.fn(async () => true),
    refresh: () => undefined,
    // Called on each press on the profile select, so it has to exist even where no test looks at
    // it.
    recheck: async () => {},
    onConfirmedProfilePolicy: () => true,
    ...change,
  };
}

/** Renders inside everything that the application root provides. */
export function renderSignedIn(
  children: ReactNode,
  { path = '/Home', contexts = contextsOf('worker') } = {},
) {
  const auth = authState({ user, isAuthenticated: true });
  // One catch-all route serves each path, so navigating keeps the same element mounted. The scroll
  // tests need this, since positions have to survive a change of page.
  const router = createMemoryRouter([{ path: '*', element: children }], { initialEntries: [path] });
  render(
    <AuthContext value={auth}>
      <ThemeProvider>
        <UiResumeProvider>
          <UserContext value={contexts}>
            <RouterProvider router={router} />
          </UserContext>
        </UiResumeProvider>
      </ThemeProvider>
    </AuthContext>,
  );
  return router;
}

export function renderLayout(
  path: string,
  { contexts = contextsOf('worker'), ...props }: Partial<SignedInLayoutProps> = {},
) {
  // Returned for assertions. The given props are spread after it, so a test that passes its own
  // onSwitchContext must check that one and not this.
  const onSwitchContext = vi.fn();
  const router = renderSignedIn(
    <SignedInLayout
      user={user}
      contexts={contexts}
      links={[['Home', 'Community']]}
      ownerPath={ownerProfilePath(contexts.activeContext.context_type)}
      busy={false}
      error=""
      ephemeralReady
      onSwitchContext={onSwitchContext}
      onLogout={vi.fn()}
      {...props}
    >
      {props.children}
    </SignedInLayout>,
    { path, contexts },
  );
  // Looked up after rendering, by the id that the layout sets on its scroll container.
  return { router, onSwitchContext, main: document.getElementById('quillorant-content')! };
}
