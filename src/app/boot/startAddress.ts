import { isOwnerProfileQuery } from '#core/routing/paths.ts';
import { consistsOfCounts, mainPages } from '#app/routes/mainPages.ts';
import { primaryRouteRequest } from '#storage/presentation/cachedRoute.ts';
import type { FirstPage } from './firstReads.ts';

/** What an address asks for, as far as it can be told before anybody knows who acts. */
export interface StartAddress {
  /** What can be requested ahead of the application. */
  readonly firstRead: FirstPage | null;
  /** The device keeps a copy of the page. */
  readonly isSaved: boolean;
  /** Fetches the page's own code. Home's comes with the start. */
  loadPage?(): Promise<unknown>;
}

export function readStartAddress({
  pathname,
  search,
}: Pick<Location, 'pathname' | 'search'>): StartAddress {
  const saved = primaryRouteRequest(pathname);
  const isSaved = saved !== null;
  if (saved?.domain === 'home') return { firstRead: 'home', isSaved };
  const isProfile = pathname === '/ProfiloLavoratore';
  // Somebody else's profile has the address of one's own.
  if (isProfile && !isOwnerProfileQuery(search)) return { firstRead: null, isSaved };
  const firstRead = consistsOfCounts(pathname) ? 'notices' : isProfile ? 'ownProfile' : null;
  if (!Object.hasOwn(mainPages, pathname)) return { firstRead, isSaved };
  return { firstRead, isSaved, loadPage: mainPages[pathname as keyof typeof mainPages] };
}
