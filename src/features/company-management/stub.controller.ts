/*
 * Exports the same unbuiltService under two factory names.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createCompanyIntelligenceService = unbuiltService;
export const createCompanyLifecycleService = unbuiltService;
