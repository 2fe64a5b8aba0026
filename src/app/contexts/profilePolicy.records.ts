/*
 * Turns the untyped result of a privacy save into a patch with just the visibility keys and the
 * public flag the caller asked about. The receipt must first match the acting context and its
 * rights; only then are the requested values picked from the saved record. A missing or malformed
 * value yields null for the whole, not a partial patch.
 */
import { also, list, mapOf, oneOf, text } from '#core/data/exact.ts';
import { isPlainDataObject, type PlainRecord } from '#core/data/guards.ts';
import { type ActiveContext, isActingRole } from '#core/identity/scope.ts';
import type { UserContextValue, Visibility } from '#core/identity/userContext.ts';

export interface ProfilePolicyPatch {
  visibility?: Record<string, Visibility>;
  is_public?: boolean;
}
type PolicyOptions = Parameters<UserContextValue['onConfirmedProfilePolicy']>[1];

const keyForm = /^[a-z][a-z0-9_]{0,79}$/;
/**
 * Takes up to 80 keys without repeats: `['email', 'email']` makes a set of one against a length of
 * two and fails.
 */
const distinctKeys = also(
  list(text(1, 80, keyForm), 80),
  (keys) => new Set(keys).size === keys.length,
);
const visibilityMap = also(
  mapOf(oneOf('public', 'followers', 'private'), keyForm),
  (map) => Object.keys(map).length <= 80,
);

/** What a privacy save really changed, by its receipt; null when the receipt does not prove it. */
export function profilePolicyPatch(
  result: unknown,
  context: ActiveContext,
  { visibilityKeys, isPublic }: PolicyOptions,
): ProfilePolicyPatch | null {
  if (!isPlainDataObject(result) || result.ok !== true) return null;
  const target = provenTarget(result, context);
  if (!target || !distinctKeys(visibilityKeys)) return null;
  // The public flag is refused for a company. Without the flag at least one key is needed, or the
  // patch would come out empty and still pass for a success.
  if (isPublic ? context.context_type === 'company' : visibilityKeys.length === 0) return null;

  const { visibility, is_public } = target;
  if (!visibilityMap(visibility)) return null;
  // Own properties only: `constructor` fits `keyForm`, and a plain lookup would find the inherited
  // one.
  if (visibilityKeys.some((key) => !Object.hasOwn(visibility, key))) return null;
  const patch: ProfilePolicyPatch = {};
  if (visibilityKeys.length > 0) {
    patch.visibility = Object.fromEntries(visibilityKeys.map((key) => [key, visibility[key]!]));
  }
  if (isPublic) {
    if (typeof is_public !== 'boolean') return null;
    patch.is_public = is_public;
  }
  return patch;
}

/** The saved record, when the receipt names this very context and the right to manage its privacy. */
function provenTarget(result: PlainRecord, context: ActiveContext): PlainRecord | null {
  const { context_type: type, context_id: id, role } = context;
  const { permissions } = result;
  const target = type === 'company' ? result.company : result.profile;
  if (!id || !isPlainDataObject(target) || target.id !== id) return null;
  if (!isPlainDataObject(permissions) || permissions.can_manage_privacy !== true) return null;
  if (type === 'company') {
    // The receipt has to repeat the role the context holds, so a role that differs between the two
    // proves nothing.
    const isProven = permissions.role === role && permissions.can_view === true;
    return isActingRole(role) && isProven ? target : null;
  }
  // A worker's save must name the context twice, in `result.context` and in the profile itself.
  const names = (record: unknown) =>
    isPlainDataObject(record) && record.context_type === type && record.context_id === id;
  const owns = role === 'owner' && permissions.can_edit === true;
  return type === 'worker' && owns && names(result.context) && names(target) ? target : null;
}
