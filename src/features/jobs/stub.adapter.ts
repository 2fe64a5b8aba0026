import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createJobsAdapter = unbuiltAdapter(
  'JOBS',
  'jobs.activity',
  'jobs.saved_searches',
  'jobs.owned_inventory',
  'jobs.publication',
  'jobs.ccnl_catalog',
  'jobs.discovery',
  'jobs.applications',
  'jobs.application_chat',
  'jobs.direct_offers',
  'jobs.instant_matches',
);
export const createAgreementsAdapter = unbuiltAdapter('AGREEMENTS', 'jobs.agreements');
