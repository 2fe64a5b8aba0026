import type { ContextType } from '#core/identity/scope.ts';
import type { SavedConversation } from '#features/chat/sync/savedConversation.records.ts';
import type { SavedJob } from '#features/jobs/announcement/savedJob.records.ts';
import type { savedHubCompany } from '#features/jobs/hub/savedHub.records.ts';
import type { OpportunityScope, WorkPath } from '#features/jobs/discovery/workPaths.records.ts';
import type { HomeSnapshot } from './home.records.ts';
import type { PlainValue, SavedRow } from './savedRow.ts';

export interface MessagesSnapshot {
  version: 1;
  kind: 'messages';
  items: SavedConversation[];
}

type ProfileRow = Record<string, PlainValue>;

/** Also what the owner sees of their page as a visitor. */
export interface OwnerProfileSnapshot {
  version: 1;
  kind: ContextType;
  profile: ProfileRow;
  sections: Record<string, ProfileRow[]>;
}

/** In the order in which they are drawn and saved. */
export const workHubActions = [
  'search',
  'explore',
  'people',
  'agenda',
  'agreements',
  'matches',
  'publish-job',
  'publish-reel',
  'publish-story',
  'opportunities',
] as const;
export type WorkHubAction = (typeof workHubActions)[number];

/** What the Work hub offered when it was saved. */
export interface WorkFrame {
  workPath?: WorkPath['id'];
  actions: WorkHubAction[];
  opportunityScope: OpportunityScope;
}

interface HubContent {
  contextType: ContextType;
  contextId: string;
  jobs: SavedJob[];
}

export interface WorkHubSnapshot extends HubContent {
  version: 2;
  view: 'work';
  frame: WorkFrame;
}

export interface CompanyHubSnapshot extends HubContent {
  version: 1;
  view: 'company';
  company: SavedRow<typeof savedHubCompany>;
}

export type HubSnapshot = WorkHubSnapshot | CompanyHubSnapshot;

export type ScreenSnapshot = HomeSnapshot | MessagesSnapshot | OwnerProfileSnapshot | HubSnapshot;
