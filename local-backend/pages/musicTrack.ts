/*
 * Renders a track's page and, for a linked browser, the player that goes with it. The key in the
 * cookie is hashed and matched to a `music_player` row; without a match the page still shows, but
 * a POST is refused with 403. An accepted POST stores mode and position, then redirects to the
 * same track, so that a reload repeats no command.
 */
import { html, page } from '../core/page.ts';
import { definePage, redirect } from '../core/plainPage.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import { findTrack, tracks } from '../domain/music/catalogue.ts';
import { playerCookie, playerModes, playerOf, share } from '../domain/music/player.ts';

const texts = {
  playing: { command: 'Riproduci', state: 'In riproduzione' },
  paused: { command: 'Metti in pausa', state: 'In pausa' },
  stopped: { command: 'Ferma', state: 'Fermato' },
  private: { command: 'Ascolta in privato', state: 'In sessione privata' },
};

/**
 * The track named here is the player's own, which may differ from the one whose page is open.
 */
const controls = ({ mode, track }: ReturnType<typeof playerOf>) =>
  html`<p role="status">${texts[mode].state}: <strong>${track.name}</strong></p>
    <form method="post">
      ${playerModes.map((to) => html`<button name="mode" value="${to}">${texts[to].command}</button>`)}
    </form>`;

/** The music service's player. Only the browser that linked an account can work it. */
export default definePage({
  path: '/track/',
  handler(call) {
    const { db, now, origin, rest, form, cookies } = call;
    const track = findTrack(rest) ?? refuse(404, 'unknown_track');
    const listener = db.get<{ id: string }>(
      'SELECT id FROM music_player WHERE key_digest = ?',
      digestOf(cookies.get(playerCookie) ?? ''),
    );
    const player = listener && playerOf(call, listener.id);

    if (call.method === 'POST') {
      if (!listener || !player) return refuse(403, 'not_linked');
      const mode =
        playerModes.find((one) => one === form.get('mode')) ?? refuse(400, 'unknown_mode');
      // Pausing or stopping keeps the player's position whichever page is open, and so does a
      // command on the current track's page. Playing or going private from another track's page
      // jumps to that track: with `startMs` at 180000, `playing` stores 180000, while `paused`
      // leaves the old position. The tracks are compared by identity, so both must be the
      // catalogue's own objects.
      const goesOn = player.track === track || mode === 'paused' || mode === 'stopped';
      const position_ms = goesOn ? player.positionMs : track.startMs;
      db.update('music_player', listener.id, { mode, position_ms, changed_at: now });
      if (mode === 'private') share(call, listener.id, null);
      return redirect(`${origin}/track/${track.id}`);
    }

    const others = tracks.filter((other) => other !== track);
    return page(
      track.name,
      html`<p>${track.artist} · ${track.album}</p>
        <img src="/image/${track.id}" alt="" width="160" height="160" />
        <p class="note"><strong>Dimostrazione.</strong> Il brano è inventato e non ha suono.</p>
        ${player ? controls(player) : html`<p>Per usare il lettore, autorizza Spotify in Quillorant da questo browser.</p>`}
        <h2>Altri brani</h2>
        <ul>
          ${others.map(({ id, name, artist }) => html`<li><a href="/track/${id}">${name}</a> · ${artist}</li>`)}
        </ul>`,
    );
  },
});
