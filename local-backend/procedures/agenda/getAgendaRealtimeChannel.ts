/*
 * Answers which realtime channel carries the agenda of the acting context, whose id, not one from
 * the payload, is the key.
 */
import { exact } from '#core/data/exact.ts';
import agenda from '../../channels/agenda.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';

const question = exact(actingMembers);

export default defineProcedure({
  name: 'get_agenda_realtime_channel',
  actor: 'context',
  accepts: question,
  check: channelRule,
  handler: ({ context }) => channelReply(agenda, context.id),
});
