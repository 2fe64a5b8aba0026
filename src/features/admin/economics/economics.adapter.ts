/*
 * Binds two sets of calls, catalogue status and pay tables, to the backend client it is given, one
 * adapter for each set.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { catalogStatusCalls } from './catalog.records.ts';
import { economicCalls } from './economicRequests.records.ts';

export const createCnelStatusAdapter = (client: CallableClient) =>
  createOperations(client, catalogStatusCalls);

export const createCnelEconomicsAdapter = (client: CallableClient) =>
  createOperations(client, economicCalls);
