/*
 * Offers unbuiltService under the name createNewsService, with nothing added.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createNewsService = unbuiltService;
