/*
 * Binds the connection calls to one backend client; the adapter's type is derived, so both change
 * together.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { connectionCalls } from './connection.records.ts';

export const createConnectionsAdapter = (client: CallableClient) =>
  createOperations(client, connectionCalls);

export type ConnectionsAdapter = ReturnType<typeof createConnectionsAdapter>;
