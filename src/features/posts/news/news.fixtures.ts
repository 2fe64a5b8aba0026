import { replying } from '#backend/operation.fixtures.ts';
import type { NewsAdapter } from './news.adapter.ts';
import { newsCalls } from './news.records.ts';
import { createNewsService } from './newsService.adapter.ts';

/** The service over a backend of functions, which answer `{ data }`. */
export const fakeNewsService = (backend: Partial<Record<keyof NewsAdapter, unknown>>) =>
  createNewsService({
    list: replying(newsCalls.list, backend.list as never),
    publish: replying(newsCalls.publish, backend.publish as never),
    unpublish: replying(newsCalls.unpublish, backend.unpublish as never),
  });
