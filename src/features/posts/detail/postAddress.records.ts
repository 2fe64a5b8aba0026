import { isUuidString } from '#core/data/guards.ts';

/** The post that the address of its page names; null for any other query. */
export function readPostIdFromQuery(search: string): string | null {
  const [parameter, ...others] = new URLSearchParams(search);
  if (parameter?.[0] !== 'id' || others.length > 0 || !isUuidString(parameter[1])) return null;
  return parameter[1].toLowerCase();
}

/** A query without what other sites add to a link that is opened from them. */
export function ownQuery(search: string): string {
  const own = [...new URLSearchParams(search)].filter(([name]) => !/^utm_|clid$/.test(name));
  return new URLSearchParams(own).toString();
}
