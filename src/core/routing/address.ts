const loopbackHosts = new Set(['127.0.0.1', 'localhost', '[::1]']);

/**
 * The one exception to "only TLS addresses": a build made for the local backend also accepts its
 * own plain address on this machine. Hosted builds fold the first test to `false` and drop the rest.
 */
export function isLocalBackendAddress(address: URL | string): boolean {
  if (typeof __LOCAL_BACKEND__ === 'undefined' || !__LOCAL_BACKEND__) return false;
  const url = URL.parse(address);
  if (url?.protocol !== 'http:' || url.username || url.password) return false;
  if (!loopbackHosts.has(url.hostname)) return false;
  return typeof location === 'undefined' || url.origin === location.origin;
}

/** The address in its normal form; null unless it leads to the web: other schemes can run code. */
export function webAddress(address: unknown): string | null {
  const url = typeof address === 'string' ? URL.parse(address) : null;
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.href : null;
}

/** Whether an address of media or of another server may be opened at all. */
export function isSecureAddress(address: unknown): address is string {
  if (typeof address !== 'string') return false;
  const url = URL.parse(address);
  if (!url) return false;
  return (
    (url.protocol === 'https:' && !url.username && !url.password) || isLocalBackendAddress(url)
  );
}

/**
 * Where shared links lead. Inside the phone's shell the page's own origin means nothing to others,
 * so a build for the shell must name the public one.
 */
export function publicWebOrigin(): string {
  const named =
    typeof __BUILD_SETTINGS__ === 'undefined' ? '' : __BUILD_SETTINGS__.PUBLIC_WEB_ORIGIN;
  return named || location.origin;
}

/**
 * The path of a page of this application, when a link that somebody copied or typed leads to one.
 * Addresses in small letters are files and functions of the backend, which may share the host.
 */
export function ownPagePath(address: string): string | null {
  const url = URL.parse(address, location.origin);
  if (!url || ![location.origin, publicWebOrigin()].includes(url.origin)) return null;
  const isPage = /^\/(?:[A-Z]\w*|@[^/]+)\/?$/.test(url.pathname);
  return isPage ? url.pathname + url.search + url.hash : null;
}

/** A backend's base address: TLS and a host, no port and no path; else the local backend's own. */
export function parseProjectAddress(address: string): URL | null {
  const url = URL.parse(address);
  const bare = url?.pathname === '/' && !(url.username || url.password || url.search || url.hash);
  if (!bare) return null;
  return (url.protocol === 'https:' && !url.port) || isLocalBackendAddress(url) ? url : null;
}
