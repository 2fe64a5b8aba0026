import { defineChannel } from '../core/channel.ts';
import { contextsOf } from '../domain/contexts.ts';

/** Some conversation of one worker or company changed. Whoever listens here counts as online. */
export default defineChannel({
  name: 'quillorant-chat',
  event: 'chat_changed',
  mayHear: (db, account, contextId) =>
    contextsOf(db, account.id).some(({ id }) => id === contextId),
});
