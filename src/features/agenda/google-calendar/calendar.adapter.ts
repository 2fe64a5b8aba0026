/*
 * Binds the call definitions in `calendarCalls` to one client and returns the resulting
 * operations.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { calendarCalls } from './calendar.records.ts';

export const createGoogleCalendarAdapter = (client: CallableClient) =>
  createOperations(client, calendarCalls);
