import type { CallableClient } from '#backend/caller.ts';
import { createConnectionsAdapter } from './connections/connections.adapter.ts';
import { createRestOfNetwork } from './stub.adapter.ts';

export const createNetworkAdapter = (client: CallableClient) =>
  Object.freeze({ ...createRestOfNetwork(), ...createConnectionsAdapter(client) });
