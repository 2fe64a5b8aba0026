import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { awaitBackend } from './backendWatch.ts';
import type { AuthSession } from './client.records.ts';

export type Session = Pick<AuthSession, 'access_token' | 'user'>;

/** What it takes of the backend client to know who is signed in. */
export interface SessionReader {
  getSession(): PromiseLike<{ data: { session: Session | null }; error: unknown }>;
}

const longestRenewal = 8000;

/**
 * No auth server answered the client: 0 stands for a request that did not get through, and 402 for a
 * project over its quota.
 */
export function isAuthOutage(error: unknown): boolean {
  const status = errorStatus(error);
  return status === 0 || status === 402 || (status ?? 0) >= 500;
}

/**
 * Who is signed in; null for nobody. A token that has expired offline cannot be renewed, which is
 * an outage: taken for a lost session, it would clear the screens and forget unconfirmed commands.
 */
export async function findSession(auth: SessionReader): Promise<Session | null> {
  // The auth client would go on trying for half a minute, and no request leaves before that.
  const reading = withWriteTimeout(async () => auth.getSession(), longestRenewal);
  const { data, error } = await reading.catch((silence: unknown) => {
    // Every call that waited for it fails with it, also on a phone that was merely busy. Nothing was
    // sent, so nobody else would tell the screens when to ask again.
    void awaitBackend(buildEnvironment.SUPABASE_URL!);
    throw silence;
  });
  if (isAuthOutage(error)) throw createBackendError();
  return error ? null : data.session;
}

const refused = new WeakSet<object>();

/**
 * Noted of the backend client when a call found no session that counts, and of its auth client when the
 * backend would not renew the session: only that ends one by itself.
 */
export function noteRefusedSession(client: object): void {
  refused.add(client);
}

/** Whether that happened since it was last asked. */
export const takeRefusedSession = (client: object): boolean => refused.delete(client);
