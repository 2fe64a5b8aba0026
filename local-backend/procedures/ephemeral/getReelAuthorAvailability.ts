/*
 * Tells for each target whether the acting context can see at least one published reel of theirs.
 * Targets come back in the order asked, and one without reels looks the same as one whose reels
 * are hidden from the viewer.
 */
import { exact, list } from '#core/data/exact.ts';
import { availabilityReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { isVisible, viewerOf } from '../../domain/ephemeral/access.ts';

const question = exact({ ...actingMembers, targets: list(exact(actingMembers), 30, 1) });

const hasReel = `SELECT 1 FROM ephemeral_content
  WHERE author_id = ?5 AND kind = 'reel' AND state = 'published' AND ${isVisible}`;

export default defineProcedure({
  name: 'get_reel_author_availability',
  actor: 'context',
  accepts: question,
  check: availabilityReply,
  handler(call) {
    const { context_type, context_id, targets } = call.payload;
    // Only the target's id enters the query, as ?5 behind the four values of viewerOf; its type is
    // just handed back.
    const authors = targets.map((target) => ({
      ...target,
      has_visible_reels: call.db.get(hasReel, ...viewerOf(call), target.context_id) !== undefined,
    }));
    return { success: true as const, context_type, context_id, authors };
  },
});
