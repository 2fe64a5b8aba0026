import { isRecord, type PlainRecord } from '#core/guards.ts';

/** What a token says about itself, unproven: the backend alone checks its signature. */
export function tokenClaims(token: unknown): PlainRecord | null {
  const parts = typeof token === 'string' ? token.split('.') : [];
  if (parts.length !== 3) return null;
  try {
    const claims: unknown = JSON.parse(atob(parts[1]!.replaceAll('-', '+').replaceAll('_', '/')));
    return isRecord(claims) ? claims : null;
  } catch {
    return null;
  }
}

/** Names the sign-in that a token belongs to; it stays the same through every refresh. */
export function sessionIdOf(token: unknown): string | null {
  const id = tokenClaims(token)?.session_id;
  return typeof id === 'string' && /^[0-9a-f]{8}-[0-9a-f-]{27}$/i.test(id) ? id : null;
}
