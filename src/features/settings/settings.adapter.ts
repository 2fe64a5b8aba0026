/*
 * Binds the premium and the privacy call tables to a given client; what can be called is settled
 * in those tables, not here.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { premiumCalls } from './plans/plans.records.ts';
import { privacyCalls } from './privacy/privacy.records.ts';

export const createPremiumAdapter = (client: CallableClient) =>
  createOperations(client, premiumCalls);
export const createPrivacyRequestsAdapter = (client: CallableClient) =>
  createOperations(client, privacyCalls);
