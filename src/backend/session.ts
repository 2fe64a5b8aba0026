import { createBackendError, errorStatus } from '#core/data/errors.ts';
import type { AuthSession } from './client.records.ts';

export type Session = Pick<AuthSession, 'access_token' | 'user'>;

/** What it takes of the backend client to know who is signed in. */
export interface SessionReader {
  getSession(): PromiseLike<{ data: { session: Session | null }; error: unknown }>;
}

/** Nobody answered the auth client; 0 stands for a request that did not get through. */
export function isAuthOutage(error: unknown): boolean {
  const status = errorStatus(error);
  return status === 0 || (status ?? 0) >= 500;
}

/**
 * Who is signed in; null for nobody. A token that has expired offline cannot be renewed, which is
 * an outage: taken for a lost session, it would clear the screens and forget unconfirmed commands.
 */
export async function findSession(auth: SessionReader): Promise<Session | null> {
  const { data, error } = await auth.getSession();
  if (isAuthOutage(error)) throw createBackendError();
  return error ? null : data.session;
}
