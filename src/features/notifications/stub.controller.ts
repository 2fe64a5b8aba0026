import { unbuiltService } from '#backend/unbuilt.ts';

export const createPrivacyService = unbuiltService;
