/*
 * Joins a backend client to the calls in newsCalls and names the type that results.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { newsCalls } from './news.records.ts';

export const createNewsAdapter = (client: CallableClient) => createOperations(client, newsCalls);

export type NewsAdapter = ReturnType<typeof createNewsAdapter>;
