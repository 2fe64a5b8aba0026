import { tokenClaims } from '#core/identity/tokenClaims.ts';

/** Names the sign-in that a token belongs to; it stays the same through every refresh. */
export function sessionIdOf(token: unknown): string | null {
  const id = tokenClaims(token)?.session_id;
  return typeof id === 'string' && /^[0-9a-f]{8}-[0-9a-f-]{27}$/i.test(id) ? id : null;
}
