import { isSecureAddress } from '#core/routing/address.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, both, dateTime, exact, oneOf, type Rule, text, trimmed } from '#core/data/exact.ts';

/** The `function_version` of replies; another one may mean something else by the same members. */
export const spotifyContracts = {
  account: 'supabase-spotify-oauth-v1',
  settings: 'supabase-spotify-settings-v1',
  activity: 'supabase-spotify-activity-v1',
  playback: 'supabase-spotify-owner-playback-v1',
} as const;

/** Installations agree on it with their backend. */
export const activityVersion = ({
  SPOTIFY_ACTIVITY_VERSION: agreed,
} = buildEnvironment): Rule<string> => (agreed ? oneOf(agreed) : text(1));

// oxlint-disable-next-line no-control-regex
const control = /[\u0000-\u001f\u007f]/;
/** Names of tracks, artists and albums. */
export const trackText = also(trimmed(1, 300), (words) => !control.test(words));

/** Times of what somebody listens to; a zone may be missing. */
export const activityTimestamp = both(text(0, undefined, /^\d{4}-\d{2}-\d{2}T/), dateTime);

/** A cover on the music service's own host, the only one from which they are loaded. */
export const artworkAddress = ({ SPOTIFY_IMAGE_ORIGIN: origin } = buildEnvironment): Rule<string> =>
  also(
    text(0, 512),
    (address) =>
      address.startsWith(`${origin}/image/`) &&
      /^[A-Za-z0-9]{1,200}$/.test(address.slice(`${origin}/image/`.length)),
  );

/** Where a track opens in the service's web player. */
export const trackPage = (id: string, { SPOTIFY_PLAYER_ORIGIN: origin } = buildEnvironment) =>
  `${origin}/track/${id}`;

export const spotifyActivityError = () =>
  Object.assign(new Error('Spotify temporaneamente non disponibile'), {
    status: 503,
    code: 'INVALID_SPOTIFY_ACTIVITY_RECEIPT',
  });

export const spotifyScopes = [
  'user-read-currently-playing',
  'user-read-playback-state',
  'user-read-recently-played',
  'user-top-read',
];

/**
 * Where a person goes to allow the link. An address that asked for more rights, or sent the answer
 * elsewhere, would give their account away.
 */
export function validateSpotifyAuthorizeUrl(address: unknown, settings = buildEnvironment): string {
  const { SPOTIFY_ACCOUNTS_ORIGIN, SPOTIFY_CLIENT_ID = null, SUPABASE_URL } = settings;
  const isRequest = exact({
    client_id: oneOf(SPOTIFY_CLIENT_ID),
    response_type: oneOf('code'),
    redirect_uri: oneOf(`${SUPABASE_URL}/functions/v1/spotify-oauth-callback`),
    scope: also(text(), (asked) => asked.split(' ').sort().join() === spotifyScopes.join()),
    state: text(43, 43, /^[A-Za-z0-9_-]+$/),
    show_dialog: oneOf('true'),
  });
  if (isSecureAddress(address) && address.length <= 4096) {
    const { origin, pathname, hash, searchParams } = new URL(address);
    const isPage = origin === SPOTIFY_ACCOUNTS_ORIGIN && pathname === '/authorize' && !hash;
    const isWhole = searchParams.size === 6 && isRequest(Object.fromEntries(searchParams));
    if (isPage && isWhole) return address;
  }
  throw createBackendError(503, 'INVALID_SPOTIFY_OAUTH_RECEIPT');
}
