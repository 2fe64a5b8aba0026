/*
 * Reads and changes whether a context shows its music activity publicly. Both actions end in the
 * same reply, which reads the consent after any change. A change is accepted only from an owner or
 * administrator who saw the current consent and ownership.
 */
import { count, either, exact, flag, hash, oneOf } from '#core/data/exact.ts';
import { settingsReceipt } from '#features/music/adapter/linkReplies.records.ts';
import { spotifyContracts } from '#features/music/adapter/spotifyValues.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, named } from '../../domain/contexts.ts';
import { consentOf, ownershipOf } from '../../domain/music/link.ts';
import { share } from '../../domain/music/player.ts';
import { announceProfileChange } from '../../domain/workers/profiles.ts';

const command = either(
  exact({ action: oneOf('get'), ...actingMembers }),
  exact({
    action: oneOf('set_visibility'),
    ...actingMembers,
    public_enabled: flag,
    expected_revision: count,
    expected_ownership_version: hash,
  }),
);

export default defineProcedure({
  name: 'manage_spotify_settings',
  actor: 'context',
  accepts: command,
  // Any role may look at the settings; `can_manage_presentation` in the reply tells it whether it
  // may change them.
  anyRole: ({ action }) => action === 'get',
  check: settingsReceipt,
  handler(call) {
    const { db, account, context, payload } = call;
    const can_manage_presentation = context.role === 'owner' || context.role === 'admin';
    const ownership_version = ownershipOf(context);
    if (payload.action === 'set_visibility') {
      if (!can_manage_presentation) refuse(403, 'manager_required');
      const { revision } = consentOf(db, context.id);
      // Both must match: the revision catches another change of the consent, the ownership version
      // a change in who holds the context.
      const isAsRead =
        payload.expected_revision === revision &&
        payload.expected_ownership_version === ownership_version;
      if (!isAsRead) refuse(409, 'consent_changed');
      // `REPLACE` covers a first consent as well as a later one. A change made at revision 3
      // stores 4, so a second one still sending 3 gets a 409.
      db.run(
        'REPLACE INTO music_consent (id, public_enabled, revision) VALUES (?, ?, ?)',
        context.id,
        payload.public_enabled,
        revision + 1,
      );
      if (context.type === 'worker') {
        announceProfileChange(call, context.id);
        // Withdrawing consent also takes back what is being shared at that moment, instead of
        // leaving it up until the next update.
        if (!payload.public_enabled) share(call, account.id, null);
      }
    }
    return {
      ok: true as const,
      function_version: spotifyContracts.settings,
      ...named(context),
      settings: {
        ...named(context),
        ...consentOf(db, context.id),
        can_manage_presentation,
        ownership_version,
      },
    };
  },
});
