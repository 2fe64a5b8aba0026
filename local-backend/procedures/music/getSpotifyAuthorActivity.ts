/*
 * Tells a viewer what a group of workers currently share from their music player. Each target is
 * answered in the order asked, with `null` where there is nothing to show.
 */
import { contextIdText, distinct, exact, list, oneOf } from '#core/data/exact.ts';
import { authorActivityReceipt } from '#features/music/adapter/activityReplies.records.ts';
import { spotifyContracts } from '#features/music/adapter/spotifyValues.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers, named } from '../../domain/contexts.ts';
import { sharedBy } from '../../domain/music/player.ts';
import { sightOf } from '../../domain/workers/sight.ts';

const target = exact({ context_type: oneOf('worker'), context_id: contextIdText });
/**
 * Takes 1 to 30 targets, and the same worker may not appear twice.
 */
const command = exact({
  ...actingMembers,
  targets: distinct(list(target, 30, 1), ({ context_id }) => context_id),
});

export default defineProcedure({
  name: 'get_spotify_author_activity',
  actor: 'context',
  accepts: command,
  check: authorActivityReceipt,
  handler(call) {
    const { db, now, context, payload } = call;
    /** Whose profile the viewer may not see looks like anybody who shares nothing. */
    function activityOf(workerId: string) {
      // The reply does not tell a hidden profile from a silent one, so nobody can learn from it
      // that the profile exists.
      if (!sightOf(db, context, workerId)) return null;
      const sql = 'SELECT account_id FROM worker WHERE id = ?';
      // Sharing is kept by account, so the worker's id has to be turned into its account's first.
      return sharedBy(call, db.get<{ account_id: string }>(sql, workerId)!.account_id);
    }
    return {
      ok: true as const,
      function_version: spotifyContracts.activity,
      ...named(context),
      server_time: now,
      authors: payload.targets.map((one) => ({ ...one, activity: activityOf(one.context_id) })),
    };
  },
});
