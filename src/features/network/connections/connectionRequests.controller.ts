import type { Services } from '#backend/services.records.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import {
  type Acting,
  type ConnectionCommand,
  type ConnectionReceipt,
  type ConnectionRequests,
  type ConnectionRequestState,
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
    send: (sent) => service.manageNetworkCommand(sent),
  });

  async function begin({ context_type, context_id }: ProfileTarget) {
    const target = { target_context_type: context_type, target_context_id: context_id };
    const found = await service.getConnectionStatus({ ...acting, ...target });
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
