import { digestOf, newSecret } from '../core/signing.ts';
import { defineSeed } from './world.ts';

/** Their playlists never end. Marco also agreed that others see what he listens to. */
export default defineSeed(({ backend, daysAgo, through }) => {
  daysAgo(12, '21:15');
  const [giulia, marco] = [through('giulia'), through('marco')];
  // Linking takes a browser, so no command does it.
  backend.command(({ db, now }) => {
    for (const { accountId: id } of [giulia, marco]) {
      const connection_version = digestOf(newSecret());
      db.insert('music_link', { id, revision: 2, connection_version, authorized_at: now });
      db.insert('music_player', { id, mode: 'playing', position_ms: 0, changed_at: now });
    }
    db.insert('music_consent', { id: marco.id, public_enabled: true, revision: 1 });
  });
});
