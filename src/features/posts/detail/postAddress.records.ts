import { isUuidString } from '#core/data/guards.ts';

/** What other sites add to a link that is opened from them. */
const isForeign = (name: string) => /^utm_|clid$/.test(name);

/** The post that the address of its page names; null for any other query. */
export function readPostIdFromQuery(search: string): string | null {
  const [parameter, ...others] = [...new URLSearchParams(search)].filter(
    ([name]) => !isForeign(name),
  );
  if (parameter?.[0] !== 'id' || others.length > 0 || !isUuidString(parameter[1])) return null;
  return parameter[1].toLowerCase();
}
