import { parsePublicProfileEntry } from '#app/links/publicProfileEntry.ts';
import type { Guard, PlainEntry, RetainedEntry, RouteEntry } from '#app/routes/entries.ts';
import { byAlias } from '#app/routes/profiles.tsx';
import { plainRoutes, retainedRoutes } from '#app/routes.ts';
import { comparablePath, profilePath } from '#core/routing/paths.ts';
import type { Shell } from './useShell.ts';

const pathsOf = ({ path }: RouteEntry) => (typeof path === 'string' ? [path] : path);
const allPaths = [...retainedRoutes, ...plainRoutes].flatMap(pathsOf);
const holds = (guard: Guard | undefined, shell: Shell) => !guard || Boolean(guard(shell));

/** The kept screens that this person has, whatever the address. */
export function ownRetainedRoutes(shell: Shell): RetainedEntry[] {
  return retainedRoutes.filter(({ when }) => holds(when, shell));
}

/** What the current address shows; null when nothing here answers to it. */
export function findRoute(shell: Shell): RetainedEntry | PlainEntry | null {
  const { pathname, search, hash } = shell.location;
  const asked = comparablePath(pathname);
  const path = allPaths.find((known) => known.toLowerCase() === asked);
  if (!path) {
    const isAlias =
      /^\/(?:profile|azienda)\/[^/]+$/.test(asked) || parsePublicProfileEntry(shell.location);
    return isAlias ? { path: pathname, ...byAlias } : null;
  }
  // Every other part of the application knows a page by the one way in which the table writes it.
  const here = path + search + hash;
  const profile = parsePublicProfileEntry(shell.location);
  const known = profile && 'target' in profile ? profilePath(profile.target)! : here;
  if (known !== pathname + search + hash) return { path, redirect: known };
  const isHere = (entry: RouteEntry) => pathsOf(entry).includes(path);
  return (
    ownRetainedRoutes(shell).find((entry) => isHere(entry) && holds(entry.at, shell)) ??
    plainRoutes.find((entry) => isHere(entry) && holds(entry.when, shell)) ??
    null
  );
}
