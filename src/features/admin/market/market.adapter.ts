/*
 * Binds the market calls to a client, giving one operation for each call.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { marketCalls } from './market.records.ts';

export const createMarketIntelligenceAdapter = (client: CallableClient) =>
  createOperations(client, marketCalls);
