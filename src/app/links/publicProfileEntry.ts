import { type PublicAlias, parsePublicAlias } from '#core/identity/alias.ts';
import { codeError, errorCode, errorStatus } from '#core/data/errors.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import {
  comparablePath,
  hasUnsafeCharacter,
  type ProfileTarget,
  parseProfileRoute,
  profilePath,
} from '#core/routing/paths.ts';

/** A profile known by its id, or an alias that the backend must resolve first. */
export type PublicProfileEntry = { target: ProfileTarget } | PublicAlias;

/** Which profile an address names, in any letter case and with or without a slash at its end. */
export function parsePublicProfileEntry({
  pathname,
  search,
  hash,
}: {
  pathname: string;
  search: string;
  hash: string;
}): PublicProfileEntry | null {
  if (hash || hasUnsafeCharacter(pathname + search)) return null;
  const path = comparablePath(pathname);
  if (path === '/profiloazienda') return targetEntry(`/ProfiloAzienda${search}`);
  if (path === '/profilolavoratore') return workerPageEntry(search);
  if (search) return null;
  const company = /^\/azienda\/(@[^/]+)$/.exec(path);
  if (company) return parsePublicAlias(company[1], true);
  return parsePublicAlias(/^\/(?:profile\/|(?=@))([^/]+)$/.exec(path)?.[1]);
}

function workerPageEntry(search: string): PublicProfileEntry | null {
  const [parameter, ...others] = new URLSearchParams(search);
  if (!parameter || others.length > 0) return null;
  const [name, value] = parameter;
  if (name === 'alias') return parsePublicAlias(value);
  const canonical = name === 'profileId' ? `?workerId=${value}` : search;
  return targetEntry(`/ProfiloLavoratore${canonical}`);
}

function targetEntry(address: string): PublicProfileEntry | null {
  const target = parseProfileRoute(address);
  return target && { target };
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
