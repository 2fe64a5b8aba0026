import { isRecord, parseJson } from '#core/data/guards.ts';

const readingProcedures = /^(?:get|list|search|check|resolve)_/;
const readingFunctions = new Set(['location-search']);
const readingActions =
  /^(?:(?:get|list|existing)(?:_.+)?|(?:admin|recovery)_queue|(?:company_)?hub|(?:content_)?status|bootstrap|capabilities|connections|count|dashboard|detail|eligible|inspect|interests|latest|read_owner|receipt|search_users)$/;

/**
 * Whether a request changes nothing, so that it can be given up and sent again at any time. What is
 * not known to read counts as a command. A renewed token may be asked for twice as well.
 */
export function isReadRequest(address: string, body: unknown): boolean {
  const { pathname, searchParams } = new URL(address);
  if (pathname.startsWith('/auth/')) return searchParams.get('grant_type') === 'refresh_token';
  const name = /\/(?:rpc|functions\/v1)\/([^/]+)/.exec(pathname)?.[1];
  if (!name) return false;
  if (readingProcedures.test(name) || readingFunctions.has(name)) return true;
  const command = typeof body === 'string' ? parseJson(body) : null;
  if (!isRecord(command)) return false;
  const { action } = isRecord(command.payload) ? command.payload : command;
  return typeof action === 'string' && readingActions.test(action);
}
