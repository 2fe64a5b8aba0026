import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { digestCalls } from './digest/digest.records.ts';
import { notificationCalls } from './inbox/inbox.records.ts';

export const createNotificationAdapter = (client: CallableClient) =>
  createOperations(client, notificationCalls);
export const createDigestAdapter = (client: CallableClient) =>
  createOperations(client, digestCalls);
