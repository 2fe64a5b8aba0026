import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { createRestOfWorkerProfile } from '../stub.adapter.ts';
import { createWorkerProfileAssetsClient } from './workerAssets.adapter.ts';
import { workerOperationsNotMigrated } from './workerFields.records.ts';
import { workerReadCalls } from './workerReads.records.ts';
import { workerOwnerCalls } from './workerWrites.records.ts';

export function createWorkerProfileAdapter(client: CallableClient) {
  const owner = createOperations(client, workerOwnerCalls);
  return Object.freeze({
    ...createRestOfWorkerProfile(),
    ...createOperations(client, { ...workerReadCalls, ...workerOperationsNotMigrated }),
    ...owner,
    ...createWorkerProfileAssetsClient(client, owner),
  });
}
