import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { blockCalls } from './connections/block.records.ts';
import { connectionCalls } from './connections/connectionCalls.records.ts';
import { networkListCalls } from './connections/networkList.records.ts';
import { radarConsentCalls } from './consent/radarConsent.records.ts';
import { followCalls } from './follows/follows.records.ts';

export const createNetworkAdapter = (client: CallableClient) =>
  createOperations(client, {
    ...connectionCalls,
    ...networkListCalls,
    ...blockCalls,
    ...followCalls,
    ...radarConsentCalls,
  });
