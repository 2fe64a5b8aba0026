import { Navigate, useLocation } from 'react-router';
import { isSignInPlace } from '#app/account/signInPlace.ts';
import { useAuth } from '#core/identity/auth.ts';
import { adminPages } from '#core/routing/adminLinks.ts';
import { comparablePath } from '#core/routing/paths.ts';
import { lazyView } from '#ui/lazyView.tsx';
import type { AloneProps } from './AdministrationAlone.tsx';
import type { GateScreen } from './gateScreen.ts';
import { ProfileTrouble } from './ProfileTrouble.tsx';

const OnboardingRoute = lazyView(async () => ({
  default: (await import('#app/onboarding/OnboardingRoute.tsx')).OnboardingRoute,
}));
const AdministrationAlone = lazyView(async () => ({
  default: (await import('./AdministrationAlone.tsx')).AdministrationAlone,
}));

interface WithoutProfileProps extends AloneProps {
  screen: Extract<GateScreen, 'profiles-failed' | 'profile-review' | 'onboarding'>;
}

/** What is there for somebody signed in who can act as nobody: mostly the steps to a first profile. */
export function WithoutProfile({ screen, ...props }: WithoutProfileProps) {
  const { key, pathname } = useLocation();
  const path = comparablePath(pathname);
  const { user } = useAuth();
  if (screen !== 'onboarding') return <ProfileTrouble trouble={screen} {...props} />;
  const isAdministration = adminPages.some(([page]) => path === `/${page.toLowerCase()}`);
  if (isAdministration && user?.role === 'admin') return <AdministrationAlone {...props} />;
  // There everybody finds the companies that they closed or were offered, and the erasure.
  if (path === '/impostazioni') {
    if (isSignInPlace(key)) return <Navigate to="/" replace />;
    return <ProfileTrouble trouble="no-profile" {...props} />;
  }
  return <OnboardingRoute services={props.services} />;
}
