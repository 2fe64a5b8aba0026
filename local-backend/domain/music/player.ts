/*
 * Computes where a simulated player stands and keeps the one track that an account shares. The
 * position is not stored as it moves: `playerOf` adds the time since the last change to the saved
 * position. A share ends by its age when `sharedBy` reads it, though its row may remain.
 */
import {
  activityLifeMs,
  type SpotifySharedActivity,
} from '#features/music/adapter/activityReplies.records.ts';
import postActivity from '../../channels/postActivity.ts';
import type { Tools } from '../../core/tools.ts';
import { findTrack, playlistMs, type Track, tracks } from './catalogue.ts';

export const playerCookie = 'demo_listener';
export const playerModes = ['playing', 'paused', 'stopped', 'private'] as const;

interface PlayerRow {
  mode: (typeof playerModes)[number];
  position_ms: number;
  changed_at: string;
  share_changed: number;
}

/** Where the player of a linked account is by now. */
export function playerOf({ db, now }: Tools, accountId: string) {
  // The account must already have a player row.
  const row = db.get<PlayerRow>('SELECT * FROM music_player WHERE id = ?', accountId)!;
  const isRunning = row.mode === 'playing' || row.mode === 'private';
  // A private player runs on like a playing one. A change stamped later than `now` counts as no
  // time played.
  const played = isRunning ? Math.max(0, Date.parse(now) - Date.parse(row.changed_at)) : 0;
  // Wraps at the end of the playlist: 1200000 ms saved plus 100000 played gives 18000, back in the
  // first track.
  const positionMs = (row.position_ms + played) % playlistMs;
  // Relies on tracks being ordered by `startMs` from 0, so some track always matches.
  const track = tracks.findLast(({ startMs }) => startMs <= positionMs)!;
  return { mode: row.mode, track, positionMs, hasShareChanged: row.share_changed === 1 };
}

export const describe = ({ id, name, artist }: Track, origin: string) => ({
  name,
  artist,
  spotify_url: `${origin}/track/${id}`,
});

export function sharedBy(tools: Tools, accountId: string): SpotifySharedActivity | null {
  const share = tools.db.get<{ track_id: string; observed_at: string }>(
    'SELECT track_id, observed_at FROM music_share WHERE id = ?',
    accountId,
  );
  if (!share) return null;
  const expires_at = new Date(Date.parse(share.observed_at) + activityLifeMs).toISOString();
  if (expires_at <= tools.now) return null;
  return { ...share, ...describe(findTrack(share.track_id)!, tools.origin), expires_at };
}

/** Shows a track to everybody, or with null takes back the one that is shown. */
export function share(tools: Tools, accountId: string, track: Track | null): void {
  const { db, now, hint } = tools;
  // Must be asked before the delete. Withdrawing a share that had already expired removes its row
  // but flags and announces nothing.
  const wasShown = sharedBy(tools, accountId) !== null;
  db.run('DELETE FROM music_share WHERE id = ?', accountId);
  if (track) db.insert('music_share', { id: accountId, track_id: track.id, observed_at: now });
  else if (!wasShown) return;
  db.update('music_player', accountId, { share_changed: true });
  // A new track is read in place; a withdrawn one must go before any read.
  hint(postActivity, undefined, {
    domain: track ? 'spotify_activity_refresh' : 'spotify_activity',
  });
}
