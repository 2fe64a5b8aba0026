/*
 * Binds the monitor calls to a client, giving one operation for each call.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { monitorCalls } from './monitor.records.ts';

export const createAdminMonitorAdapter = (client: CallableClient) =>
  createOperations(client, monitorCalls);
