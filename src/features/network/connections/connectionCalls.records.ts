/*
 * Declares what goes out when a context asks about a connection or changes it, and which reply
 * counts as the answer. Operations list the parts a command must have, with the code for a bad
 * one; calls join an operation to the record of its reply and compare the two. Requests and
 * answers share one call, which picks the operation by action and demands a receipt for the very
 * command sent.
 */
import { call, echoes } from '#backend/call.records.ts';
import { actor, unchanged } from '#backend/commandParts.records.ts';
import { always, needed, rpc } from '#backend/operation.records.ts';
import { contextIdText, contextType, integer, oneOf } from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  parsePublicIdentitySearch,
  publicSearch,
  type PublicSearchCommand,
} from '../directory/publicSearch.records.ts';
import {
  type ConnectionCommand,
  connectionEnds,
  connectionReceipt,
  connectionStatus,
  type Target,
} from './connection.records.ts';

const refusal = 'INVALID_NETWORK_COMMAND';
const acting = actor(refusal);
const target = [
  needed('target_context_type', contextType, 'INVALID_NETWORK_TARGET'),
  needed('target_context_id', contextIdText, 'INVALID_NETWORK_TARGET'),
];
/**
 * The receipt must name the expected revision plus one, so the bound stays one below the largest
 * safe integer. A request may expect 0, the answers at least 1.
 */
const asRead = (leastRevision: number) =>
  unchanged('INVALID_NETWORK_CAS', integer(leastRevision, Number.MAX_SAFE_INTEGER - 1));

export const readStatus = rpc('get_network_commands', refusal, [
  always({ action: 'status' }),
  ...acting,
  ...target,
]);
export const requestOperation = rpc('manage_network_command', refusal, [
  ...acting,
  needed('action', oneOf('request'), 'INVALID_NETWORK_CAS'),
  ...asRead(0),
  ...target,
]);
/**
 * Takes a connection id in place of a target, and refuses `request` as an action.
 */
export const answerOperation = rpc('manage_network_command', refusal, [
  ...acting,
  needed('action', oneOf('accept', 'reject', 'cancel', 'remove'), 'INVALID_NETWORK_CAS'),
  ...asRead(1),
  needed('connection_id', contextIdText, 'INVALID_NETWORK_CAS'),
]);

/** How people and companies find each other and connect. */
export const connectionCalls = {
  getNetworkCommandStatus: call<Acting & Target>(readStatus).replies(
    connectionStatus,
    'INVALID_NETWORK_STATUS',
  ),
  manageNetworkCommand: call<ConnectionCommand>(({ action }) =>
    action === 'request' ? requestOperation : answerOperation,
  )
    .replies(connectionReceipt, 'INVALID_NETWORK_ACK')
    .where(echoes('context_type', 'context_id', 'mutation_id'))
    .where(
      ({ status, revision, connection_id, write_access }, sent) =>
        status === connectionEnds[sent.action] &&
        revision === sent.expected_revision + 1 &&
        (sent.action === 'request' || connection_id === sent.connection_id) &&
        write_access.can_manage &&
        write_access.version === sent.expected_write_version,
    ),
  searchPublicIdentities: call<PublicSearchCommand>(publicSearch).readsWith(
    (data, { opportunity_scope = 'career' }) => parsePublicIdentitySearch(data, opportunity_scope),
  ),
};
