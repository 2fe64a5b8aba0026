/*
 * Describes what a command to manage_saved_searches must hold, for five actions. byAction keeps
 * one request per action, and request puts the actor and the search type before the parts of that
 * action. Each part is given the code it refuses with, so a caller can tell a stale revision from
 * a bad name or missing consent.
 */
import { actor, passed, unchanged } from '#backend/commandParts.records.ts';
import {
  byAction,
  check,
  needed,
  type Part,
  refused,
  rpc,
  together,
} from '#backend/operation.records.ts';
import {
  also,
  contextIdText,
  count,
  exact,
  flag,
  integer,
  oneOf,
  opportunityScope,
  optional,
  trimmed,
} from '#core/data/exact.ts';
import { findWorkPath } from '../discovery/workPaths.records.ts';

const common = { opportunity_scope: opportunityScope, category: trimmed(0, 120) };
/**
 * Outside the career scope career_access has to be 'all': flash with 'junior' fails. A work path
 * must be known and belong to the same scope; an unknown one yields undefined, which equals no
 * scope.
 */
const jobFilters = also(
  exact({
    ...common,
    keyword: trimmed(0, 200),
    location: trimmed(0, 160),
    career_access: oneOf('all', 'junior', 'career_switcher', 'accessible'),
    work_path: optional(trimmed(1, 120)),
  }),
  ({ opportunity_scope: scope, career_access, work_path }) =>
    (scope === 'career' || career_access === 'all') &&
    (work_path === undefined || findWorkPath(work_path)?.scope === scope),
);
/**
 * Also judges any search type other than 'jobs'.
 */
const workerFilters = exact({ ...common, keyword: trimmed(0, 120) });

/** A saved search with other filters is still listed, but cannot be used. */
export const isValidSavedSearchFilters = (filters: unknown, searchType: unknown) =>
  searchType === 'jobs' ? jobFilters(filters) : workerFilters(filters);

const refusal = 'INVALID_SAVED_SEARCH_COMMAND';

/** Only workers are told of new announcements, and only as they agreed to it. */
const consent = 'INVALID_ALERT_CONSENT';
const alerts = together(
  needed('notify_in_app', flag, consent),
  needed('notify_email', flag, consent),
  check(
    (_sent, { context_type: by, search_type }) => by === 'worker' && search_type === 'jobs',
    consent,
  ),
);
const noAlerts = refused(['notify_in_app', 'notify_email'], consent);

/**
 * Job searches are open to both contexts, but a search for workers needs a company.
 */
const request = (first: Part, ...parts: readonly Part[]) =>
  rpc(
    'manage_saved_searches',
    refusal,
    [
      ...actor(refusal),
      needed('search_type', oneOf('jobs', 'workers'), refusal),
      check(
        ({ search_type, context_type }) => search_type === 'jobs' || context_type === 'company',
        refusal,
      ),
      ...parts,
    ],
    { first: [first] },
  );

const stale = 'INVALID_SAVED_SEARCH_CAS';
const inventory = needed('expected_inventory_revision', count, stale);
/**
 * For a search that exists already, hence a revision from 1 up; create accepts 0 alone.
 */
const known = [
  ...unchanged(stale, integer(1)),
  inventory,
  needed('search_id', contextIdText, 'INVALID_SAVED_SEARCH_ID'),
];
/**
 * The filters are passed on as they are and judged afterwards, because their shape depends on
 * search_type.
 */
const content = [
  needed('name', trimmed(1, 120), 'INVALID_SAVED_SEARCH_NAME'),
  passed('filters'),
  check(
    ({ filters, search_type }) => isValidSavedSearchFilters(filters, search_type),
    'INVALID_SAVED_SEARCH_FILTERS',
  ),
];

export const manageSavedSearches = byAction(
  {
    list: request(noAlerts),
    create: request(alerts, ...unchanged(stale, integer(0, 0)), inventory, ...content),
    update: request(alerts, ...known, ...content),
    archive: request(noAlerts, ...known),
    delete: request(noAlerts, ...known),
  },
  refusal,
);
