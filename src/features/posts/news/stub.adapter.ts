/*
 * Offers createNewsAdapter as news.adapter.ts does, but made by unbuiltAdapter.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createNewsAdapter = unbuiltAdapter('NEWS', 'news.editorial');
