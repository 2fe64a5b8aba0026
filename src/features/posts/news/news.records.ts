/*
 * Describes the news calls: what may be sent and which replies are believed. All of them go to the
 * rpc manage_news and are told apart by a fixed action. A reply must echo the context it was asked
 * for, and a write must also answer for the same article at the next revision.
 */
import { passed } from '#backend/commandParts.records.ts';
import { call, echoes } from '#backend/call.records.ts';
import { rpc } from '#backend/operation.records.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { type NewsCategory, newsPage, newsWritten } from '../adapter/replies.records.ts';

const ownLabels: Partial<Record<NewsCategory, string>> = {
  hr: 'Risorse umane',
  pa: 'Pubblica amministrazione',
};

/**
 * A category without a label of its own gets a capital first letter, so welfare would read
 * Welfare.
 */
export const newsLabelOf = (category: NewsCategory): string =>
  ownLabels[category] ?? category.charAt(0).toUpperCase() + category.slice(1);

export interface NewsDraft {
  title: string;
  url: string;
  source: string;
  summary: string;
  category: NewsCategory;
  /** In UTC. */
  published_date: string;
  rights_confirmed: boolean;
}

/** Its ids are made once per intent, so that a command sent again is known. */
export interface NewsWrite extends Acting {
  article_id: string;
  /**
   * The revision that the sender last saw; a new article is sent with 0.
   */
  expected_revision: number;
  mutation_id: string;
  /** Only to publish one. */
  article?: NewsDraft;
}

export interface NewsCommands {
  list: Acting & { limit: number; offset: number; categories: readonly NewsCategory[] };
  publish: NewsWrite;
  unpublish: NewsWrite;
}

export interface NewsChange {
  readonly action: 'publish' | 'unpublish';
  readonly articleId: string;
  readonly expected_account_id: string;
}

/**
 * Adds the members of one call to those that all of them pass on.
 */
const request = (...members: string[]) =>
  rpc('manage_news', 'INVALID_NEWS_COMMAND', [
    passed('action', 'context_type', 'context_id', 'expected_account_id', ...members),
  ]);
const isForActor = echoes('context_type', 'context_id');

/**
 * A write sent with expected_revision 4 is believed only if the reply carries revision 5.
 */
const write = (action: NewsChange['action']) =>
  call<NewsWrite>(request('article_id', 'expected_revision', 'mutation_id', 'article'), { action })
    .replies(newsWritten, 'INVALID_NEWS_WRITE')
    .where(isForActor, 'INVALID_NEWS_RECEIPT')
    .where(echoes('article_id'))
    .where(({ revision }, sent) => revision === sent.expected_revision + 1);

export const newsCalls = {
  list: call<NewsCommands['list']>(request('limit', 'offset', 'categories'), { action: 'list' })
    .replies(newsPage, 'INVALID_NEWS_LIST')
    .where(isForActor, 'INVALID_NEWS_RECEIPT'),
  publish: write('publish'),
  unpublish: write('unpublish'),
};
