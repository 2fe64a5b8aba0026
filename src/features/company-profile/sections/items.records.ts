import type { PublicNeed, PublicProject } from '../page/projection.records.ts';

export const projectsAnchor = 'company-projects-section';

export type InterestType = 'project_interest' | 'need_interest';

/** How the cards of projects and needs start a request to the company. */
export interface InterestRuntime {
  canSendInterest: boolean;
  /** A request's type, a colon and the item's id. */
  sentKeys: ReadonlySet<string>;
  pending: boolean;
  onInterest(interest: { type: InterestType; target: PublicProject | PublicNeed }): void;
}

export const publicProjectStatusLabels = {
  idea: 'In idea',
  archived: 'Archiviato',
  active: 'Attivo',
  urgent: 'Prioritario',
  paused: 'In pausa',
  completed: 'Completato',
};

/** Each word once, and none that is empty. */
export const tagsOf = (words: readonly (string | null | undefined)[]) => [
  ...new Set(words.filter((word): word is string => Boolean(word?.trim()))),
];

export const companyNeedTags = ({ category, capabilities }: PublicNeed) =>
  tagsOf([category, ...(capabilities ?? [])]).slice(0, 3);
