import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import type { CallOptions } from '#core/data/currency.ts';
import { newsCalls } from './news.records.ts';

export type NewsOptions = CallOptions & { expectedAccountId: string };

export const createNewsAdapter = (client: CallableClient) => createOperations(client, newsCalls);

export type NewsAdapter = ReturnType<typeof createNewsAdapter>;
