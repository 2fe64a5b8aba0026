/*
 * Lists the worker capabilities that go through the shared unbuilt adapter.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createRestOfWorkerProfile = unbuiltAdapter(
  'WORKER_PROFILE',
  'worker.cv',
  'worker.analytics',
  'worker.progress',
  'worker.evidence_analytics',
);
