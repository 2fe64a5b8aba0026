/*
 * Wraps the news adapter in a frozen service. Lists go straight through, while a publish or
 * unpublish also notifies subscribers once its reply has arrived.
 */
import type { CallGuard } from '#backend/call.records.ts';
import { createListeners } from '#core/data/listeners.ts';
import type { NewsAdapter } from './news.adapter.ts';
import type { NewsChange, NewsWrite } from './news.records.ts';

/** The news of one account; tells whoever shows them when they change. */
export function createNewsService(adapter: NewsAdapter) {
  const changes = createListeners<NewsChange>('news');

  const write = (action: NewsChange['action']) => async (command: NewsWrite, guard?: CallGuard) => {
    // If this rejects, the error goes on to the caller and the listeners below are not told.
    const reply = await adapter[action](command, guard);
    const { expected_account_id } = command;
    changes.tell({ action, articleId: reply.article_id, expected_account_id });
    return reply;
  };

  return Object.freeze({
    list: adapter.list,
    publish: write('publish'),
    unpublish: write('unpublish'),
    subscribeChanges: changes.subscribe,
  });
}

export type NewsService = ReturnType<typeof createNewsService>;
