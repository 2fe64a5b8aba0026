/*
 * Joins the calls about a worker's profile, CV documents, figures and media into one frozen object
 * over a single client.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { createCvDocumentsAdapter } from '#features/career/cv/studio/cvDocuments.adapter.ts';
import { workerFigureCalls } from '#features/career/figures/figureCalls.records.ts';
import { createWorkerProfileAssetsClient } from './workerAssets.adapter.ts';
import { workerOperationsNotMigrated } from './workerFields.records.ts';
import { workerReadCalls } from './workerReads.records.ts';
import { workerOwnerCalls } from './workerWrites.records.ts';

export function createWorkerProfileAdapter(client: CallableClient) {
  // Made once and used twice: its calls are offered to callers, and the assets client reads the
  // editor data through it when a discard meets a conflict.
  const owner = createOperations(client, workerOwnerCalls);
  return Object.freeze({
    ...createCvDocumentsAdapter(client),
    ...createOperations(client, workerFigureCalls),
    ...createOperations(client, { ...workerReadCalls, ...workerOperationsNotMigrated }),
    ...owner,
    ...createWorkerProfileAssetsClient(client, owner),
  });
}
