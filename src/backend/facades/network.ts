/*
 * Builds the network service from its adapter and adds a channel for changes. Commands and block
 * updates run through one wrapper that tells listeners 'pending' before the call and 'settled'
 * after it, whether it succeeded or failed. The other operations are passed on without an
 * announcement.
 */
import { createListeners } from '#core/data/listeners.ts';
import type { NetworkChangeEvent } from '#features/network/connections/connection.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import { exposeCapabilities } from '../boundaries.ts';

interface Network extends Omit<NetworkService, 'getConnectionStatus' | 'subscribeChanges'> {
  getNetworkCommandStatus: NetworkService['getConnectionStatus'];
}

/** Connections, blocks and radar; screens that list people hear of every command on them. */
export function createNetworkServiceFacade(network: Network): NetworkService {
  // Created per facade, so listeners hear only of commands sent through this same service.
  const changes = createListeners<NetworkChangeEvent>('network change');

  const announced =
    <C extends Partial<NetworkChangeEvent>, Rest extends unknown[], R>(
      send: (command: C, ...rest: Rest) => Promise<R>,
    ) =>
    async (command: C, ...rest: Rest): Promise<R> => {
      const { context_type, context_id, expected_account_id } = command;
      // Only these three members are told; the rest of the command stays between caller and
      // adapter.
      const scope = { context_type, context_id, expected_account_id };
      changes.tell({ ...scope, phase: 'pending' });
      try {
        // The `await` matters: returning the bare promise would run `finally` at once and tell
        // 'settled' while the command was still under way.
        return await send(command, ...rest);
      } finally {
        changes.tell({ ...scope, phase: 'settled' });
      }
    };

  return Object.freeze({
    subscribeChanges: changes.subscribe,
    ...exposeCapabilities(
      network,
      'network.inventory',
      'network.radar_follow',
      'network.radar_visibility',
      'network.radar',
      'network.public_search',
    ),
    getNetworkCommands: network.getNetworkCommands,
    getConnectionStatus: network.getNetworkCommandStatus,
    manageNetworkCommand: announced(network.manageNetworkCommand),
    updateContextBlock: announced(network.updateContextBlock),
  });
}
