/*
 * Creates one adapter factory through unbuiltAdapter, from two identifying strings.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createCompanyIntelligenceAdapter = unbuiltAdapter(
  'COMPANY_INTELLIGENCE',
  'company.intelligence',
);
