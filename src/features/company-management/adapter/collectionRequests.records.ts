/*
 * Builds the requests that list, create, update and change the state of a company's projects and
 * needs. The action chooses which parts are read from a command: the company id, the item id for a
 * change, and the patch for a create or update. Both kinds come from one builder and differ in
 * their alias table, normalizer and state changes. The normalizers are exported as well, and write
 * to new objects, so the caller's command stays as it was.
 */
import { byAction, part, rpc } from '#backend/operation.records.ts';
import { record } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import {
  companyId,
  contextRefusal,
  lenient,
  normalizeAbsoluteUrl,
  requireFitting,
  trimmedAs,
} from './companyFields.records.ts';

/** Each field under the name that is sent, with the other spellings that forms use. */
type Aliases = Readonly<Record<string, readonly string[]>>;

const budgetAliases = {
  budget_min: ['budgetMin'],
  budget_max: ['budgetMax'],
  budget_type: ['budgetType'],
};

/**
 * The keys double as the list of what may be sent: a field with no entry here is dropped without
 * an error.
 */
export const projectFieldAliases: Aliases = {
  opportunity_scope: [],
  title: [],
  description: [],
  category: [],
  capabilities_needed: ['capabilitiesNeeded', 'capabilities'],
  media_url: ['mediaUrl'],
  ...budgetAliases,
  start_date: ['startDate'],
  end_date: ['endDate'],
  status: [],
  visibility: [],
  priority: [],
};

/**
 * Here `capabilities` is a field of its own, whereas for projects it is another spelling of
 * `capabilities_needed`.
 */
export const needFieldAliases: Aliases = {
  opportunity_scope: [],
  title: [],
  description: [],
  capabilities: [],
  capability_requirements: ['capabilityRequirements'],
  soft_skills: ['softSkills'],
  categories: [],
  contract_types: ['contractTypes'],
  work_mode: ['workMode'],
  urgency: [],
  location: [],
  min_experience_years: ['minExperienceYears'],
  max_experience_years: ['maxExperienceYears'],
  ...budgetAliases,
  expected_start_date: ['expectedStartDate'],
  expected_end_date: ['expectedEndDate'],
  matching_enabled: ['matchingEnabled'],
  identity_mode: ['identityMode'],
  status: [],
  visibility: [],
  priority: [],
};

/** Null is a value: it clears a field. What is not given stays as it is. */
function canonicalFields(fields: PlainRecord, aliases: Aliases, lists: readonly string[]) {
  const canonical: PlainRecord = {};
  for (const [name, others] of Object.entries(aliases)) {
    // The sent name is tried first and null counts as found, so `{ budget_min: null, budgetMin: 5
    // }` gives null.
    const value = [name, ...others].map((key) => fields[key]).find((one) => one !== undefined);
    if (value === undefined) continue;
    // Only text is split; an array goes through as it is, and an empty text becomes an empty list.
    canonical[name] = typeof value === 'string' && lists.includes(name) ? listOf(value) : value;
  }
  return canonical;
}

/**
 * Empty pieces fall out after trimming: 'a, ,b' gives ['a', 'b'].
 */
const listOf = (written: string) =>
  written
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

export function normalizeProjectPatch(command: PlainRecord): PlainRecord {
  // A command without `project` is itself the patch; its `companyId` or `action` then falls out
  // because the alias table does not list it.
  const fields = requireFitting(command.project ?? command, record, 'INVALID_PROJECT_PATCH');
  const project = canonicalFields(fields, projectFieldAliases, ['capabilities_needed']);
  // Without this test, a patch that never mentioned the address would gain a `media_url` key.
  if ('media_url' in project) project.media_url = normalizeAbsoluteUrl(project.media_url);
  return project;
}

export function normalizeNeedPatch(command: PlainRecord): PlainRecord {
  const fields = requireFitting(command.need ?? command, record, 'INVALID_NEED_PATCH');
  const lists = ['capabilities', 'soft_skills', 'categories', 'contract_types'];
  const need = canonicalFields(fields, needFieldAliases, lists);
  // Null, which clears the field, is not an array and passes by untouched.
  if (Array.isArray(need.capability_requirements)) {
    need.capability_requirements = need.capability_requirements.map(canonicalRequirement);
  }
  return need;
}

function canonicalRequirement(row: unknown): unknown {
  if (!isRecord(row)) return row;
  const { skill_name, label, level, is_mandatory, ...kept } = row;
  // Of the old spellings, `skill_name` goes before `label`.
  const renamed = { name: skill_name ?? label, required_level: level, mandatory: is_mandatory };
  for (const [name, value] of Object.entries(renamed)) {
    // The new name wins over the old: `{ name: 'b', skill_name: 'c' }` becomes `{ name: 'b' }`.
    // The old names were taken out above in either case.
    if (kept[name] === undefined && value !== undefined) kept[name] = value;
  }
  return kept;
}

function collection(
  item: 'project' | 'need',
  normalize: (command: PlainRecord) => PlainRecord,
  changesOfState: readonly string[],
) {
  // For 'project' this is INVALID_PROJECT, from which the codes for a bad id and a bad action are
  // made by adding an ending.
  const code = `INVALID_${item.toUpperCase()}`;
  const request = (...parts: Parameters<typeof rpc>[2]) =>
    rpc(`manage_company_${item}s`, contextRefusal, [companyId, ...parts], lenient);
  const id = trimmedAs(`${code}_ID`, `${item}Id`, 'id');
  const fields = part([], (command) => ({ [item]: normalize(command) }));
  // A change of state sends the item id without a patch, and an update sends both.
  const actions = {
    list: request(),
    create: request(fields),
    update: request(id, fields),
    ...Object.fromEntries(changesOfState.map((action) => [action, request(id)])),
  };
  return byAction(actions, `${code}_ACTION`, { usual: 'list' });
}

const ofBoth = ['archive', 'pause', 'activate', 'delete'];

/**
 * 'close' exists only for needs, so for a project it is refused with INVALID_PROJECT_ACTION.
 */
export const collectionRequests = {
  manageProjects: collection('project', normalizeProjectPatch, [...ofBoth, 'complete', 'urgent']),
  manageNeeds: collection('need', normalizeNeedPatch, [...ofBoth, 'close']),
};
