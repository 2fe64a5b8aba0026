/*
 * Draws the administration's routes in a frame of their own, for an account that has no profile to
 * act with. The account, the services and the session checks are gathered into an `AdminShell`;
 * the address then picks a route from the retained and plain ones, which renders with that shell
 * or gives way to the unavailable notice. Focus and page title follow path and search together.
 */
import { useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { EdgeSwipeBack } from '#app/layout/scroll/EdgeSwipeBack.tsx';
import { useNavigationRecord } from '#app/layout/useLayoutState.ts';
import { usePageFocus } from '#app/layout/usePageFocus.ts';
import { usePageTitle } from '#app/layout/usePageTitle.ts';
import { plainRoutes, retainedRoutes } from '#app/routes.ts';
import type { AdminShell } from '#app/routes/admin.tsx';
import { Opening } from '#app/shell/Opening.tsx';
import { createParkSlot } from '#app/shell/RetainedRoute.tsx';
import type { AppShellProps, Shell } from '#app/shell/useShell.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { useAuth } from '#core/identity/auth.ts';
import { workerActiveContext } from '#core/identity/identity.ts';
import { comparablePath } from '#core/routing/paths.ts';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';

export type AloneProps = Pick<
  AppShellProps,
  'services' | 'isCurrentAccount' | 'getVisibilityEpoch' | 'foreground'
>;

/** The administration of somebody without any profile: the way back leads to the choice of a first one. */
export function AdministrationAlone(props: AloneProps) {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const shell = useAdminShell(props);
  const mainRef = useRef<HTMLElement>(null);
  useNavigationRecord(shell.accountId);
  usePageFocus(mainRef, pathname + search);
  usePageTitle(mainRef, pathname + search);
  // Decides where the way back leads: from the overview to `/`, from a deeper page to the
  // overview.
  const isOverview = comparablePath(pathname) === '/admindashboard';
  return (
    <div className="ql-frame bg-page">
      <EdgeSwipeBack navigate={navigate} fallbackPath={isOverview ? '/' : '/AdminDashboard'} />
      <main
        ref={mainRef}
        id="quillorant-content"
        className="min-h-0 grow overflow-y-auto overscroll-contain pt-[calc(var(--quillorant-safe-top)+var(--app-header-height))] pb-(--quillorant-safe-bottom) outline-none"
      >
        <div className="mx-auto w-full max-w-(--app-column)">
          <AdminScreen key={comparablePath(pathname)} shell={shell} pathname={pathname} />
        </div>
      </main>
    </div>
  );
}

function AdminScreen({ shell, pathname }: { shell: AdminShell; pathname: string }) {
  // The caller keys this component by path, so another screen gets a new park slot while renders
  // of the same one keep theirs.
  const [{ canParkRef }] = useState(createParkSlot);
  // The route's `render` expects a slot. Only one screen is drawn here at a time, so it is
  // constantly active and presented, and nothing waits for its readiness.
  const slot = {
    ...{ active: true, presented: true, canParkRef },
    ...{ presentationKey: shell, onPresentationReady() {} },
  };
  const path = comparablePath(pathname);
  // Both sides are compared in lower case, so a route written `/AdminDashboard` is found under
  // `/admindashboard`. Routes without a text path are skipped.
  const route = [...retainedRoutes, ...plainRoutes].find(
    (one) => typeof one.path === 'string' && one.path.toLowerCase() === path,
  );
  // The administration's screens ask for no more than an `AdminShell`.
  const whole = shell as Shell;
  // A route without a `when` condition is open; one whose condition fails shows the unavailable
  // notice instead of its screen.
  const isServed = !route?.when || Boolean(route.when(whole));
  return (
    <Opening text={route?.loading}>
      {isServed ? route?.render?.(whole, slot) : <UnavailableSection />}
    </Opening>
  );
}

/** Where the others name the profile that acts, this one names the account. */
function useAdminShell(props: AloneProps): AdminShell {
  const { services, isCurrentAccount, getVisibilityEpoch, foreground } = props;
  const auth = useAuth();
  const { authGeneration, sessionContinuity, sessionRuntime } = auth;
  // Needs a signed-in account: without a user, reading `id` on the next line throws.
  const user = auth.user!;
  const accountId = user.id;
  // With no worker profile to name, the account's own id takes the place of the profile's id in
  // the scope.
  const scope = useForParts([accountId], () => workerActiveContext(accountId, { id: accountId }));
  const acting = useForParts([scope], () => actingOf({ accountId, scope }));
  return {
    accountId,
    user,
    scope,
    services,
    auth,
    runtime: {
      acting,
      // A function rather than a value, so that a change of account after this render is noticed
      // when it is called.
      keepSessionView: () =>
        isCurrentAccount() && sessionRuntime.canKeepSessionView({ accountId, authGeneration }),
    },
    isReady: foreground && !auth.isResumingSession,
    // Only an explicit `false` blocks: without a `sessionContinuity` the optional call gives
    // `undefined`, which counts as interactive.
    isInteractive: () =>
      isCurrentAccount() && sessionContinuity?.isInteractive(authGeneration) !== false,
    visibilityEpoch: getVisibilityEpoch(),
    navigate: useNavigate(),
  };
}
