import { type CallableClient, type CallResult, createBackendCaller } from '#backend/caller.ts';
import { createOperationSender } from '#backend/operations.ts';
import type { CallOptions } from '#core/data/currency.ts';
import { publicSearch, type PublicSearchCommand } from '../directory/publicSearch.records.ts';
import {
  type Acting,
  answerOperation,
  type ConnectionCommand,
  readStatus,
  requestOperation,
  type Target,
} from './connection.records.ts';

type Operation<C> = (command: C, guard?: Pick<CallOptions, 'assertCurrent'>) => Promise<CallResult>;

export interface ConnectionsAdapter {
  getNetworkCommandStatus: Operation<Acting & Target>;
  manageNetworkCommand: Operation<ConnectionCommand>;
  searchPublicIdentities: Operation<PublicSearchCommand>;
}

/** How people and companies find each other and connect. Replies are checked by their readers. */
export function createConnectionsAdapter(client: CallableClient): ConnectionsAdapter {
  const send = createOperationSender(createBackendCaller(client));
  return Object.freeze<ConnectionsAdapter>({
    getNetworkCommandStatus: (command, guard) => send(readStatus, command, guard),
    manageNetworkCommand: (command, guard) =>
      send(command.action === 'request' ? requestOperation : answerOperation, command, guard),
    searchPublicIdentities: (command, guard) => send(publicSearch, command, guard),
  });
}
