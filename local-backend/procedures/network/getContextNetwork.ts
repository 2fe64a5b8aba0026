/*
 * Answers a context that asks about its own network, with a summary and a list of connections in
 * one reply, both worked out from the same payload. The defaults are echoed as well: a request
 * without a view reads 'accepted' in the reply, so the screen knows which list it got.
 */
import { exact } from '#core/data/exact.ts';
import {
  contextNetworkPage,
  listQuestion,
} from '#features/network/connections/networkList.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { listConnections, summarizeNetwork } from '../../domain/networkLists.ts';

const question = exact({ ...actingMembers, ...listQuestion });

export default defineProcedure({
  name: 'get_context_network',
  actor: 'context',
  accepts: question,
  check: contextNetworkPage,
  handler(call) {
    const { db, context, payload } = call;
    const { counts, counts_exact } = summarizeNetwork(call, context, payload);
    return {
      success: true as const,
      context: { type: context.type, id: context.id },
      view: payload.view ?? 'accepted',
      search: { query: payload.search ?? '' },
      ...listConnections(db, context, payload),
      counts,
      counts_exact,
    };
  },
});
