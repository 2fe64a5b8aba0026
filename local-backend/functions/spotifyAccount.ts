/*
 * Shows and changes the link between an account and Spotify. Any role may ask for the status, but
 * only the owner is shown the connection or may change it. A change must repeat the revision,
 * connection version and ownership version from the receipt it was based on. The link then gets a
 * new revision and connection version before the work of the single action is done, and the
 * receipt is read again at the end.
 */
import { count, either, exact, hash, oneOf, uuid } from '#core/data/exact.ts';
import { oauthReceipt } from '#features/music/adapter/linkReplies.records.ts';
import { spotifyContracts, spotifyScopes } from '#features/music/adapter/spotifyValues.records.ts';
import { day, minute } from '../core/clock.ts';
import { defineFunction } from '../core/procedure.ts';
import { localMusicClientId } from '../core/project.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf, newSecret } from '../core/signing.ts';
import { newId, type Tools } from '../core/tools.ts';
import { actingMembers, named } from '../domain/contexts.ts';
import { callbackPath, connectionOf, versionsOf } from '../domain/music/link.ts';
import { share } from '../domain/music/player.ts';

const asRead = {
  ...actingMembers,
  expected_revision: count,
  expected_connection_version: hash,
  expected_ownership_version: hash,
};
const command = either(
  either(
    exact({ action: oneOf('status'), ...actingMembers }),
    exact({ action: oneOf('begin'), ...asRead, return_mode: oneOf('web') }),
  ),
  either(
    exact({ action: oneOf('cancel'), ...asRead, attempt_id: uuid }),
    exact({ action: oneOf('disconnect'), ...asRead }),
  ),
);

/** Clients refuse an attempt that ends more than ten minutes ahead by their own clock. */
const attemptLifeMs = 9 * minute;

/**
 * Expects the link's row to exist, and to have been written already: the write in the handler
 * clears `attempt_id`, which is set here.
 */
function begin({ db, clock, origin }: Tools, account_id: string) {
  const [id, state, expires_at] = [newId(), newSecret(), clock.after(attemptLifeMs)];
  // Attempts are kept for a day after they end: one that ended at noon goes with the first `begin`
  // after noon on the next day.
  db.run('DELETE FROM music_attempt WHERE expires_at < ?', clock.after(-day));
  // Only the digest of the state is stored. The state itself leaves in the address, so whoever
  // checks it on return has to digest it again.
  db.insert('music_attempt', { id, account_id, state_digest: digestOf(state), expires_at });
  db.update('music_link', account_id, { attempt_id: id });
  // `URLSearchParams` escapes the values; the scopes are joined by spaces, as OAuth expects.
  const query = new URLSearchParams({
    client_id: localMusicClientId,
    response_type: 'code',
    redirect_uri: origin + callbackPath,
    scope: spotifyScopes.join(' '),
    state,
    show_dialog: 'true',
  });
  const auth_url = `${origin}/authorize?${query}`;
  return { attempt_id: id, auth_url, expires_at, return_mode: 'web' as const };
}

export default defineFunction({
  name: 'spotify-account',
  actor: 'context',
  accepts: command,
  // The other actions leave this false, and the handler asks for the owner besides.
  anyRole: ({ action }) => action === 'status',
  check: oauthReceipt,
  handler(call) {
    const { db, account, context, payload } = call;
    const isOwner = context.role === 'owner';
    // A function, so that the reply after a change shows the versions and the connection as they
    // have become.
    const receipt = () => ({
      ok: true as const,
      function_version: spotifyContracts.account,
      ...named(context),
      ...versionsOf(call),
      can_manage_connection: isOwner,
      connection: isOwner ? connectionOf(call, account.id) : null,
    });
    const before = receipt();
    if (payload.action === 'status') return before;

    // The connection is null for everyone but the owner, so this line is also the check of the
    // role.
    const link = before.connection ?? refuse(403, 'owner_required');
    const isAsRead =
      payload.expected_revision === link.revision &&
      payload.expected_connection_version === link.connection_version &&
      payload.expected_ownership_version === before.ownership_version;
    if (!isAsRead) refuse(409, 'link_changed');
    // One statement serves both the first link and later ones. Revision 4 becomes 5, the
    // connection version becomes the digest of a new secret, and a pending attempt is dropped
    // whichever action runs. A second command with the old values then fails the comparison above.
    db.run(
      `INSERT INTO music_link (id, revision, connection_version) VALUES (?1, ?2, ?3)
       ON CONFLICT DO UPDATE SET revision = ?2, connection_version = ?3, attempt_id = NULL`,
      account.id,
      link.revision + 1,
      digestOf(newSecret()),
    );
    if (payload.action === 'begin') {
      const oauth = begin(call, account.id);
      return { ...receipt(), oauth };
    }
    // The share is ended before the player's row is deleted. For `cancel`, `link` still holds the
    // attempt that was pending before the write above cleared it, so the comparison is with that
    // one.
    if (payload.action === 'disconnect') {
      share(call, account.id, null);
      db.run('DELETE FROM music_player WHERE id = ?', account.id);
      db.update('music_link', account.id, { authorized_at: null });
    } else if (payload.attempt_id !== link.pending_attempt?.id) refuse(409, 'attempt_ended');
    return receipt();
  },
});
