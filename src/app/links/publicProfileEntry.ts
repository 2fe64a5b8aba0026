import { type PublicAlias, parsePublicAlias } from '#core/identity/alias.ts';
import { codeError, errorCode, errorStatus } from '#core/data/errors.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ContextType } from '#core/identity/scope.ts';
import {
  comparablePath,
  hasUnsafeCharacter,
  type ProfileTarget,
  profilePath,
} from '#core/routing/paths.ts';

/** A profile known by its id, or an alias that the backend must resolve first. */
export type PublicProfileEntry = { target: ProfileTarget } | PublicAlias;

/**
 * Which profile an address names, in any letter case and with or without a slash at its end. Whoever
 * passes a link on may add parameters and a fragment of their own: those name nothing.
 */
export function parsePublicProfileEntry({
  pathname,
  search,
}: {
  pathname: string;
  search: string;
}): PublicProfileEntry | null {
  if (hasUnsafeCharacter(pathname + search)) return null;
  const path = comparablePath(pathname);
  if (path === '/profiloazienda') return namedEntry(search, { companyId: 'company' });
  if (path === '/profilolavoratore') {
    return namedEntry(search, { workerId: 'worker', profileId: 'worker', alias: null });
  }
  const company = /^\/azienda\/(@[^/]+)$/.exec(path);
  if (company) return parsePublicAlias(company[1], true);
  return parsePublicAlias(/^\/(?:profile\/|(?=@))([^/]+)$/.exec(path)?.[1]);
}

/** The one parameter that names a profile: an id of this type, or an alias where there is none. */
function namedEntry(
  search: string,
  names: Readonly<Record<string, ContextType | null>>,
): PublicProfileEntry | null {
  const [named, ...others] = [...new URLSearchParams(search)].filter(([name]) =>
    Object.hasOwn(names, name),
  );
  if (!named || others.length > 0) return null;
  const [name, value] = named;
  const context_type = names[name];
  if (!context_type) return parsePublicAlias(value);
  const target = { context_type, context_id: value };
  return profilePath(target) ? { target } : null;
}

export interface AliasService {
  resolvePublic(command: { alias: string }): Promise<unknown>;
}

export async function resolveAlias(
  service: AliasService | null,
  entry: PublicAlias,
): Promise<ProfileTarget> {
  if (!service) throw codeError('ALIAS_SERVICE_REQUIRED');
  return checkAliasTarget(await service.resolvePublic({ alias: entry.alias }), entry);
}

export function checkAliasTarget(answer: unknown, entry: PublicAlias): ProfileTarget {
  const { ok, alias, context_type, context_id } = unwrapDataOrEmpty(answer);
  const target = { context_type, context_id } as ProfileTarget;
  const promised = !entry.companyOnly || context_type === 'company';
  if (ok !== true || alias !== entry.alias || !promised || !profilePath(target)) {
    throw codeError('INVALID_PUBLIC_ALIAS_TARGET');
  }
  return target;
}

/** Whether the backend said that there is no such public profile, rather than said nothing. */
export function isMissingProfile(error: unknown): boolean {
  const refused = [400, 403, 404, 410].includes(errorStatus(error) ?? 0);
  return refused || errorCode(error) === 'INVALID_PUBLIC_ALIAS_TARGET';
}
