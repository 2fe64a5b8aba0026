import type { ContextType } from '#core/identity/scope.ts';
import type { NewsCategory } from '../adapter/replies.records.ts';

const ownLabels: Partial<Record<NewsCategory, string>> = {
  hr: 'Risorse umane',
  pa: 'Pubblica amministrazione',
};

export const newsLabelOf = (category: NewsCategory): string =>
  ownLabels[category] ?? category.charAt(0).toUpperCase() + category.slice(1);

export interface NewsActor {
  context_type: ContextType;
  context_id: string;
}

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
export interface NewsWrite extends NewsActor {
  article_id: string;
  expected_revision: number;
  mutation_id: string;
  /** Only to publish one. */
  article?: NewsDraft;
}

export interface NewsCommands {
  list: NewsActor & { limit: number; offset: number; categories: readonly NewsCategory[] };
  publish: NewsWrite;
  unpublish: NewsWrite;
}

export interface NewsChange {
  readonly action: 'publish' | 'unpublish';
  readonly articleId: string;
  readonly expected_account_id: string;
}
