import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { digestCalls } from './digest/digest.records.ts';
import { notificationCalls } from './inbox/inbox.records.ts';
import { premiumCalls } from '#features/settings/plans/plans.records.ts';
import { privacyCalls } from '#features/settings/privacy/privacy.records.ts';

export const createNotificationAdapter = (client: CallableClient) =>
  createOperations(client, notificationCalls);
export const createDigestAdapter = (client: CallableClient) =>
  createOperations(client, digestCalls);
export const createPremiumAdapter = (client: CallableClient) =>
  createOperations(client, premiumCalls);
export const createPrivacyRequestsAdapter = (client: CallableClient) =>
  createOperations(client, privacyCalls);
