import { createListeners } from '#core/data/listeners.ts';
import type { NewsAdapter, NewsOptions } from './news.adapter.ts';
import type { NewsChange, NewsCommands, NewsWrite } from './news.records.ts';

/** The news of one account; tells whoever shows them when they change. */
export function createNewsService(adapter: NewsAdapter) {
  const changes = createListeners<NewsChange>('news');

  const write =
    (action: NewsChange['action']) => async (command: NewsWrite, options: NewsOptions) => {
      const account = { expected_account_id: options.expectedAccountId };
      const reply = await adapter[action]({ ...command, ...account }, options);
      changes.tell({ action, articleId: reply.article_id, ...account });
      return reply;
    };

  return Object.freeze({
    list: (command: NewsCommands['list'], options: NewsOptions) =>
      adapter.list({ ...command, expected_account_id: options.expectedAccountId }, options),
    publish: write('publish'),
    unpublish: write('unpublish'),
    subscribeChanges: changes.subscribe,
  });
}

export type NewsService = ReturnType<typeof createNewsService>;
