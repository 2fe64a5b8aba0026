/*
 * Binds the tables of story and Reel calls to a backend client, which gives each its operations.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { reelCalls, storyCalls } from './ephemeralCalls.records.ts';

export const createStoryAdapter = (client: CallableClient) => createOperations(client, storyCalls);
export const createReelAdapter = (client: CallableClient) => createOperations(client, reelCalls);
