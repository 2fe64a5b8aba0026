/*
 * Answers an account with the channel on which post activity is announced, once the context named
 * in the request has been checked.
 */
import { exact } from '#core/data/exact.ts';
import postActivity from '../../channels/postActivity.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers, administeringContext } from '../../domain/contexts.ts';

const command = exact(actingMembers);

export default defineProcedure({
  name: 'get_post_activity_realtime_channel',
  actor: 'account',
  accepts: command,
  check: channelRule,
  // The result of the context check is not used, so only an error thrown there keeps the channel
  // from being returned.
  handler({ db, account, payload }) {
    // Moderators hear it too.
    administeringContext(db, account, payload);
    return channelReply(postActivity);
  },
});
