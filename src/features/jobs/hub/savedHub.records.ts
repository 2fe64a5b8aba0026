/*
 * Turns hub answers into snapshots for storage, and stored values back into snapshots. Both
 * directions use the same builder: restoreHubSnapshot gives the stored value the field names of an
 * answer, builds a snapshot from it and passes both to provenBy. Work frames likewise go through
 * checkWorkFrame, whether they come from a live answer or from storage.
 */
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { provenBy, type SavedScope } from '#storage/snapshots/fields.ts';
import { type FieldsOf, type SavedRow, savedRow, wordsTo } from '#storage/snapshots/savedRow.ts';
import { type SavedJob, savedJob } from '../announcement/savedJob.records.ts';
import {
  findWorkPath,
  type OpportunityScope,
  type WorkPath,
} from '../discovery/workPaths.records.ts';
import type { CompanyHubReceipt } from './hub.records.ts';

const words = wordsTo(1500);

/** What the saved Company hub keeps of the company. Its figures wait for the live one. */
const savedHubCompany = savedRow({
  id: words,
  name: words,
  alias: words,
} satisfies FieldsOf<CompanyHubReceipt['activeCompany']>);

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

/**
 * Filters the fixed list instead of the input, which sorts the result and drops duplicates and
 * unknown entries. The input agenda, search, agenda gives search, agenda.
 */
const inOrder = (actions: readonly unknown[]) =>
  workHubActions.filter((action) => actions.includes(action));

/** `actions` are those that the live hub offers; its answer says what may be read. */
export function buildWorkFrame(actions: readonly WorkHubAction[], answer: PlainRecord): WorkFrame {
  // The answer may be an empty record, as before the first read. A section that is missing or
  // malformed then counts as unreadable, and only a can_read of exactly true opens it.
  const sections = isRecord(answer.sections) ? answer.sections : {};
  const canRead = (name: string) => {
    const section = sections[name];
    return isRecord(section) && section.can_read === true;
  };
  const path = findWorkPath(answer.work_path);
  // Matches needs the right to read stored_matches, and opportunities the right to read jobs;
  // other actions pass as offered. Any scope but flash becomes career.
  return {
    ...(path && { workPath: path.id }),
    actions: inOrder(actions).filter(
      (action) =>
        (action !== 'matches' || canRead('stored_matches')) &&
        (action !== 'opportunities' || canRead('jobs')),
    ),
    opportunityScope: answer.opportunity_scope === 'flash' ? 'flash' : 'career',
  };
}

export function checkWorkFrame(frame: unknown): WorkFrame | null {
  if (!isRecord(frame) || !Array.isArray(frame.actions)) return null;
  const { workPath, actions, opportunityScope: scope } = frame;
  if (scope !== 'career' && scope !== 'flash') return null;
  const path = findWorkPath(workPath);
  // A path must belong to the scope of the frame. An unknown path is refused as well, since it has
  // no scope to compare, and only an absent one passes.
  if (workPath !== undefined && path?.scope !== scope) return null;
  return provenBy(frame, {
    ...(path && { workPath: path.id }),
    actions: inOrder(actions),
    opportunityScope: scope,
  });
}

type HubView = HubSnapshot['view'];

/** `source` is the hub's answer; without a frame the Work hub is saved with no actions. */
export function buildHubSnapshot(
  view: HubView,
  source: unknown,
  { frame }: { frame?: unknown } = {},
): HubSnapshot | null {
  if (!isRecord(source)) return null;
  const { context_type: contextType, context_id: contextId } = source;
  if (!isContextType(contextType) || typeof contextId !== 'string') return null;
  if (view === 'company') {
    const company = isRecord(source.activeCompany) ? source.activeCompany : {};
    return {
      version: 1,
      view,
      contextType,
      contextId,
      company: savedHubCompany(company)!,
      jobs: [],
    };
  }
  // A frame built here is checked like one that was handed in. An answer whose path and scope
  // disagree therefore gives null instead of a snapshot.
  const checked = checkWorkFrame(frame ?? buildWorkFrame([], source));
  if (!checked) return null;
  // The cut to 20 comes before the check of each job. If 3 of the first 20 are unusable, 17 are
  // kept and the 21st does not move up.
  const jobs = (Array.isArray(source.jobs) ? source.jobs.slice(0, 20) : []).flatMap(
    (job) => savedJob(job) ?? [],
  );
  return { version: 2, view, contextType, contextId, jobs, frame: checked };
}

export function restoreHubSnapshot(
  value: unknown,
  view: HubView,
  scope: SavedScope,
): HubSnapshot | null {
  if (!isRecord(value) || value.contextType !== scope.context_type) return null;
  // A copy made for another context is refused. The Work hub must also bring its frame, because
  // the builder would otherwise make up one without actions and hide that it was missing.
  if (value.contextId !== scope.context_id || (view === 'work' && !value.frame)) return null;
  const { contextType, contextId, company, jobs, frame } = value;
  const source = { context_type: contextType, context_id: contextId, activeCompany: company, jobs };
  return provenBy(value, buildHubSnapshot(view, source, { frame }));
}
