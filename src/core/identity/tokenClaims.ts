import { isRecord, type PlainRecord } from '#core/data/guards.ts';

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
