/*
 * Hands a viewer the realtime channel of a worker's profile, provided that they may see the
 * profile itself.
 */
import { exact, oneOf, text } from '#core/data/exact.ts';
import workerProfile from '../../channels/workerProfile.ts';
import { channelReply, channelRule } from '../../core/channel.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { requireSight } from '../../domain/workers/sight.ts';
import { visitingMembers } from '../../domain/workers/targets.ts';

const asked = exact({
  ...visitingMembers,
  source_scope: oneOf('connections'),
  context_type: oneOf('worker'),
  context_id: text(1, 120),
});

export default defineProcedure({
  name: 'get_public_reference_realtime_channel',
  actor: 'viewer',
  accepts: asked,
  check: channelRule,
  handler({ db, context, payload }) {
    // Has to come before the reply. Its result is not used: it stops the call by throwing when the
    // viewer has no sight of this worker.
    requireSight(db, context, payload.context_id, payload.preview_as_visitor);
    return channelReply(workerProfile, payload.context_id);
  },
});
