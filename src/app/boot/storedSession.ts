import { sessionIdOf } from '#app/session/tokenClaims.ts';
import { isRecord } from '#core/data/guards.ts';

export interface StoredSession {
  accountId: string;
  accessToken: string;
}

/**
 * Whose unexpired session this browser holds. Null while anything else of ours lies beside it, such
 * as a password recovery, a sign-in that was not finished or an erasure: then nothing of the account
 * may be shown before the session was checked.
 */
export function readStoredSession(
  projectRef: string,
  storage = localStorage,
): StoredSession | null {
  const session = `sb-${projectRef}-auth-token`;
  const isUnderWay = Object.keys(storage).some(
    (name) => name.startsWith(`sb-${projectRef}-`) && !name.startsWith(session),
  );
  if (isUnderWay) return null;
  try {
    const stored: unknown = JSON.parse(storage.getItem(session) ?? 'null');
    if (!isRecord(stored) || !isRecord(stored.user) || !sessionIdOf(stored.access_token)) {
      return null;
    }
    const { user, access_token: accessToken, expires_at } = stored;
    if (typeof user.id !== 'string' || !((expires_at as number) * 1000 > Date.now())) return null;
    return { accountId: user.id, accessToken: accessToken as string };
  } catch {
    return null;
  }
}
