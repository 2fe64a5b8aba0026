import { characterCount, isContextIdText } from '#core/data/guards.ts';
import { isContextType, type ScopeRef } from '#core/identity/scope.ts';
import { hasUnsafeCharacter } from '#core/routing/paths.ts';

export function isNullableTextWithin(value: unknown, limit: number): value is string | null {
  return value === null || (typeof value === 'string' && characterCount(value) <= limit);
}

/** Null, or an address that may become a link: web only, no login in it, nothing hidden. */
export function isSafeHttpUrl(value: unknown): value is string | null {
  if (value === null) return true;
  // The platform's parser would silently drop or mend these characters.
  if (typeof value !== 'string' || value.includes(' ') || hasUnsafeCharacter(value)) return false;
  const url = URL.parse(value);
  return (
    (url?.protocol === 'https:' || url?.protocol === 'http:') && !url.username && !url.password
  );
}

interface DirectoryIdentity {
  context_type: string;
  context_id: string;
}

/** All that the viewer is, as one text: the same identities give the same key in any order. */
export function selfIdentityKey(scope: ScopeRef, identities: readonly DirectoryIdentity[] = []) {
  const pairs = [...(scope.isReady ? [scope] : []), ...identities]
    .filter((one) => isContextType(one.context_type) && isContextIdText(one.context_id))
    .map((one) => JSON.stringify([one.context_type, one.context_id]));
  return JSON.stringify([...new Set(pairs)].toSorted());
}

/** `ownKey` is the JSON list of the viewer's identities, each a JSON pair of type and id. */
export function withoutOwnIdentities<R extends DirectoryIdentity>(
  rows: readonly R[],
  ownKey: string,
): R[] {
  const own = new Set(JSON.parse(ownKey) as string[]);
  return rows.filter((row) => !own.has(JSON.stringify([row.context_type, row.context_id])));
}
