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
  const listeners = new Set<(event: NetworkChangeEvent) => void>();

  function tell(event: NetworkChangeEvent) {
    for (const listener of [...listeners]) {
      try {
        listener(event);
      } catch (error) {
        console.error('network change listener error:', error);
      }
    }
  }

  function announced<F extends Operation>(operation: F): F {
    const plain: Operation = operation;
    const send = plain as (command: object, ...rest: unknown[]) => unknown;
    const told: Operation = async (command: ChangeScope, ...rest: unknown[]) => {
      const { context_type, context_id, expected_account_id } = command;
      const scope = { context_type, context_id, expected_account_id };
      tell({ ...scope, phase: 'pending' });
      try {
        return await send(command, ...rest);
      } finally {
        tell({ ...scope, phase: 'settled' });
      }
    };
    return told as F;
  }

  return Object.freeze({
    subscribeChanges(listener: (event: NetworkChangeEvent) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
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
