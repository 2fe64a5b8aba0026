import { publicWebOrigin } from '#core/routing/address.ts';

export interface PublicAlias {
  alias: string;
  /** The address promised a company, so a worker's alias must not answer it. */
  companyOnly: boolean;
}

/** 3 to 20 lower-case letters, digits and separators; no separator at an end or twice in a row. */
export function isAlias(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    /^[a-z0-9][a-z0-9._-]{1,18}[a-z0-9]$/.test(value) &&
    !/\.\.|__|--/.test(value)
  );
}

/** The alias as people write it: in any letter case, with or without the leading "@". */
export function parsePublicAlias(text: unknown, companyOnly = false): PublicAlias | null {
  if (typeof text !== 'string') return null;
  const alias = text.replace(/^@/, '').toLowerCase();
  return isAlias(alias) ? { alias, companyOnly } : null;
}

/** The link that people share; null when it could never be resolved. */
export function publicAliasLink(alias: unknown): string | null {
  return isAlias(alias) ? `${publicWebOrigin()}/@${alias}` : null;
}
