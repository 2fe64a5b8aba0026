import { tokenClaims } from '#core/identity/tokenClaims.ts';
import { findSession, type SessionReader } from './session.ts';

type Renewal = Awaited<ReturnType<SessionReader['getSession']>>;

interface Renewer extends SessionReader {
  refreshSession(): Promise<Renewal>;
}

/**
 * The auth client renews a token before it runs out, unless this device's clock was set back meanwhile. Then
 * only a refused call shows that the token's time is over: it is renewed here, and the caller repeats the call.
 */
export function createRunOutRenewal(auth: Renewer) {
  /** By token: all calls that are refused with the same one wait for one renewal. */
  const renewals = new Map<string, Renewal | Promise<Renewal>>();

  async function renew(token: string): Promise<Renewal> {
    const failed = (error: unknown) => ({ data: { session: null }, error });
    const renewal = await auth.refreshSession().catch(failed);
    const next = renewal.data.session?.access_token;
    // By a clock that is still ahead the new token is as old. Refused for another reason, it would be
    // renewed again and again.
    if (next) renewals.set(next, renewal);
    else renewals.delete(token);
    return renewal;
  }

  /** Fails when nobody answers: taken for a refused session, that would clear the screens. */
  return async function renewRunOut(token: string, refusal: Response): Promise<void> {
    if (!(await hasRunOut(token, refusal))) return;
    if ((await findSession(auth))?.access_token !== token) return;
    if (!renewals.has(token)) renewals.set(token, renew(token));
    await findSession({ getSession: async () => renewals.get(token)! });
  };
}

/** By this device's clock; while that is behind, the backend's own words tell. */
async function hasRunOut(token: string, refusal: Response): Promise<boolean> {
  const end = Number(tokenClaims(token)?.exp) * 1000;
  return end <= Date.now() || (await refusal.clone().text()).includes('JWT expired');
}
