/*
 * Checks replies about the Spotify link and about the consent to show music, first for their shape
 * and then as answers to the command that was sent. A reply to a change must show the next state:
 * a moved revision, the expected owner and the outcome the action asked for. A mere reading needs
 * little beyond the right context. The activity replies borrow `contextMembers` and `unwrapped`
 * from here.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  checkReply,
  contextIdText,
  contextType,
  count,
  exact,
  flag,
  hash,
  ifGiven,
  nullable,
  oneOf,
  type Rule,
  text,
  uuid,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { dayMs, isUtcTimestamp } from '#core/data/time.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { spotifyContracts, validateSpotifyAuthorizeUrl } from './spotifyValues.records.ts';

export const contextMembers = { context_type: contextType, context_id: contextIdText };
/**
 * A reply may come inside a `data` member or bare. When `data` is null or absent the record itself
 * is taken, and the rule then judges that.
 */
export const unwrapped = (reply: unknown) => (isRecord(reply) ? (reply.data ?? reply) : reply);

export const authorizationLifeMs = 180 * dayMs;

const utc = isUtcTimestamp as Rule<string>;
const attempt = { expires_at: utc, return_mode: oneOf('web') };

/**
 * Except when disconnected, a link needs both times, exactly 180 days apart. A missing one is
 * parsed as an empty text, which gives NaN, and NaN equals nothing, so the reply is refused.
 */
const connection = also(
  exact({
    status: oneOf('disconnected', 'connected', 'reauthorization_required'),
    revision: count,
    connection_version: hash,
    authorized_at: nullable(utc),
    reauthorize_after: nullable(utc),
    pending_attempt: nullable(
      exact({ id: uuid, status: oneOf('pending', 'exchanging'), ...attempt }),
    ),
  }),
  ({ status, authorized_at: from, reauthorize_after: until }) =>
    status === 'disconnected'
      ? from === null && until === null
      : Date.parse(until ?? '') - Date.parse(from ?? '') === authorizationLifeMs,
);
export type SpotifyConnection = Checked<typeof connection>;

export const oauthReceipt = also(
  exact({
    ok: oneOf(true),
    function_version: oneOf(spotifyContracts.account),
    ...contextMembers,
    ownership_version: hash,
    session_version: hash,
    can_manage_connection: flag,
    connection: nullable(connection),
    oauth: ifGiven(exact({ attempt_id: uuid, auth_url: text(), ...attempt })),
  }),
  (reply) => reply.can_manage_connection === (reply.connection !== null),
);
export type SpotifyOAuthReceipt = Checked<typeof oauthReceipt>;

export interface LinkCommand extends ProfileTarget {
  action: 'status' | 'begin' | 'cancel' | 'disconnect';
  expected_revision?: number;
  expected_connection_version?: string;
  expected_ownership_version?: string;
}

/**
 * An `oauth` part must be there for `begin` and for no other action. A change sent with revision 4
 * is answered by revision 5 and a new connection version; without an expected revision NaN stands
 * in and nothing matches.
 */
function answersLinkCommand(reply: SpotifyOAuthReceipt, command: LinkCommand): boolean {
  const { connection: link, oauth } = reply;
  const { action, expected_revision: revision = Number.NaN } = command;
  if (!isSameContext(reply, command) || Boolean(oauth) !== (action === 'begin')) return false;
  if (action === 'status') return true;
  const isNext =
    link?.revision === revision + 1 &&
    reply.ownership_version === command.expected_ownership_version &&
    link.connection_version !== command.expected_connection_version;
  if (!isNext) return false;
  const pending = link.pending_attempt;
  // Cancelling leaves the link in whatever status it had, while disconnecting must also end it.
  // Neither may leave an attempt pending.
  if (!oauth) return pending === null && (action === 'cancel' || link.status === 'disconnected');
  return (
    pending?.status === 'pending' &&
    pending.id === oauth.attempt_id &&
    pending.expires_at === oauth.expires_at
  );
}

/**
 * Shape comes before meaning, as `answersLinkCommand` reads members unchecked. The address is
 * tested last, before the caller can get hold of it, and `validateSpotifyAuthorizeUrl` throws if
 * it does not fit.
 */
export function validateSpotifyOAuthReceipt(data: unknown, command: LinkCommand) {
  const code = 'INVALID_SPOTIFY_OAUTH_RECEIPT';
  const reply = checkReply(oauthReceipt, unwrapped(data), code);
  if (!answersLinkCommand(reply, command)) throw createBackendError(503, code);
  if (reply.oauth) validateSpotifyAuthorizeUrl(reply.oauth.auth_url);
  return reply;
}

export const settingsReceipt = exact({
  ok: oneOf(true),
  function_version: oneOf(spotifyContracts.settings),
  ...contextMembers,
  settings: exact({
    ...contextMembers,
    public_enabled: flag,
    revision: count,
    can_manage_presentation: flag,
    ownership_version: hash,
  }),
});
export type SpotifySettingsReceipt = Checked<typeof settingsReceipt>;
export type SpotifySettings = SpotifySettingsReceipt['settings'];

export interface ConsentCommand extends ProfileTarget {
  action: 'get' | 'set_visibility';
  public_enabled?: boolean;
  expected_revision?: number;
  expected_ownership_version?: string;
}

/**
 * Sent with revision 3, a change may come back as 4, or as 3 if nothing changed. Sent with 0 it
 * must come back as 1, because `before || 1` turns the zero into 1 as well.
 */
function answersConsentCommand(settings: SpotifySettings, command: ConsentCommand): boolean {
  if (command.action === 'get') return true;
  const { expected_revision: before = Number.NaN } = command;
  return (
    settings.can_manage_presentation &&
    settings.public_enabled === command.public_enabled &&
    settings.ownership_version === command.expected_ownership_version &&
    // A choice that changes nothing may keep its revision, once there is one.
    [before + 1, before || 1].includes(settings.revision)
  );
}

export function validateSpotifySettingsReceipt(data: unknown, command: ConsentCommand) {
  const answer = also(
    settingsReceipt,
    (reply) =>
      isSameContext(reply, command) &&
      isSameContext(reply.settings, command) &&
      answersConsentCommand(reply.settings, command),
  );
  return checkReply(answer, unwrapped(data), 'INVALID_SPOTIFY_SETTINGS_RECEIPT');
}
