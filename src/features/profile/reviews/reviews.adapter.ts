/*
 * Binds the calls in `reviewCalls` to a client, giving the operations that read reviews.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { reviewCalls } from './reviews.records.ts';

export const createProfileReviewsAdapter = (client: CallableClient) =>
  createOperations(client, reviewCalls);
