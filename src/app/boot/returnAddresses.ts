/** Where the calendar's and the backend's own outside sign-ins send the browser back to. */
export const calendarReturnPath = '/auth/google-calendar';
export const webOAuthPath = '/auth/supabase';

type PageAddress = Pick<Location, 'hostname' | 'href' | 'origin' | 'pathname' | 'protocol'>;
type PageHistory = Pick<History, 'replaceState'>;

export interface WebOAuthReturn {
  /** The address to which a Google sign-in must come back. */
  readonly callbackUrl: string;
  /** The whole address of this page when it is such a return; it holds the one-time code. */
  readonly callback: string | null;
}

/** A one-time code may come back to a page that came over TLS, or from this machine. */
export function mayReceiveCodes({ protocol, hostname }: Pick<Location, 'protocol' | 'hostname'>) {
  const isLocal = protocol === 'http:' && ['localhost', '127.0.0.1'].includes(hostname);
  return protocol === 'https:' || isLocal;
}

/** The outcome is not read here: the agenda asks the backend for the state of the link. */
export function readCalendarReturn(
  location: Pick<Location, 'pathname'>,
  history: PageHistory,
): Readonly<{ callback: true }> | null {
  if (location.pathname !== calendarReturnPath) return null;
  history.replaceState(null, '', '/DisponibilitaLavoratore');
  return Object.freeze({ callback: true });
}

export function readWebOAuthCallback(
  location: PageAddress | undefined,
  history: PageHistory,
): WebOAuthReturn | null {
  if (!location) return null;
  const { origin, href, pathname } = location;
  const { username, password } = new URL(href);
  if (!mayReceiveCodes(location) || username || password) return null;
  const returned = pathname === webOAuthPath;
  if (returned) history.replaceState(null, '', '/dev-access');
  return Object.freeze({
    callbackUrl: `${origin}${webOAuthPath}`,
    callback: returned ? href : null,
  });
}

const previewParameter = '__mobile_preview';

/** The address without the preview marker; null when there is none to remove. */
export function stripPreviewParameter(address: string): string | null {
  const url = new URL(address);
  if (!url.searchParams.has(previewParameter)) return null;
  url.searchParams.delete(previewParameter);
  return `${url.pathname}${url.search}${url.hash}`;
}
