import { type BuildEnvironment, buildEnvironment } from '#core/release/buildEnvironment.ts';
import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { tellIfStaying } from '#core/page/leaving.ts';
import {
  holdsReturnParameters,
  readSpotifyReturn,
  spotifyReturnPath,
} from '#features/music/return/return.records.ts';
import { loadApplication } from './loadApplication.ts';
import {
  calendarReturnPath,
  readCalendarReturn,
  readWebOAuthCallback,
  stripPreviewParameter,
} from './returnAddresses.ts';
import { findSession, openSavedPages } from './openSavedPages.ts';
import { runtimeOptions } from './runtimeOptions.ts';
import { readStartAddress } from './startAddress.ts';
import { showReturnFailure, showStartFailure } from './startFailure.ts';

export function readBackendKind(environment: BuildEnvironment = buildEnvironment): 'supabase' {
  const { APP_BACKEND: kind = 'supabase' } = environment;
  if (kind !== 'supabase') throw codeError('APPLICATION_BACKEND_INVALID');
  return kind;
}

const stillAt = (path: string) =>
  location.pathname === path && Boolean(location.search || location.hash);

/**
 * The first code of the application. Outside sign-ins come back with codes in the address: it is
 * cleared of them before anything else runs that might keep, show or send it.
 */
export function bootApplication(): void {
  readBackendKind();
  const root = document.getElementById('root')!;

  // Written back as an address, a path with two slashes in front names another host, and is refused.
  const { pathname, search, hash } = location;
  if (pathname.startsWith('//')) {
    history.replaceState(history.state, '', pathname.replace(/^\/+/, '/') + search + hash);
  }

  try {
    readCalendarReturn(location, history);
    if (stillAt(calendarReturnPath)) throw codeError('CALENDAR_RETURN_NOT_CLEARED');
  } catch {
    showReturnFailure(root, 'calendar');
    return;
  }
  const spotifyReturn = readSpotifyReturn(location, history);
  if (spotifyReturn && (stillAt(spotifyReturnPath) || holdsReturnParameters(location))) {
    showReturnFailure(root, 'music');
    return;
  }
  const webOAuth = spotifyReturn ? null : readWebOAuthCallback(location, history);
  const stripped = stripPreviewParameter(location.href);
  if (stripped !== null) history.replaceState(history.state, '', stripped);

  const address = readStartAddress(location);
  const session = findSession();
  // The phone's app cannot tell yet, but is seldom opened signed out and has all its code at hand.
  const isPageExpected = session !== null || isNativePlatform();
  const application = loadApplication(
    {
      ...runtimeOptions({ webOAuth, spotifyReturn }),
      presentationStore: session && openSavedPages(session, address),
    },
    isPageExpected ? address : null,
  ).catch(tellIfStaying);
  application.catch(() => {});
  const props = { loadApplication: () => application, pathname: location.pathname };
  import('./ApplicationLoader.tsx').catch(tellIfStaying).then(
    ({ mountApplication }) => mountApplication(root, props),
    () => showStartFailure(root),
  );
}
