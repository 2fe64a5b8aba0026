import { digest, newSecret } from '../domain/music/link.ts';
import { defineSeed } from './world.ts';

/** Marco has linked his account and agreed; his playlist never ends. */
export default defineSeed(({ as, backend, daysAgo }) => {
  daysAgo(12, '21:15');
  const { accountId: id } = as('marco');
  // Linking takes a browser, so no command does it.
  backend.command(({ db, now }) => {
    const worker = db.get<{ id: string }>('SELECT id FROM worker WHERE account_id = ?', id)!;
    const connection_version = digest(newSecret());
    db.insert('music_link', { id, revision: 2, connection_version, authorized_at: now });
    db.insert('music_player', { id, mode: 'playing', position_ms: 0, changed_at: now });
    db.insert('music_consent', { id: worker.id, public_enabled: true, revision: 1 });
  });
});
