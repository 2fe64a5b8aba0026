/*
 * Binds the message action calls to a client, so that callers get them as ready methods.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { messageActionCalls } from './messageActions.records.ts';

export const createMessageActionsAdapter = (client: CallableClient) =>
  createOperations(client, messageActionCalls);
