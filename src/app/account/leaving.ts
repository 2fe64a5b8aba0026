import type { Services } from '#backend/services.records.ts';
import type { AuthState } from '#core/identity/auth.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';

interface Leaving {
  services: Pick<Services, 'spotifyJournal' | 'postDraftVault'>;
  auth: Pick<AuthState, 'logout' | 'signInAgain' | 'user'>;
}

/** Also there for whoever signs out without a network. */
const fetchQuestion = () => import('./unsentTexts.ts');
void afterFirstPage.then(fetchQuestion).catch(() => {});

const leaving =
  (way: 'logout' | 'signInAgain') =>
  async ({ services, auth }: Leaving) => {
    const { agreesToLose } = await fetchQuestion();
    if (auth.user && !(await agreesToLose(services.postDraftVault, auth.user.id))) return null;
    services.spotifyJournal?.clear();
    return auth[way]();
  };

/** Answers whether nobody is signed in any more; null when the person stays for what is not yet sent. */
export const signOut = leaving('logout');

/** For what only a fresh sign-in allows: it leads back to the page that asked. */
export const signInAgain = leaving('signInAgain');
