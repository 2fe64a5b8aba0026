import type { Services } from '#backend/services.records.ts';
import type { AuthState } from '#core/identity/auth.ts';

interface Leaving {
  services: Pick<Services, 'spotifyJournal'>;
  auth: Pick<AuthState, 'logout' | 'signInAgain'>;
}

/** Answers whether nobody is signed in any more. */
export function signOut({ services, auth }: Leaving) {
  services.spotifyJournal?.clear();
  return auth.logout();
}

/** For what only a fresh sign-in allows: it leads back to the page that asked. */
export function signInAgain({ services, auth }: Leaving) {
  services.spotifyJournal?.clear();
  return auth.signInAgain();
}
