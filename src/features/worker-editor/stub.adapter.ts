import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createTaxProfileAdapter = unbuiltAdapter('TAX_PROFILE', 'tax.profile');
export const createWorkerProfileAdapter = unbuiltAdapter(
  'WORKER_PROFILE',
  'worker.public_profile',
  'worker.public_availability',
  'worker.public_social',
  'worker.search',
  'worker.profile_views',
  'worker.editor',
  'worker.cv',
  'worker.skills',
  'worker.analytics',
  'worker.analytics_ai',
  'worker.progress',
  'worker.evidence_analytics',
  'worker.general_upload',
);
