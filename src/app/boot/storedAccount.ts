import { sessionIdOf } from '#app/session/tokenClaims.ts';
import { isRecord } from '#core/guards.ts';

/**
 * Whose unexpired session this browser holds. Null while anything else of ours lies beside it, such
 * as a password recovery, a sign-in that was not finished or an erasure: then nothing of the account
 * may be shown before the session was checked.
 */
export function readStoredAccount(projectRef: string, storage = localStorage): string | null {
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
    const isValid = (stored.expires_at as number) * 1000 > Date.now();
    return isValid && typeof stored.user.id === 'string' ? stored.user.id : null;
  } catch {
    return null;
  }
}
