/*
 * Judges the answer to a music consent against the stored attempt and sends the browser back to
 * the app with the result and the attempt's id. A superseded attempt leaves the database alone;
 * the other results detach the attempt from the link, and success also stamps the link and gives
 * this browser a new player key.
 */
import { spotifyReturnPath } from '#features/music/return/return.records.ts';
import { definePage, redirect } from '../core/plainPage.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf, newSecret } from '../core/signing.ts';
import { type Attempt, attemptOf, callbackPath } from '../domain/music/link.ts';
import { playerCookie } from '../domain/music/player.ts';

/**
 * The first match wins: a replaced attempt is `superseded` even if it has expired too, and one
 * that expires exactly at `now` is already late.
 */
function resultOf(attempt: Attempt, query: URLSearchParams, now: string) {
  if (!attempt.is_open) return 'superseded';
  if (attempt.expires_at <= now) return 'expired';
  if (query.get('error') === 'access_denied') return 'denied';
  return digestOf(query.get('code') ?? '') === attempt.code_digest ? 'success' : 'failed';
}

/** Where the music service sends its answer. */
export default definePage({
  path: callbackPath,
  handler({ db, query, now, origin }) {
    const attempt = attemptOf(db, query) ?? refuse(404, 'unknown_authorization');
    const result = resultOf(attempt, query, now);
    const outcome = new URLSearchParams({ spotify_result: result, spotify_attempt: attempt.id });
    const back = redirect(`${origin}${spotifyReturnPath}?${outcome}`);
    if (result === 'superseded') return back;

    // The version stays as `begin` set it: by that the client knows the return as its own.
    const { account_id: id } = attempt;
    db.run('UPDATE music_link SET revision = revision + 1, attempt_id = NULL WHERE id = ?', id);
    if (result !== 'success') return back;

    const key = newSecret();
    db.update('music_link', id, { authorized_at: now });
    // Linking again replaces the key digest alone, so mode and position survive while a cookie
    // from an earlier link stops matching.
    db.run(
      `INSERT INTO music_player (id, key_digest, mode, position_ms, changed_at)
       VALUES (?1, ?2, 'playing', 0, ?3) ON CONFLICT DO UPDATE SET key_digest = ?2`,
      id,
      digestOf(key),
      now,
    );
    const rules = 'Path=/track/; Max-Age=15552000; HttpOnly; SameSite=Lax';
    back.headers.set('set-cookie', `${playerCookie}=${key}; ${rules}`);
    return back;
  },
});
