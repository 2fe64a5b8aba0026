import { defineChannel } from '../core/channel.ts';

/** Something happened to some post: every feed on screen is read again. It says no more than that. */
export default defineChannel({
  name: 'quillorant-post-activity',
  event: 'post_activity_changed',
  mayHear: () => true,
});
