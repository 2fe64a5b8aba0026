import { unbuiltService } from '#backend/unbuilt.ts';

export const createChatServiceFacade = unbuiltService;
export const createChatSyncFacade = unbuiltService;
export const createMessageActionsFacade = unbuiltService;
