import { contextType, exact, oneOf, text } from '#core/data/exact.ts';
import { connectionStatus } from '#features/network/connections/connection.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import { tieBetween } from '../../domain/network.ts';

const question = exact({
  ...actingMembers,
  action: oneOf('status'),
  target_context_type: contextType,
  target_context_id: text(1, 120),
});

export default defineProcedure({
  name: 'get_network_commands',
  actor: 'context',
  accepts: question,
  check: connectionStatus,
  handler({ db, context, payload }) {
    const other = { type: payload.target_context_type, id: payload.target_context_id };
    if (!identityCard(db, other.type, other.id)) refuse(404, 'profile_not_found');
    const { status, direction, id, revision } = tieBetween(db, context, other);
    return {
      success: true as const,
      status,
      connection:
        id === null
          ? null
          : {
              id,
              status: status.startsWith('pending') ? 'pending' : status,
              direction,
              conversation_id: null,
              revision,
            },
      can_message: status === 'accepted',
      revision,
      connection_id: id,
      write_access: { can_manage: mayAct(context), version: context.authorityVersion },
    };
  },
});
