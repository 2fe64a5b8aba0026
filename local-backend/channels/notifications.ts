import { defineChannel } from '../core/channel.ts';
import { noteAttendance } from '../domain/chat/presence.ts';
import { isOwnContext } from '../domain/contexts.ts';

/** The inbox of one worker or company changed. Whoever listens here counts as online. */
export default defineChannel({
  name: 'quillorant-notifications',
  event: 'notifications_changed',
  mayHear: isOwnContext,
  attended: noteAttendance,
});
