/*
 * Binds the review moderation calls to a client, so the caller supplies the connection.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { reviewModerationCalls } from './reviews.records.ts';

export const createReviewModerationAdapter = (client: CallableClient) =>
  createOperations(client, reviewModerationCalls);
