/*
 * Passes the shared `unbuiltService` on under a name of this area.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createAdminAccountResetService = unbuiltService;
