/*
 * Decides whether a backend reply about somebody's music may be used, and throws one shared error
 * when it may not. The rules check the members and how they fit together, such as a status with
 * its track. `checked` then joins such a rule with a comparison of contexts and a last test on
 * addresses or targets. The exported validators differ in the rule and the test they hand to it.
 */
import {
  also,
  type Checked,
  contextIdText,
  distinct,
  hash,
  having,
  integer,
  nullable,
  oneOf,
  readReply,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import { contextMembers, unwrapped } from './linkReplies.records.ts';
import {
  activityTimestamp,
  activityVersion,
  artworkAddress,
  spotifyActivityError,
  spotifyContracts,
  trackPage,
  trackText,
} from './spotifyValues.records.ts';

/** What is read of somebody's music is shown no longer than this. */
export const activityLifeMs = 60_000;

const trackId = text(22, 22, /^[A-Za-z0-9]+$/);
const named = { name: trackText, artist: trackText, spotify_url: text() };
const period = { observed_at: activityTimestamp, expires_at: activityTimestamp };
const between = (from: string, until: string) => Date.parse(until) - Date.parse(from);

/**
 * The life must be above zero and at most twice `activityLifeMs`. Observed at 10:00:00, a track
 * may expire at 10:02:00, which is 120000 ms, but not at 10:02:01 or at 10:00:00 itself.
 */
const sharedActivity = also(having({ track_id: trackId, ...named, ...period }), (activity) => {
  const life = between(activity.observed_at, activity.expires_at);
  return life > 0 && life <= 2 * activityLifeMs;
});
export type SpotifySharedActivity = Checked<typeof sharedActivity>;

const receipt = {
  ok: oneOf(true),
  function_version: activityVersion(),
  ...contextMembers,
};

export const publishReceipt = also(
  having({
    ...receipt,
    status: oneOf('published', 'unavailable'),
    activity: nullable(sharedActivity),
  }),
  ({ status, activity }) => (status === 'published') === (activity !== null),
);
export type SpotifyPublishReceipt = Checked<typeof publishReceipt>;

const worker = { context_type: oneOf('worker'), context_id: contextIdText };
const author = having({ ...worker, activity: nullable(sharedActivity) });

/**
 * Times are weighed against the reply's own `server_time`, so the device clock plays no part. An
 * activity may be observed up to 1000 ms after that time and must expire later than it; an author
 * without one passes.
 */
export const authorActivityReceipt = also(
  having({
    ...receipt,
    server_time: activityTimestamp,
    authors: distinct(wholeList(author), ({ context_id }) => context_id),
  }),
  ({ authors, server_time: now }) =>
    authors.every(
      ({ activity }) =>
        !activity ||
        (between(now, activity.observed_at) <= 1000 && between(now, activity.expires_at) > 0),
    ),
);

const playbackTrack = also(
  having({
    id: trackId,
    ...named,
    album: nullable(trackText),
    duration_ms: integer(1, dayMs),
    progress_ms: integer(0),
    artwork_url: nullable(text()),
  }),
  (track) => track.progress_ms <= track.duration_ms,
);

/**
 * A track is missing exactly when the status is unavailable, so a paused reply still has one. The
 * period must be 60000 ms to the millisecond.
 */
export const ownerPlayback = also(
  having({
    ok: oneOf(true),
    function_version: oneOf(spotifyContracts.playback),
    ...worker,
    ownership_version: hash,
    session_version: hash,
    connection_version: hash,
    status: oneOf('playing', 'paused', 'unavailable'),
    track: nullable(playbackTrack),
    ...period,
    shared_activity: nullable(publishReceipt),
  }),
  ({ status, track, observed_at, expires_at }) =>
    (status === 'unavailable') === (track === null) &&
    between(observed_at, expires_at) === activityLifeMs,
);
export type SpotifyOwnerPlayback = Checked<typeof ownerPlayback>;

/* The rules above know no host. Whatever is linked or loaded must lie on the music service's own. */

const isPageOf = (id: string, address: string) =>
  address === trackPage(id) && isSecureAddress(address);
const leadsToPlayer = ({ activity }: { activity: SpotifySharedActivity | null }) =>
  !activity || isPageOf(activity.track_id, activity.spotify_url);
const isCover = (address: string | null) =>
  address === null || (isSecureAddress(address) && artworkAddress()(address));

/**
 * The test runs last because it reads members that the rule has to confirm first.
 */
function checked<T extends ProfileTarget>(
  rule: Rule<T>,
  data: unknown,
  command: ProfileTarget,
  test: (reply: T) => boolean,
): T {
  const reply = readReply(rule, unwrapped(data));
  if (reply && isSameContext(reply, command) && test(reply)) return reply;
  throw spotifyActivityError();
}

export const validateSpotifyPublishReceipt = (data: unknown, command: ProfileTarget) =>
  checked(publishReceipt, data, command, leadsToPlayer);

/**
 * Equal length, distinct authors and membership in `targets` together mean one row for each
 * target. Asked for w1 and w2, a reply with w1 alone fails on length, and one with w1 and w3 on
 * membership. The order of rows is free.
 */
export const validateSpotifyAuthorActivityReceipt = (
  data: unknown,
  { targets, ...viewer }: ProfileTarget & { targets: readonly ProfileTarget[] },
) =>
  checked(
    authorActivityReceipt,
    data,
    viewer,
    ({ authors }) =>
      authors.length === targets.length &&
      authors.every((row) => leadsToPlayer(row) && targets.some((one) => isSameContext(one, row))),
  );

/**
 * The nested publish receipt has passed its rule but not `checked`, so its context and track page
 * are compared here.
 */
export const validateSpotifyOwnerPlayback = (data: unknown, command: ProfileTarget) =>
  checked(
    ownerPlayback,
    data,
    command,
    ({ track, shared_activity: shared }) =>
      (!track || (isPageOf(track.id, track.spotify_url) && isCover(track.artwork_url))) &&
      (!shared || (isSameContext(shared, command) && leadsToPlayer(shared))),
  );
