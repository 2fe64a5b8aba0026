/*
 * Re-exports `unbuiltService` itself as the factory, with no arguments bound.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createGoogleCalendarService = unbuiltService;
