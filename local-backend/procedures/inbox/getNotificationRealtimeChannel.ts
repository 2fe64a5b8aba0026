/*
 * Answers the acting context with its channel on notifications, keyed by context.id, the same pair
 * that manageNotificationInbox hints after a change.
 */
import { exact } from '#core/data/exact.ts';
import notifications from '../../channels/notifications.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';

export default defineProcedure({
  name: 'get_notification_realtime_channel',
  actor: 'context',
  accepts: exact(actingMembers),
  check: channelRule,
  handler: ({ context }) => channelReply(notifications, context.id),
});
