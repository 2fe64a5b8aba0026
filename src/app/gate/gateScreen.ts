/*
 * Decides which single screen the gate shows, from the address, the session and the contexts.
 * chooseGateScreen is a pure chain of early returns, so a question may rely on all the earlier
 * ones having been answered. Public pages come before the wait for the session, consent before the
 * browser restriction, and the state of the profiles last.
 */
import type { AccountRecord, AuthState } from '#core/identity/auth.ts';
import {
  comparablePath,
  isDevAccessRoute,
  isPublicProfileRoute,
  type PageAddress,
} from '#core/routing/paths.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';

export type GateScreen =
  | 'session'
  | 'public-profile'
  | 'music-return'
  | 'checking-access'
  | 'consent-waits'
  | 'consent-needs-profile'
  | 'consent'
  | 'web-only'
  | 'loading-profiles'
  | 'profiles-failed'
  | 'profile-review'
  | 'onboarding'
  | 'application';

export interface GateSituation {
  address: PageAddress;
  /** In a browser, for somebody who may not use the whole application there. */
  isRestricted: boolean;
  isMusicReturn: boolean;
  canCheckAliases: boolean;
  auth: Pick<
    AuthState,
    'isRecoveringPassword' | 'isOAuthPending' | 'isLoadingAuth' | 'isAuthenticated' | 'authError'
  >;
  contexts: Pick<
    UserContextValue,
    'loading' | 'error' | 'activeContext' | 'workerProfile' | 'companies'
  >;
}

/**
 * A missing user or role becomes an empty string, which is not in the list.
 */
export function isDeveloperRole(user: AccountRecord | null): boolean {
  return ['admin', 'developer'].includes(user?.role?.toLowerCase() ?? '');
}

/** The one screen that the application shows now. The order of the questions is the rule. */
export function chooseGateScreen(situation: GateSituation): GateScreen {
  const { address, isRestricted, auth, contexts } = situation;
  const signedOut = !auth.isAuthenticated;
  const { isReady } = contexts.activeContext;

  if (auth.isRecoveringPassword || auth.isOAuthPending) return 'session';

  // A restricted browser counts as a visitor even while the session is checked, so a shared link
  // opens without waiting. Elsewhere the check must end first, or a member would briefly see the
  // public page.
  const isVisitor = isRestricted || (!auth.isLoadingAuth && (signedOut || !isReady));
  if (isVisitor && isPublicProfileAddress(address)) return 'public-profile';
  if (isRestricted && situation.isMusicReturn && address.pathname === '/auth/spotify') {
    return 'music-return';
  }

  if (auth.isLoadingAuth) return 'checking-access';

  // Stands before the restriction, so consent works in a browser for anybody signed in.
  if (address.pathname === '/OAuthConsent') {
    if (signedOut) return 'session';
    if (contexts.loading) return 'consent-waits';
    return contexts.error || !isReady ? 'consent-needs-profile' : 'consent';
  }

  // A session that could not be checked may be a member's: they are told so, not turned away.
  const mayEnter = signedOut && (isDevAccessRoute(address) || auth.authError);
  if (isRestricted && !mayEnter) return 'web-only';
  if (signedOut) return 'session';

  if (contexts.loading) return 'loading-profiles';
  if (contexts.error) return 'profiles-failed';
  if (isReady) return 'application';

  // Somebody who owns a profile or a company must not be led to create a first one.
  const hasSpace = contexts.workerProfile !== null || contexts.companies.length > 0;
  return hasSpace || !situation.canCheckAliases ? 'profile-review' : 'onboarding';
}

function isPublicProfileAddress(address: PageAddress): boolean {
  const isCompanyPage = comparablePath(address.pathname) === '/profiloazienda';
  // A lone '?' has length 1 and does not count as a query; '?companyId=c1' does.
  return isPublicProfileRoute(address) || (isCompanyPage && address.search.length > 1);
}
