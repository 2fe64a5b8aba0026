import { isPlainDataObject, isRecord, type PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { savedConversation } from '#features/chat/sync/savedConversation.records.ts';
import { savedCompany } from '#features/company-profile/page/savedCompany.records.ts';
import { savedJob } from '#features/jobs/announcement/savedJob.records.ts';
import { findWorkPath } from '#features/jobs/discovery/workPaths.records.ts';
import { savedSections, savedWorker } from '#features/worker-profile/page/savedProfile.records.ts';
import { savedHubCompany } from '#features/jobs/hub/savedHub.records.ts';
import { provenBy } from './fields.ts';
import type { SavedScope } from './homeSnapshot.ts';
import {
  type HubSnapshot,
  type MessagesSnapshot,
  type OwnerProfileSnapshot,
  type WorkFrame,
  type WorkHubAction,
  workHubActions,
} from './screens.records.ts';

/* Messages */

/** `inventory` is what the chat knows; only a complete one is worth saving. */
export function buildMessagesSnapshot(inventory: {
  inventory_complete?: unknown;
  conversations?: unknown;
}): MessagesSnapshot | null {
  const { inventory_complete, conversations } = inventory;
  if (inventory_complete !== true || !Array.isArray(conversations)) return null;
  const items = conversations.slice(0, 40).flatMap((chat) => savedConversation(chat) ?? []);
  return { version: 1, kind: 'messages', items };
}

export function restoreMessagesSnapshot(value: unknown): MessagesSnapshot | null {
  if (!isRecord(value)) return null;
  const inventory = { inventory_complete: true, conversations: value.items };
  return provenBy(value, buildMessagesSnapshot(inventory));
}

/* Own profile */

/** `source` holds the live data: `profile` of a worker, `company` of a company, and `sections`. */
export function buildOwnerProfileSnapshot(
  kind: ContextType,
  source: unknown,
): OwnerProfileSnapshot | null {
  if (!isPlainDataObject(source)) return null;
  const profile = kind === 'worker' ? source.profile : source.company;
  if (!isPlainDataObject(profile)) return null;
  const { id } = profile;
  if (typeof id !== 'string' || !id || id.length > 120) return null;
  return kind === 'worker'
    ? {
        version: 1,
        kind,
        profile: savedWorker(profile)!,
        sections: savedSections(profile, source.sections),
      }
    : { version: 1, kind, profile: savedCompany(profile)!, sections: {} };
}

export function restoreOwnerProfileSnapshot(
  value: unknown,
  kind: unknown,
  profileId: string,
): OwnerProfileSnapshot | null {
  if (!isPlainDataObject(value) || !isContextType(kind)) return null;
  const { profile, sections } = value;
  if (!isRecord(profile) || profile.id !== profileId) return null;
  const source = { [kind === 'worker' ? 'profile' : 'company']: profile, sections };
  return provenBy(value, buildOwnerProfileSnapshot(kind, source));
}

/* Work and Company hub */

const inOrder = (actions: readonly unknown[]) =>
  workHubActions.filter((action) => actions.includes(action));

/** `actions` are those that the live hub offers; its answer says what may be read. */
export function buildWorkFrame(actions: readonly WorkHubAction[], answer: PlainRecord): WorkFrame {
  const sections = isRecord(answer.sections) ? answer.sections : {};
  const canRead = (name: string) => {
    const section = sections[name];
    return isRecord(section) && section.can_read === true;
  };
  const path = findWorkPath(answer.work_path);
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
  const checked = checkWorkFrame(frame ?? buildWorkFrame([], source));
  if (!checked) return null;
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
  if (value.contextId !== scope.context_id || (view === 'work' && !value.frame)) return null;
  const { contextType, contextId, company, jobs, frame } = value;
  const source = { context_type: contextType, context_id: contextId, activeCompany: company, jobs };
  return provenBy(value, buildHubSnapshot(view, source, { frame }));
}
