import { createListeners } from '#core/data/listeners.ts';
import { exposeCapabilities } from '../boundaries.ts';

interface ChangeScope {
  context_type: unknown;
  context_id: unknown;
  expected_account_id: unknown;
}

/** Who a command on the network acts for, and whether it has begun or ended. */
export interface NetworkChangeEvent extends ChangeScope {
  phase: 'pending' | 'settled';
}

type Operation = (...args: never[]) => unknown;

interface Network {
  getNetworkCommands: Operation;
  getNetworkCommandStatus: Operation;
  manageNetworkCommand: Operation;
  updateContextBlock: Operation;
}

/** Connections, blocks and radar; screens that list people hear of every command on them. */
export function createNetworkServiceFacade<N extends Network>(network: N) {
  const changes = createListeners<NetworkChangeEvent>('network change');

  function announced<F extends Operation>(operation: F): F {
    const plain: Operation = operation;
    const send = plain as (command: object, ...rest: unknown[]) => unknown;
    const told: Operation = async (command: ChangeScope, ...rest: unknown[]) => {
      const { context_type, context_id, expected_account_id } = command;
      const scope = { context_type, context_id, expected_account_id };
      changes.tell({ ...scope, phase: 'pending' });
      try {
        return await send(command, ...rest);
      } finally {
        changes.tell({ ...scope, phase: 'settled' });
      }
    };
    return told as F;
  }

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
    getNetworkCommands: network.getNetworkCommands as N['getNetworkCommands'],
    getConnectionStatus: network.getNetworkCommandStatus as N['getNetworkCommandStatus'],
    manageNetworkCommand: announced(network.manageNetworkCommand as N['manageNetworkCommand']),
    updateContextBlock: announced(network.updateContextBlock as N['updateContextBlock']),
  });
}
