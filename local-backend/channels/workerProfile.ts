import { defineChannel } from '../core/channel.ts';
import { contextsOf } from '../domain/contexts.ts';
import { sightOf } from '../domain/workers/sight.ts';

/** Something on a worker's page changed: the profile, its audiences or its references. */
export default defineChannel({
  name: 'quillorant-reference-profile',
  event: 'reference_profile_changed',
  mayHear: (db, account, workerId) =>
    contextsOf(db, account.id).some((viewer) => sightOf(db, viewer, workerId) !== null),
});
