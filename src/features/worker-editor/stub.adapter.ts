import { workerCapabilities } from '#backend/manifest.ts';
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createTaxProfileAdapter = unbuiltAdapter('TAX_PROFILE', 'tax.profile');
export const createRestOfWorkerProfile = unbuiltAdapter('WORKER_PROFILE', ...workerCapabilities);
