import { isOwnerProfileQuery, parseProfileRoute } from '#core/routing/paths.ts';
import type { PageContext, PageRequest } from './presentation.records.ts';

const home = { domain: 'home', key: 'community' };
const primaryRoutes: Readonly<Record<string, PageRequest>> = {
  '/': home,
  '/Home': home,
  '/Messaggi': { domain: 'messages', key: 'main' },
  '/Lavoro': { domain: 'work', key: 'main' },
  '/Azienda': { domain: 'company-hub', key: 'main' },
  '/GestioneAzienda': { domain: 'profile-owner', key: 'company' },
  '/ProfiloLavoratore': { domain: 'profile-owner', key: 'worker' },
};

/** What is saved of the screen at a path, whoever acts. */
export function primaryRouteRequest(path: string): PageRequest | null {
  return Object.hasOwn(primaryRoutes, path) ? primaryRoutes[path]! : null;
}

/** What is saved of the screen at an address, for the context that acts. */
export function cachedRouteRequest(
  path: string,
  search: string,
  { contextType, contextId }: PageContext,
): PageRequest | null {
  const request = primaryRouteRequest(path);
  if (!request) return null;
  if (path === '/ProfiloLavoratore' && !isOwnerProfileQuery(search)) {
    // The owner looks at their own page as visitors see it.
    const target = parseProfileRoute(path + search);
    const isOwn = target?.context_type === contextType && target.context_id === contextId;
    return isOwn ? { domain: 'profile-preview-owner', key: 'worker' } : null;
  }
  if (path === '/Messaggi' && search) return null;
  if (request.domain === 'profile-owner' && request.key !== contextType) return null;
  return request;
}
