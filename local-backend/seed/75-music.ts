import { digestOf, newSecret } from '../core/signing.ts';
import { defineSeed } from './world.ts';

/** Marco has linked his account and agreed; his playlist never ends. */
export default defineSeed(({ backend, daysAgo, through }) => {
  daysAgo(12, '21:15');
  const { accountId: id, id: workerId } = through('marco');
  // Linking takes a browser, so no command does it.
  backend.command(({ db, now }) => {
    const connection_version = digestOf(newSecret());
    db.insert('music_link', { id, revision: 2, connection_version, authorized_at: now });
    db.insert('music_player', { id, mode: 'playing', position_ms: 0, changed_at: now });
    db.insert('music_consent', { id: workerId, public_enabled: true, revision: 1 });
  });
});
