import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createOpportunitySignalsAdapter = unbuiltAdapter(
  'OPPORTUNITY_SIGNALS',
  'network.opportunity_signals',
);
export const createRestOfNetwork = unbuiltAdapter(
  'NETWORK',
  'network.inventory',
  'network.command_lifecycle',
  'network.blocks',
  'network.radar_follow',
  'network.radar_visibility',
  'network.radar',
  'network.radar_preferences',
);
export const createCompanyRadarAdapter = unbuiltAdapter(
  'COMPANY_RADAR',
  'company.radar_discovery',
  'company.talent_pipeline',
);
