import { exact } from '#core/data/exact.ts';
import postActivity from '../../channels/postActivity.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';

export default defineProcedure({
  name: 'get_post_activity_realtime_channel',
  actor: 'context',
  accepts: exact(actingMembers),
  check: channelRule,
  handler: () => channelReply(postActivity),
});
