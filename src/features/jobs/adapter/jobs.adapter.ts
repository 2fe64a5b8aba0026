/*
 * Binds the job calls, with their reply rules, to the given client.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { jobCalls } from './jobCalls.records.ts';

export const createJobsAdapter = (client: CallableClient) => createOperations(client, jobCalls);
