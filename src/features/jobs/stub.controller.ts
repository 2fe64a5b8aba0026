/*
 * Hands on the shared `unbuiltService` unchanged as the agreement service.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createAgreementService = unbuiltService;
