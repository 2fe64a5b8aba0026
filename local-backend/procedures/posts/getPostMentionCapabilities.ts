/*
 * Tells a client under which terms the acting context may mention others in posts: a fixed answer,
 * with at most 20 mentions, in which only the context's type and id vary.
 */
import { exact } from '#core/data/exact.ts';
import { mentionCapabilities } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';

export default defineProcedure({
  name: 'get_post_mention_capabilities',
  actor: 'context',
  accepts: exact(actingMembers),
  check: mentionCapabilities,
  handler: ({ context }) => ({
    ok: true as const,
    version: 'post-mentions-v1' as const,
    post_mentions: true as const,
    context_type: context.type,
    context_id: context.id,
    max_mentions: 20 as const,
    notification_policy: 'reference_only' as const,
  }),
});
