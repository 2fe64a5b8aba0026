/*
 * Serves two reads under one name, told apart by the action: 'list' returns connections with the
 * network's summary, and 'status' tells how the acting context stands to one other profile. Each
 * action has its own payload shape and its own reply shape. Both replies carry write_access, whose
 * version a client hands back when it changes a connection.
 */
import { contextType, either, exact, oneOf, text } from '#core/data/exact.ts';
import { connectionStatus } from '#features/network/connections/connection.records.ts';
import {
  listQuestion,
  networkCommandsPage,
} from '#features/network/connections/networkList.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import { conversationBetween } from '../../domain/chat/ties.ts';
import { tieBetween } from '../../domain/network.ts';
import { listConnections, summarizeNetwork } from '../../domain/networkLists.ts';

const question = either(
  exact({ ...actingMembers, action: oneOf('list'), ...listQuestion }),
  exact({
    ...actingMembers,
    action: oneOf('status'),
    target_context_type: contextType,
    target_context_id: text(1, 120),
  }),
);
const reply = either(networkCommandsPage, connectionStatus);

export default defineProcedure({
  name: 'get_network_commands',
  actor: 'context',
  accepts: question,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    // manage_network_command compares this version with expected_write_version, and the tie's
    // revision with expected_revision, so a client has to send both back as it read them.
    const write_access = { can_manage: mayAct(context), version: context.authorityVersion };
    if (payload.action === 'list') {
      return {
        ok: true as const,
        context_type: context.type,
        context_id: context.id,
        ...listConnections(db, context, payload),
        ...summarizeNetwork(call, context, payload),
        write_access,
      };
    }
    const other = { type: payload.target_context_type, id: payload.target_context_id };
    if (!identityCard(db, other.type, other.id)) refuse(404, 'profile_not_found');
    // Without a connection the id is null and connection with it, yet status and revision are
    // still given at the top level, since a first request needs the revision too. The top-level
    // status keeps its full value, while connection.status shortens whatever starts with 'pending'
    // to just that.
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
              conversation_id: conversationBetween(db, context.id, other.id),
              revision,
            },
      can_message: status === 'accepted',
      revision,
      connection_id: id,
      write_access,
    };
  },
});
