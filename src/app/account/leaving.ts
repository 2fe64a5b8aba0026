import type { Services } from '#backend/services.records.ts';
import type { AuthState } from '#core/identity/auth.ts';

interface Leaving {
  services: Pick<Services, 'spotifyJournal'>;
  auth: Pick<AuthState, 'logout' | 'navigateToLogin'>;
}

/** Answers whether nobody is signed in any more. */
export function signOut({ services, auth }: Leaving) {
  services.spotifyJournal?.clear();
  return auth.logout();
}

/** For what only a fresh sign-in allows. */
export async function signInAgain(leaving: Leaving): Promise<void> {
  // Where a browser's sign-out leads there is no form.
  if (await signOut(leaving)) leaving.auth.navigateToLogin();
}
