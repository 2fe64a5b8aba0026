/*
 * Checks that the start-up has delivered usable services, starts the page-wide watchers and builds
 * the tree of providers around the application. Inside that tree `AppContent` adds what depends on
 * the address, then the erasure gate, the contexts and the gate that picks the screen. Services
 * are handed down as props, while sign-in, queries, routing and theme come from the providers.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useEffect } from 'react';
import { BrowserRouter, useLocation } from 'react-router';
import { loadCachedView } from '#app/boot/cachedViews.ts';
import { AppErrorBoundary } from '#app/boot/AppErrorBoundary.tsx';
import { NativeStartupIntro, useInsideStartupOverlay } from '#app/boot/NativeStartupIntro.tsx';
import { UserProvider } from '#app/contexts/UserProvider.tsx';
import { AuthProviderSwitch } from '#app/session/AuthProvider.tsx';
import type { SessionRuntime } from '#app/session/session.records.ts';
import type { Services } from '#backend/services.records.ts';
import { codeError } from '#core/data/errors.ts';
import { guardFinalCommands } from '#core/page/finalCommands.ts';
import { watchFirstPage } from '#core/page/firstPage.ts';
import { keepFocusInPlace } from '#core/page/focus.ts';
import { tellOfRetries } from '#core/page/retries.ts';
import { followRights, queryClient, retryFailedQueries } from '#core/data/queryClient.ts';
import { ThemeProvider } from '#core/page/theme.tsx';
import { useNavigationHolders } from '#core/routing/heldNavigation.ts';
import { UiResumeProvider } from '#core/routing/uiResume.tsx';
import { PostDraftAuthGate } from '#features/composer/drafts/PostDraftAuthGate.tsx';
import { CachedPresentationLayer } from '#storage/presentation/CachedPresentationLayer.tsx';
import { ToastHost } from '#ui/overlays/toast.tsx';
import { AccountErasureGate } from './AccountErasureGate.tsx';
import { ApplicationGate } from './ApplicationGate.tsx';
import { useOwnToasts } from './useOwnToasts.ts';
import { useRecoveryAddress } from './useRecoveryAddress.ts';

type ApplicationServices = Services<SessionRuntime>;

/** What the start-up renders once the backend's services exist. */
export default function AppRootComponent({
  applicationRuntime = null,
}: {
  applicationRuntime?: ApplicationServices | null;
}) {
  // The prop may be missing or null by its type; rendering without services ends here with a coded
  // error instead of failing somewhere deeper.
  if (!applicationRuntime) throw codeError('APPLICATION_RUNTIME_REQUIRED');
  return <ApplicationRoot services={applicationRuntime} />;
}

/** The order matters: every provider reads what those around it provide. */
export function ApplicationRoot({ services }: { services: ApplicationServices }) {
  // The optional access lets a missing runtime end in the same error as one of another kind.
  if (services.runtime?.kind !== 'supabase') throw codeError('APPLICATION_RUNTIME_REQUIRED');
  // Each function is itself the effect, so whatever it returns is used as its cleanup. The empty
  // lists tie them to the mounting of the root, not to its renders.
  useEffect(watchFirstPage, []);
  useEffect(keepFocusInPlace, []);
  useEffect(retryFailedQueries, []);
  useEffect(followRights, []);
  useEffect(guardFinalCommands, []);
  useEffect(tellOfRetries, []);
  // The error boundary is outermost and catches what the providers below throw while rendering,
  // but not the two checks above, which throw outside it.
  return (
    <AppErrorBoundary>
      <AuthProviderSwitch sessionRuntime={services.runtime}>
        <QueryClientProvider client={queryClient}>
          <BrowserRouter>
            <ThemeProvider>
              <CachedPresentationLayer services={services} loadView={loadCachedView}>
                <UiResumeProvider>
                  <PostDraftAuthGate services={services}>
                    <AppContent services={services} />
                  </PostDraftAuthGate>
                </UiResumeProvider>
              </CachedPresentationLayer>
            </ThemeProvider>
          </BrowserRouter>
        </QueryClientProvider>
      </AuthProviderSwitch>
    </AppErrorBoundary>
  );
}

function AppContent({ services }: { services: ApplicationServices }) {
  // `useLocation` works only below `BrowserRouter`, which is why this part is a component of its
  // own and not the body of `ApplicationRoot`.
  const { pathname } = useLocation();
  useNavigationHolders();
  useOwnToasts();
  useRecoveryAddress();
  // The erasure gate encloses `UserProvider`, so the contexts are not loaded while it holds back
  // its children. `ToastHost` sits beside the application's gate and stays mounted when the screen
  // changes.
  const content = (
    <AccountErasureGate services={services}>
      <UserProvider>
        <ApplicationGate services={services} />
        <ToastHost />
      </UserProvider>
    </AccountErasureGate>
  );
  // The start-up has placed one already, unless the root is rendered on its own.
  if (useInsideStartupOverlay()) return content;
  // Reached only outside a start-up overlay; inside one, a second intro would be laid around the
  // same content.
  return <NativeStartupIntro pathname={pathname}>{content}</NativeStartupIntro>;
}
