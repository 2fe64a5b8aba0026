import type { Services } from '#backend/services.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply } from '#core/data/exact.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import {
  type Acting,
  type ConnectionCommand,
  type ConnectionReceipt,
  connectionReceipt,
  type ConnectionRequests,
  type ConnectionRequestState,
  connectionStatus,
  isSameParty,
} from './connection.records.ts';

const idle: ConnectionRequestState = { mutation_status: 'idle', mutation_target: null };

/** Asks people and companies to connect, one at a time for the whole page. */
export function createConnectionRequests(
  service: Pick<Services['networkService'], 'getConnectionStatus' | 'manageNetworkCommand'>,
  acting: Acting,
): ConnectionRequests {
  const state = createSnapshot(idle);
  const command = createHeldCommand<ConnectionCommand, ConnectionReceipt>({
    async send(sent) {
      const { data } = await service.manageNetworkCommand(sent);
      const receipt = checkReply(connectionReceipt, data, 'INVALID_NETWORK_ACK');
      const isForThis =
        receipt.mutation_id === sent.mutation_id && receipt.revision === sent.expected_revision + 1;
      if (!isForThis) throw createBackendError(503, 'INVALID_NETWORK_ACK');
      return receipt;
    },
  });

  async function begin({ context_type, context_id }: ProfileTarget) {
    const target = { target_context_type: context_type, target_context_id: context_id };
    const { data } = await service.getConnectionStatus({ ...acting, ...target });
    const found = checkReply(connectionStatus, data, 'INVALID_NETWORK_STATUS');
    if (found.status !== 'none' || !found.write_access.can_manage) return null;
    return command.give({
      ...acting,
      ...target,
      action: 'request',
      expected_revision: found.revision,
      expected_write_version: found.write_access.version,
      mutation_id: crypto.randomUUID(),
    });
  }

  return Object.freeze<ConnectionRequests>({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    async request(target) {
      const { mutation_status, mutation_target } = state.getSnapshot();
      if (mutation_status === 'pending') return false;
      if (command.held && !isSameParty(target, mutation_target)) return false;
      state.publish({ mutation_status: 'pending', mutation_target: target });
      let outcome: Outcome<ConnectionReceipt> | null = null;
      try {
        outcome = await (command.held ? command.repeat() : begin(target));
      } catch {
        // How things stand could not be read, so nothing was asked.
      }
      state.publish(
        command.held ? { mutation_status: 'uncertain', mutation_target: target } : idle,
      );
      return outcome?.end === 'done';
    },
  });
}
