import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createCompanyIntelligenceAdapter = unbuiltAdapter(
  'COMPANY_INTELLIGENCE',
  'company.intelligence',
);
export const createCompanyAdapter = unbuiltAdapter(
  'COMPANY',
  'company.public_profile',
  'company.ccnl_declarations',
  'company.ccnl_catalog',
  'company.analytics',
  'company.inbound_insights',
  'company.brand_media',
  'company.management',
  'company.profile_write',
  'company.projects',
  'company.needs',
  'company.members',
  'company.lifecycle',
  'company.verification',
  'company.reality',
  'company.public_content',
  'reviews.author_publication',
);
