import { defineChannel } from '../core/channel.ts';
import { contextsOf } from '../domain/contexts.ts';

/** The inbox of one worker or company changed. */
export default defineChannel({
  name: 'quillorant-notifications',
  event: 'notifications_changed',
  mayHear: (db, account, contextId) =>
    contextsOf(db, account.id).some(({ id }) => id === contextId),
});
