import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { createRestOfWorkerProfile } from '../stub.adapter.ts';
import { workerOperationsNotMigrated } from './workerFields.records.ts';
import { workerReadCalls } from './workerReads.records.ts';

export const createWorkerProfileAdapter = (client: CallableClient) =>
  Object.freeze({
    ...createRestOfWorkerProfile(),
    ...createOperations(client, { ...workerReadCalls, ...workerOperationsNotMigrated }),
  });
