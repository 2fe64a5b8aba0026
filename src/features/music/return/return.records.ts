import {
  type Checked,
  contextIdText,
  exact,
  having,
  hash,
  integer,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  uuid,
} from '#core/data/exact.ts';
import { isUtcTimestamp } from '#core/data/time.ts';
import { spotifyContracts } from '../adapter/spotifyValues.records.ts';

export const spotifyReturnPath = '/auth/spotify';
const contract = oneOf(spotifyContracts.account);
const result = oneOf('success', 'denied', 'failed', 'expired', 'superseded');
const utc = isUtcTimestamp as Rule<string>;

/** How the music service sent the browser back; nulls when the address made no sense. */
export type SpotifyReturn = Readonly<
  | { callback: true; result: Checked<typeof result>; attempt_id: string }
  | { callback: true; result: null; attempt_id: null }
>;

export const isReadableReturn = exact({ callback: oneOf(true), result, attempt_id: uuid });

const scope = {
  provider: oneOf('supabase'),
  service_contract: contract,
  account_id: contextIdText,
  context_type: oneOf('worker', 'company'),
  context_id: contextIdText,
};

export const isSpotifyOAuthScope = having(scope);
export type SpotifyOAuthScope = Checked<typeof isSpotifyOAuthScope>;

/** What is noted before the browser leaves for the music service, so that its return is known. */
export const isSpotifyOAuthReturnRecord = exact({
  format: oneOf('spotify-oauth-return'),
  version: oneOf(1),
  ...scope,
  session_version: hash,
  ownership_version: hash,
  connection_version: hash,
  begin_revision: integer(1),
  attempt_id: uuid,
  expires_at: utc,
  flow_id: uuid,
  authorized_at_before: optional(nullable(utc)),
});
export type SpotifyOAuthReturnRecord = Checked<typeof isSpotifyOAuthReturnRecord>;

const receipt = {
  ok: oneOf(true),
  function_version: contract,
  can_manage_connection: oneOf(true),
  context_type: text(),
  context_id: text(),
  session_version: text(),
  ownership_version: text(),
};
const connection = { revision: integer(0), connection_version: text() };

/** The answer that began an authorisation which will come back to this page. */
export const isBeginReceipt = having({
  ...receipt,
  connection: having({
    ...connection,
    authorized_at: optional(nullable(text())),
    pending_attempt: having({
      id: text(),
      status: oneOf('pending', 'exchanging'),
      return_mode: oneOf('web'),
      expires_at: text(),
    }),
  }),
  oauth: having({ attempt_id: text(), return_mode: oneOf('web'), expires_at: text() }),
});

export const isStatusReceipt = having({
  ...receipt,
  connection: having({
    ...connection,
    status: text(),
    pending_attempt: nullable(having({ id: text() })),
    authorized_at: optional(nullable(text())),
  }),
});

const secretNames = new Set([
  'code',
  'state',
  'error',
  'error_description',
  'access_token',
  'refresh_token',
  'id_token',
  'token',
  'auth_url',
]);
const isSpotifyName = (name: string) => /^spotify_/i.test(name);
const isReturnName = (name: string) => isSpotifyName(name) || secretNames.has(name.toLowerCase());

/** Whether the address still shows anything that belongs to an authorisation. */
export function holdsReturnParameters({ search, hash }: { search: string; hash: string }): boolean {
  const names = [search, hash.slice(1)].flatMap((part) => [...new URLSearchParams(part).keys()]);
  return names.some(isReturnName);
}

function withoutReturnParameters(part: string): string {
  const parameters = new URLSearchParams(part);
  const found = [...parameters.keys()].filter(isReturnName);
  for (const name of found) parameters.delete(name);
  return found.length ? parameters.toString() : part;
}

/** Reads the return of the music service and clears the address of it; null on any other page. */
export function readSpotifyReturn(location: Location, history: History): SpotifyReturn | null {
  const { pathname, search, hash } = location;
  const parameters = new URLSearchParams(search);
  const names = [...parameters.keys()];
  const ownNames = names.filter(isSpotifyName);
  const onReturnPath = pathname === spotifyReturnPath;
  if (!onReturnPath && !ownNames.length) return null;

  const read = {
    callback: true,
    result: parameters.get('spotify_result'),
    attempt_id: parameters.get('spotify_attempt'),
  };
  const alone = ownNames.length === 2 && (!onReturnPath || names.length === 2);
  const malformed = Object.freeze({ callback: true, result: null, attempt_id: null });

  const query = onReturnPath ? '' : withoutReturnParameters(search.slice(1));
  const fragment = onReturnPath ? '' : withoutReturnParameters(hash.slice(1));
  const clean = `${pathname}${query && `?${query}`}${fragment && `#${fragment}`}`;
  try {
    history.replaceState(history.state, '', clean);
  } catch {
    return malformed;
  }
  return alone && isReadableReturn(read) ? Object.freeze(read) : malformed;
}
