/*
 * Exports the signals and radar adapters as unbuiltAdapter makes them, from a code and dotted
 * names.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createOpportunitySignalsAdapter = unbuiltAdapter(
  'OPPORTUNITY_SIGNALS',
  'network.opportunity_signals',
);
export const createCompanyRadarAdapter = unbuiltAdapter(
  'COMPANY_RADAR',
  'company.radar_discovery',
  'company.talent_pipeline',
);
