/*
 * Exports the one `unbuiltService` under three factory names of the composer.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createPostDraftSessions = unbuiltService;
export const createPostEditorDrafts = unbuiltService;
export const createPostShareRegistry = unbuiltService;
