/*
 * Binds the fiscal profile calls to a client, giving the operations that run them.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { taxProfileCalls } from './taxProfile.records.ts';

export const createTaxProfileAdapter = (client: CallableClient) =>
  createOperations(client, taxProfileCalls);
