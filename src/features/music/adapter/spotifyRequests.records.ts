/*
 * Describes the commands that may be sent about Spotify, and refuses a malformed one with a 400
 * code before anything goes out. Each request names its backend function, the code of its refusal
 * and the parts it takes. `byAction` picks the parts by the command's `action`, so a change must
 * carry what was last read while a reading carries nothing more.
 */
import { actor } from '#backend/commandParts.records.ts';
import {
  always,
  byAction,
  check,
  edge,
  needed,
  type Operation,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import {
  contextIdText,
  count,
  distinct,
  exact,
  flag,
  hash,
  oneOf,
  uuid,
  wholeList,
} from '#core/data/exact.ts';

const accountFault = 'INVALID_SPOTIFY_OAUTH_COMMAND';
/**
 * The actor's parts come first in each account command, and all parts share one code.
 */
const account = (...parts: readonly Part[]) =>
  edge('spotify-account', accountFault, [...actor(accountFault), ...parts]);
/** Carried out only while the link and the rights are as they were read. */
const linkAsRead = [
  needed('expected_revision', count, accountFault),
  needed('expected_connection_version', hash, accountFault),
  needed('expected_ownership_version', hash, accountFault),
];

/** The personal link of an account. */
export const manageSpotifyAccount = byAction(
  {
    status: account(),
    begin: account(...linkAsRead, needed('return_mode', oneOf('web'), accountFault)),
    cancel: account(...linkAsRead, needed('attempt_id', uuid, accountFault)),
    disconnect: account(...linkAsRead),
  },
  accountFault,
);

const settingsFault = 'INVALID_SPOTIFY_SETTINGS_COMMAND';
const settings = (...parts: readonly Part[]) =>
  rpc('manage_spotify_settings', settingsFault, [...actor(settingsFault), ...parts]);

/** Whether one context shows its music to others. */
export const manageSpotifySettings = byAction(
  {
    get: settings(),
    set_visibility: settings(
      needed('public_enabled', flag, settingsFault),
      needed('expected_revision', count, settingsFault),
      needed('expected_ownership_version', hash, settingsFault),
    ),
  },
  settingsFault,
);

const activityFault = 'INVALID_SPOTIFY_ACTIVITY_COMMAND';
const viewer = actor(activityFault);
/** Only workers listen. */
const listener = [...viewer, check(({ context_type }) => context_type === 'worker', activityFault)];
/**
 * An empty list and a repeated id are refused. Ids alone are compared, as the type is the same
 * throughout. A repeated target could not be answered, since the reply must have as many rows as
 * targets and its authors must be distinct.
 */
const targets = distinct(
  wholeList(exact({ context_type: oneOf('worker'), context_id: contextIdText }), 30, 1),
  ({ context_id }) => context_id,
);

/**
 * Two requests go to the same function: reading the owner's playback adds an `action`, publishing
 * sends the context alone. Both need a worker, whereas `getAuthorActivity` takes any viewer, a
 * company included.
 */
export const spotifyActivityRequests = {
  getOwnerPlayback: edge('spotify-activity', activityFault, [
    always({ action: 'read_owner' }),
    ...listener,
  ]),
  publishCurrentActivity: edge('spotify-activity', activityFault, listener),
  getAuthorActivity: rpc('get_spotify_author_activity', activityFault, [
    ...viewer,
    needed('targets', targets, activityFault),
  ]),
} satisfies Record<string, Operation>;
