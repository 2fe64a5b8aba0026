/*
 * Defines what a company's projects and needs look like, how a reply from the server is checked,
 * and how to tell from a list that a command took effect. The table of kinds supplies the names of
 * operation, item and id, so the remaining code can work by kind. A reply passes the rules for its
 * head and its list first, then the checks on action and company. The small readers at the end
 * settle the defaults for missing values, and the editor, the cards and the summaries build on
 * them.
 */
import {
  also,
  both,
  type Checked,
  checkReply,
  distinct,
  finite,
  flag,
  having,
  ifGiven,
  list,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  type Rule,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import { allOfCompany, sectionRole } from '../section/section.records.ts';

export const maxCollectionItems = 100;

/**
 * `as const` keeps the literal names, from which the types below are derived: a command added to a
 * list here widens `CollectionAction` by itself.
 */
export const companyCollectionKinds = {
  projects: {
    operation: 'manageProjects',
    item: 'project',
    idKey: 'projectId',
    commands: ['create', 'update', 'archive', 'complete', 'pause', 'activate', 'urgent', 'delete'],
  },
  needs: {
    operation: 'manageNeeds',
    item: 'need',
    idKey: 'needId',
    commands: ['create', 'update', 'archive', 'close', 'pause', 'activate', 'delete'],
  },
} as const;
export type CollectionKind = keyof typeof companyCollectionKinds;
/**
 * The union of both lists, so the type alone does not stop a `close` for a project or a `complete`
 * for a need.
 */
export type CollectionAction = (typeof companyCollectionKinds)[CollectionKind]['commands'][number];

/**
 * Covers both kinds, hence the optional keys: a command for a need fills `needId` and `need`, one
 * for a project the other pair.
 */
export interface CollectionCommand {
  action: CollectionAction;
  projectId?: string;
  needId?: string;
  project?: object;
  need?: object;
}

const words = maybe(writtenText);
const skills = maybe(list(text()));
/**
 * One set of members serves both kinds, which is why the fields that belong to a single kind must
 * be allowed to be absent.
 */
const members = {
  id: text(1),
  company_id: text(1),
  title: text(),
  description: words,
  opportunity_scope: words,
  status: words,
  visibility: words,
  budget_min: maybe(finite),
  budget_max: maybe(finite),
  budget_type: words,
  // Of projects.
  category: words,
  capabilities_needed: skills,
  // Of needs.
  capabilities: skills,
  soft_skills: skills,
  work_mode: words,
  urgency: words,
  location: words,
  matching_enabled: maybe(flag),
};
/**
 * A project's path is held to the known scopes, whereas a need's may be any text that `words`
 * accepts. The item type comes from the wider rule of the two.
 */
const itemRules = {
  projects: having({ ...members, opportunity_scope: ifGiven(nullable(opportunityScope)) }),
  needs: having(members),
};
export type CollectionItem = Checked<typeof itemRules.needs>;

/**
 * The flag must agree with the role in both directions: a viewer who can manage is rejected, and
 * so is any other role that cannot.
 */
const head = also(
  having({ ok: oneOf(true), action: text(), role: sectionRole, can_manage: flag }),
  ({ role, can_manage }) => can_manage === (role !== 'viewer'),
);

/** Holds the list of its own kind only. */
export type CompanyCollection = Checked<typeof head> &
  Partial<Record<CollectionKind, CollectionItem[]>>;

/**
 * The list is demanded under the key of the kind asked for, so a reply with needs does not pass as
 * one with projects. Ids must be distinct, since later code finds items by id and uses it as a
 * React key.
 */
export function collectionRule(kind: CollectionKind): Rule<CompanyCollection> {
  const items = distinct(
    wholeList<CollectionItem>(itemRules[kind], maxCollectionItems),
    ({ id }) => id,
  );
  return both(head, having({ [kind]: items }));
}

/**
 * The reply must name the action that was sent, and its items must belong to the given company.
 * The `!` rests on the collection rule, which has already required the list.
 */
export const validateCompanyCollection = (
  data: unknown,
  kind: CollectionKind,
  companyId: string,
  action = 'list',
) =>
  checkReply(
    also(
      collectionRule(kind),
      (reply) => reply.action === action && allOfCompany(reply[kind]!, companyId),
    ),
    data,
    'INVALID_COMPANY_COLLECTION',
  );

export const projectStatusLabels = {
  idea: 'Idea',
  active: 'Attivo',
  urgent: 'Urgente',
  paused: 'In pausa',
  completed: 'Completato',
  archived: 'Archiviato',
};
export const needStatusLabels = {
  draft: 'Bozza',
  active: 'Attiva',
  paused: 'In pausa',
  closed: 'Archiviata',
};
export const projectVisibilityLabels = { public: 'Pubblico', team: 'Team', private: 'Privato' };
export const needVisibilityLabels = { public: 'Pubblica', team: 'Team', private: 'Privata' };
export const budgetTypeLabels = {
  not_specified: 'Non indicato',
  hourly: 'Orario',
  daily: 'Giornaliero',
  project: 'Progetto',
  monthly: 'Mensile',
};
export const workModeLabels = {
  flexible: 'Flessibile',
  onsite: 'In sede',
  remote: 'Remoto',
  hybrid: 'Ibrido',
};
export const urgencyLabels = { low: 'Bassa', medium: 'Media', high: 'Alta', urgent: 'Urgente' };
export const pathLabels = { career: 'Carriera', flash: 'Lavori Flash' };

/**
 * Create, update and delete have no entry, because they are judged by the items themselves and not
 * by a status.
 */
const statusAfter: Partial<Record<CollectionAction, string>> = {
  archive: 'archived',
  complete: 'completed',
  pause: 'paused',
  activate: 'active',
  urgent: 'urgent',
  close: 'closed',
};

/** Whether the list shows that a command was carried out. */
export function showsCommand(
  kind: CollectionKind,
  list: CompanyCollection,
  command: CollectionCommand,
  before: CompanyCollection | null,
): boolean {
  const { item: itemKey, idKey } = companyCollectionKinds[kind];
  const { action, [itemKey]: fields = {} } = command;
  const items = list[kind] ?? [];
  // A new item's id is not known from the command, so the proof is an item that was not there
  // before and reflects the sent fields. With a and b before and a, b, c now, only c is compared.
  // Without an earlier list nothing is known, and any matching item will do.
  if (action === 'create') {
    const known = new Set(before?.[kind]?.map(({ id }) => id));
    return items.some((item) => !known.has(item.id) && reflects(item, fields));
  }
  const item = items.find(({ id }) => id === command[idKey]);
  if (action === 'delete' || !item) return !item;
  if (action === 'update') return reflects(item, fields);
  // Needs have no archived status: archiving one leaves it `closed`, which its label table also
  // shows as archived.
  const status = kind === 'needs' && action === 'archive' ? 'closed' : statusAfter[action];
  return statusOf(item) === status;
}

/**
 * A missing or empty status reads as active and capitals do not matter: "PAUSED" gives "paused".
 */
export const statusOf = (item: CollectionItem) => (item.status || 'active').toLowerCase();
/**
 * A missing visibility reads as public, so an item must say otherwise to be kept from visitors.
 */
export const visibilityOf = (item: CollectionItem) => (item.visibility || 'public').toLowerCase();

export const isLiveProjectStatus = (item: CollectionItem) =>
  ['idea', 'active', 'urgent'].includes(statusOf(item));
export const isPublicProject = (item: CollectionItem) =>
  visibilityOf(item) === 'public' && isLiveProjectStatus(item);
/**
 * Looks at the raw status, unlike `statusOf`: a need without one is not public here, although its
 * card shows it as active.
 */
export const isPublicNeed = (item: CollectionItem) =>
  visibilityOf(item) === 'public' && item.status?.toLowerCase() === 'active';
