/*
 * Publishes the track that a worker is playing, or tells its owner what the player is doing. Both
 * requests need a worker context and a connected link, and both start from `playerOf`. Only
 * publishing asks for the worker's public consent. `publication` reads the stored share, so it
 * must run after `share` has changed it.
 */
import { either, exact, oneOf, optional } from '#core/data/exact.ts';
import {
  activityLifeMs,
  ownerPlayback,
  publishReceipt,
  type SpotifyOwnerPlayback,
  type SpotifyPublishReceipt,
} from '#features/music/adapter/activityReplies.records.ts';
import { spotifyContracts } from '#features/music/adapter/spotifyValues.records.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { actingMembers } from '../domain/contexts.ts';
import { connectionOf, consentOf, versionsOf } from '../domain/music/link.ts';
import { describe, playerOf, share, sharedBy } from '../domain/music/player.ts';

/** Without an action, the track that plays is shared. */
const command = exact({ ...actingMembers, action: optional(oneOf('read_owner')) });
const reply = either(ownerPlayback, publishReceipt);

export default defineFunction({
  name: 'spotify-activity',
  actor: 'context',
  accepts: command,
  check: reply,
  handler(call): SpotifyOwnerPlayback | SpotifyPublishReceipt {
    const { db, now, origin, account, context, payload } = call;
    if (context.type !== 'worker') refuse(403, 'worker_required');
    const link = connectionOf(call, account.id);
    if (link.status !== 'connected') refuse(403, 'not_linked');
    const { mode, track, positionMs, hasShareChanged } = playerOf(call, account.id);
    const about = { ok: true, context_type: 'worker', context_id: context.id } as const;

    function publication(): SpotifyPublishReceipt {
      const activity = sharedBy(call, account.id);
      const status = activity ? 'published' : 'unavailable';
      return { ...about, function_version: spotifyContracts.activity, status, activity };
    }

    if (!payload.action) {
      if (!consentOf(db, context.id).public_enabled) refuse(403, 'consent_required');
      // Any mode other than `playing` shares null, so a paused track is not put on show.
      share(call, account.id, mode === 'playing' ? track : null);
      return publication();
    }

    // The mark is cleared once it is about to be told, so that a change is reported a single time.
    // The reply below uses the value read before.
    if (hasShareChanged) db.update('music_player', account.id, { share_changed: false });
    // A paused track still counts for the owner, though it is never published.
    const isHeard = mode === 'playing' || mode === 'paused';
    // The player's position runs on across tracks, so the start of the current one is taken off:
    // at 250,000 ms, a track that starts at 200,000 ms has played for 50,000 ms.
    return {
      ...about,
      function_version: spotifyContracts.playback,
      ...versionsOf(call),
      connection_version: link.connection_version,
      status: isHeard ? mode : 'unavailable',
      track: isHeard
        ? {
            id: track.id,
            ...describe(track, origin),
            album: track.album,
            duration_ms: track.durationMs,
            progress_ms: positionMs - track.startMs,
            artwork_url: `${origin}/image/${track.id}`,
          }
        : null,
      observed_at: now,
      expires_at: new Date(Date.parse(now) + activityLifeMs).toISOString(),
      // Whenever it is told, the client reads all authors again.
      shared_activity: hasShareChanged ? publication() : null,
    };
  },
});
