/*
 * Pins down the decisions of the gate with tables: which screen a situation leads to, which roles
 * count as developers, and when saved screens are locked away. The fixtures grow from one another,
 * from a settled session and a usable profile to their broken variants, so that a row names only
 * what differs. Each row is laid over a default situation that leads to 'application', which makes
 * the expected screen the effect of that one change.
 */
import { describe, expect, it } from 'vitest';
import { workerActiveContext } from '#core/identity/identity.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import {
  chooseGateScreen,
  type GateScreen,
  type GateSituation,
  isDeveloperRole,
} from './gateScreen.ts';
import { shouldBlockPresentation } from './usePresentationBlock.ts';

/**
 * The base of the other sessions: signed in, with nothing pending and no error.
 */
const settled = {
  isRecoveringPassword: false,
  isOAuthPending: false,
  isLoadingAuth: false,
  isAuthenticated: true,
  authError: null,
};
const out = { ...settled, isAuthenticated: false };
/**
 * Built on `out`, because a session under check does not count as authenticated yet. A rule that
 * tests only isAuthenticated would take it for signed out.
 */
const checking = { ...out, isLoadingAuth: true };
const profile = { id: 'w1' };
const ready = {
  loading: false,
  error: null,
  workerProfile: profile,
  companies: [],
  activeContext: workerActiveContext('giulia', profile, 'owner'),
};
/**
 * Keeps its worker profile but has no active context, which is how 'profile-review' differs from
 * 'onboarding'.
 */
const unready = { ...ready, activeContext: emptyActiveContext('giulia') };
/**
 * With no worker profile and an empty list of companies, nothing is left that could be reviewed.
 */
const newcomer = { ...unready, workerProfile: null };
/**
 * Looks like a newcomer apart from the flag, so a row with it fails if loading is asked about
 * after the missing profile: somebody with a slow network would be sent to onboarding.
 */
const loading = { ...newcomer, loading: true };
const failed = { ...newcomer, error: new Error('offline') };

/**
 * The address has its own column. The merge is shallow, so a row that changes `auth` or `contexts`
 * has to supply the whole object, which is why the rows spread a complete fixture.
 */
type Change = Partial<Omit<GateSituation, 'address'>>;
const web: Change = { isRestricted: true };

describe('the screen of the gate', () => {
  it.each<[string, string, Change, GateScreen]>([
    [
      'a password is recovered',
      '/@giulia',
      { auth: { ...out, isRecoveringPassword: true } },
      'session',
    ],
    ['Google sign-in is pending', '/Home', { auth: { ...out, isOAuthPending: true } }, 'session'],

    [
      'a shared link in a browser, before the session is known',
      '/@giulia/',
      { ...web, auth: checking },
      'public-profile',
    ],
    ['the same in the phone’s app', '/@giulia', { auth: checking }, 'checking-access'],
    ['the same once signed out', '/@giulia', { auth: out }, 'public-profile'],
    ['a shared link, signed in', '/@giulia', {}, 'application'],
    ['a shared link without a usable profile', '/@giulia', { contexts: unready }, 'public-profile'],
    [
      'a company’s page from outside',
      '/ProfiloAzienda?companyId=c1',
      { auth: out },
      'public-profile',
    ],
    ['a company’s page without a name', '/ProfiloAzienda', { auth: out }, 'session'],

    [
      'back from the music service',
      '/auth/spotify',
      { ...web, isMusicReturn: true },
      'music-return',
    ],
    ['back from it with full access', '/auth/spotify', { isMusicReturn: true }, 'application'],
    ['the same address opened by hand', '/auth/spotify', web, 'web-only'],

    ['the session is being checked', '/Home', { ...web, auth: checking }, 'checking-access'],

    ['consent, signed out in a browser', '/OAuthConsent', { ...web, auth: out }, 'session'],
    ['consent while profiles load', '/OAuthConsent', { contexts: loading }, 'consent-waits'],
    ['consent without a profile', '/OAuthConsent', { contexts: unready }, 'consent-needs-profile'],
    ['consent for anybody signed in', '/OAuthConsent', web, 'consent'],

    ['a browser, signed in without full access', '/Home', web, 'web-only'],
    ['a browser, signed in at the entrance', '/dev-access', web, 'web-only'],
    ['a visitor at the door', '/', { ...web, auth: out }, 'web-only'],
    [
      'a browser whose session could not be checked',
      '/Home',
      { ...web, auth: { ...out, authError: { type: 'unknown', message: '' } } },
      'session',
    ],
    ['a visitor at the entrance', '/Dev-Access/', { ...web, auth: out }, 'session'],
    ['signed out in the phone’s app', '/Home', { auth: out }, 'session'],

    ['profiles load', '/Home', { contexts: loading }, 'loading-profiles'],
    ['profiles could not be read', '/Home', { contexts: failed }, 'profiles-failed'],
    ['a profile that may not be used', '/Home', { contexts: unready }, 'profile-review'],
    ['nothing yet', '/Home', { contexts: newcomer }, 'onboarding'],
    [
      'nothing yet, and no way to choose an alias',
      '/Home',
      { contexts: newcomer, canCheckAliases: false },
      'profile-review',
    ],
    ['a profile', '/Home', {}, 'application'],
  ])('%s: %s', (_name, address, change, screen) => {
    // The host serves only to let URL split the address. Letter case and a final slash survive in
    // pathname, so '/Dev-Access/' reaches the gate just as written.
    const { pathname, search } = new URL(address, 'https://quillorant.test');
    // `change` comes last and wins over the defaults. For '/Home' with `web`, only isRestricted
    // turns true: the session is signed in, so it may not enter and the result is 'web-only'.
    const situation = {
      address: { pathname, search },
      isRestricted: false,
      isMusicReturn: false,
      canCheckAliases: true,
      auth: settled,
      contexts: ready,
      ...change,
    };
    expect(chooseGateScreen(situation)).toBe(screen);
  });
});

// Letter case must not matter, and an account without a role must be refused rather than throw.
it.each([
  ['Developer', true],
  ['ADMIN', true],
  ['user', false],
  [null, false],
])('the role %s may use the whole application in a browser: %s', (role, may) => {
  expect(isDeveloperRole({ id: 'giulia', role })).toBe(may);
});

describe('saved screens are locked away', () => {
  const user = { id: 'giulia' };
  // The two errors differ only in status and code, and must lead to opposite results: an outage
  // leaves the saved screens in view, a refusal locks them.
  const outage = Object.assign(new Error(), { status: 503, code: 'BACKEND_503' });
  const refusal = Object.assign(new Error(), { status: 403, code: 'BACKEND_403' });
  it.each([
    [
      'while an erasure is pending',
      { user: { ...user, account_erasure_pending: true } },
      ready,
      false,
      true,
    ],
    ['not while the session is checked', checking, ready, true, false],
    ['in a browser without full access', {}, ready, true, true],
    ['not while contexts load', {}, loading, false, false],
    ['not while the backend is away', {}, { ...failed, error: outage }, false, false],
    ['when the contexts were refused', {}, { ...failed, error: refusal }, false, true],
    ['without a usable profile', {}, unready, false, true],
    ['not with one', {}, ready, false, false],
  ])('%s', (_name, auth, contexts, isRestricted, blocked) => {
    // `auth` goes last, so the `checking` row also replaces isAuthenticated, although the user
    // stays in the state. That row is restricted too, and still expects no lock: the check has to
    // finish first.
    const state = { ...settled, user, ...auth };
    expect(shouldBlockPresentation(state, contexts, isRestricted)).toBe(blocked);
  });
});
