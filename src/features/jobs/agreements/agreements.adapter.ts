/*
 * Binds the agreement calls, with their reply checks, to a given backend client.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { agreementCalls } from './agreementCalls.records.ts';

export const createAgreementsAdapter = (client: CallableClient) =>
  createOperations(client, agreementCalls);
