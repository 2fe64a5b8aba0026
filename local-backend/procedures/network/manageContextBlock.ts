/*
 * Blocks or unblocks another profile on behalf of the acting context. The other side is named
 * directly or found through a chat, checked, and passed to the domain's block or unblock. What
 * depends on the two being apart is announced afterwards, because those steps have to see the new
 * state.
 */
import { contextType, exact, maybe, oneOf, optional, text } from '#core/data/exact.ts';
import { blockReply } from '#features/network/connections/block.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { tellOfMissedTerms } from '../../domain/applications/notices.ts';
import { announceOnCompanyPage } from '../../domain/companies/announce.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import { partnerIn } from '../../domain/chat/ties.ts';
import { block, isApart, unblock } from '../../domain/network.ts';
import { announce } from '../../domain/posts/notices.ts';
import { announceProofsBetween } from '../../domain/proofs/parties.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('block', 'unblock'),
  target_context_type: optional(contextType),
  target_context_id: optional(text(1, 120)),
  reason: maybe(text(0, 1000)),
  source_type: maybe(text(1, 40)),
  source_id: maybe(text(1, 120)),
});

/** Needs no id: done twice, it leaves the same state. */
export default defineProcedure({
  name: 'manage_context_block',
  actor: 'context',
  accepts: command,
  check: blockReply,
  handler(call) {
    const { db, context, payload, hint } = call;
    const { action, target_context_type: type, target_context_id: id, source_id } = payload;
    // A source id names a target only when it comes from a chat. A type and id given together take
    // precedence over it, and a type without an id, or the reverse, counts as no target.
    const conversation = payload.source_type === 'chat' && source_id;
    if (!(type && id) && !conversation) refuse(400, 'target_required');
    const other = type && id ? { type, id } : partnerIn(db, context, source_id!);
    if (!other || !identityCard(db, other.type, other.id)) refuse(404, 'profile_not_found');
    if (other.id === context.id) refuse(400, 'own_profile');

    (action === 'block' ? block : unblock)(call, context, other);
    // Asks for the state and not for the action, as each side can hold a block of its own. If both
    // have blocked and one unblocks, they are still apart, and nothing is told yet.
    if (!isApart(db, context.id, other.id)) tellOfMissedTerms(call, context, other);
    announceProofsBetween(call, context, other);
    // Nobody reads what the one wrote under the other's posts any more, or everybody does again.
    announce(call);
    // Both parties are covered, for either may be a company whose page shows posts affected by the
    // change.
    for (const party of [context, other]) announceOnCompanyPage(call, party, 'posts');
    hint(notifications, context.id);
    hint(notifications, other.id);
    return { success: true as const, ok: true, blocked: action === 'block' };
  },
});
