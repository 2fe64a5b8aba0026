import { defineChannel } from '../core/channel.ts';
import { isOwnContext } from '../domain/contexts.ts';

/** Some conversation of one worker or company changed. */
export default defineChannel({
  name: 'quillorant-chat',
  event: 'chat_changed',
  mayHear: isOwnContext,
});
