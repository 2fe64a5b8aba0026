import { codeError } from '#core/data/errors.ts';
import { checkReply, type Rule } from '#core/data/exact.ts';
import { createListeners } from '#core/data/listeners.ts';
import { newsPage, newsWritten } from '../adapter/replies.records.ts';
import type { NewsAdapter, NewsOptions } from './news.adapter.ts';
import type { NewsActor, NewsChange, NewsCommands, NewsWrite } from './news.records.ts';

function checkFor<T extends NewsActor>(
  command: NewsActor,
  rule: Rule<T>,
  data: unknown,
  code: string,
): T {
  const reply = checkReply(rule, data, code);
  const isOwn =
    reply.context_type === command.context_type && reply.context_id === command.context_id;
  if (!isOwn) throw codeError('INVALID_NEWS_RECEIPT');
  return reply;
}

/** News with every reply checked; tells whoever shows them when they change. */
export function createNewsService(adapter: NewsAdapter) {
  const changes = createListeners<NewsChange>('news');

  const write =
    (action: NewsChange['action']) => async (command: NewsWrite, options: NewsOptions) => {
      const { data } = await adapter[action](command, options);
      const reply = checkFor(command, newsWritten, data, 'INVALID_NEWS_WRITE');
      const { article_id: articleId, revision } = reply;
      if (articleId !== command.article_id || revision !== command.expected_revision + 1) {
        throw codeError('INVALID_NEWS_WRITE');
      }
      changes.tell({ action, articleId, expected_account_id: options.expectedAccountId });
      return reply;
    };

  return Object.freeze({
    async list(command: NewsCommands['list'], options: NewsOptions) {
      const { data } = await adapter.list(command, options);
      return checkFor(command, newsPage, data, 'INVALID_NEWS_LIST');
    },
    publish: write('publish'),
    unpublish: write('unpublish'),
    subscribeChanges: changes.subscribe,
  });
}

export type NewsService = ReturnType<typeof createNewsService>;
