import { defineChannel } from '../core/channel.ts';
import { isOwnContext } from '../domain/contexts.ts';

/** The events or the weekly availability of one worker or company changed. */
export default defineChannel({
  name: 'quillorant-agenda',
  event: 'agenda_changed',
  mayHear: isOwnContext,
});
