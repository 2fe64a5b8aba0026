/*
 * Defines what saved searches look like on the wire and checks each reply before the rest of the
 * feature uses it. A list reply must be consistent in itself, and a receipt must also match the
 * command it answers, down to the revision numbers. The functions at the end translate between the
 * filters of the search screen and the saved form, where `search` is called `keyword`.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import {
  also,
  type Checked,
  contextIdText,
  contextType,
  count,
  distinct,
  exact,
  flag,
  having,
  ifGiven,
  integer,
  nullable,
  oneOf,
  record,
  trimmed,
  uuid,
  wholeList,
  zonedTimestamp,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  isValidSavedSearchFilters,
  manageSavedSearches,
} from '../adapter/savedSearches.records.ts';
import type { DiscoveryFilters } from '../discovery/discovery.records.ts';
import { jobWriteAccess } from '../hub/activity.records.ts';

export const mostSavedSearches = 100;

/** "workers" is a company's search on its Radar. */
export const searchType = oneOf('jobs', 'workers');
export type SearchType = Checked<typeof searchType>;

/** A search of the screen. That of the Radar has no place and access, but may compare with a job. */
export type CurrentSearch = Pick<DiscoveryFilters, 'opportunity_scope' | 'category' | 'search'> &
  Partial<DiscoveryFilters> & { focus?: unknown };
/**
 * The saved form has no `focus`: a comparison with a job belongs to the screen.
 */
export type SavedFilters = Omit<CurrentSearch, 'search' | 'focus'> & { keyword: string };

/**
 * Part of each search, the inventory and the receipt, so that `sameOwner` can compare them.
 */
const owner = { context_type: contextType, context_id: contextIdText, search_type: searchType };

/**
 * The two channels and the consent time come together or not at all. Presence counts, not value: a
 * consent of null still requires both channels.
 */
const savedSearch = also(
  having({
    ...owner,
    id: contextIdText,
    name: trimmed(1, 120),
    /** Those of an older search may no longer be usable: see `usableFilters`. */
    filters: record,
    status: oneOf('active'),
    created_date: zonedTimestamp,
    updated_date: zonedTimestamp,
    revision: integer(1),
    notify_in_app: ifGiven(flag),
    notify_email: ifGiven(flag),
    alerts_consented_at: ifGiven(nullable(zonedTimestamp)),
  }),
  (search) =>
    ['notify_in_app', 'notify_email'].every(
      (channel) => channel in search === 'alerts_consented_at' in search,
    ),
);
export type SavedSearch = Checked<typeof savedSearch>;

const sameOwner = echoes('context_type', 'context_id', 'search_type');

/**
 * Revision 0 is valid only for an empty list, since the check for each search then has nothing to
 * test. A search of another owner makes the whole reply invalid.
 */
export const savedSearchInventory = also(
  exact({
    ...owner,
    ok: oneOf(true),
    function_version: oneOf('supabase-saved-searches-v3'),
    inventory_revision: count,
    write_access: jobWriteAccess,
    searches: distinct(wholeList(savedSearch, mostSavedSearches), ({ id }) => id),
  }),
  (inventory) =>
    inventory.searches.every(
      (one) => inventory.inventory_revision > 0 && sameOwner(one, inventory),
    ),
);
export type SavedSearchInventory = Checked<typeof savedSearchInventory>;

export const savedSearchReceipt = exact({
  ...owner,
  ok: oneOf(true),
  function_version: oneOf('supabase-saved-search-mutation-v3'),
  action: oneOf('create', 'update', 'archive', 'delete'),
  mutation_id: uuid,
  search_id: contextIdText,
  search_revision: integer(1),
  inventory_revision: integer(1),
  changed: flag,
  replayed: flag,
});
export type SavedSearchMutationReceipt = Checked<typeof savedSearchReceipt>;

/** What the person saw when they began a change. */
export interface Expectations {
  expected_inventory_revision: number;
  /**
   * Zero for a search that does not exist yet.
   */
  expected_revision: number;
  expected_write_version: string;
}

export interface SavedSearchContent {
  name: string;
  filters: SavedFilters;
  notify_in_app?: boolean;
  notify_email?: boolean;
}

type Asking = Acting & { search_type: SearchType };
/**
 * Content is partial because archiving sends none, and `search_id` is missing when creating.
 */
export interface SavedSearchCommand extends Asking, Expectations, Partial<SavedSearchContent> {
  action: SavedSearchMutationReceipt['action'];
  mutation_id: string;
  search_id?: string;
}

function confirms(receipt: SavedSearchMutationReceipt, command: SavedSearchCommand): boolean {
  // With an expected revision of 2, a change must answer 3 and a command without effect 2. A
  // replay may answer either, but nothing further away.
  const { changed, replayed } = receipt;
  // A replay does not say whether the first attempt changed anything.
  const follows = (revision: number, expected: number) =>
    replayed ? [0, 1].includes(revision - expected) : revision === expected + Number(changed);
  // A create command carries no id to compare with. A receipt that claims to be both changed and
  // replayed contradicts itself and is refused.
  return (
    echoes('action', 'mutation_id')(receipt, command) &&
    (command.action === 'create' || receipt.search_id === command.search_id) &&
    !(changed && replayed) &&
    follows(receipt.search_revision, command.expected_revision) &&
    follows(receipt.inventory_revision, command.expected_inventory_revision)
  );
}

const manage = call<SavedSearchCommand | (Asking & { action: 'list' })>(
  manageSavedSearches,
).repliesByAction(
  {
    list: savedSearchInventory,
    create: savedSearchReceipt,
    update: savedSearchReceipt,
    archive: savedSearchReceipt,
    delete: savedSearchReceipt,
  },
  'INVALID_SAVED_SEARCH_REPLY',
);

/**
 * Adds the comparison with the command to the check of the reply's shape. A list has no receipt to
 * confirm, so there the owner is enough.
 */
export const savedSearchCalls = {
  manageSavedSearches: {
    ...manage.where(
      (reply, command) =>
        sameOwner(reply, command) &&
        (command.action === 'list' || ('action' in reply && confirms(reply, command))),
    ),
    actions: manage.actions,
  } as typeof manage,
};
export type SavedSearchesService = Operations<typeof savedSearchCalls>;

/** Null for filters that can only be kept or archived. */
export const usableFilters = (filters: unknown, type: SearchType) =>
  isValidSavedSearchFilters(filters, type) ? (filters as SavedFilters) : null;

/**
 * Returns null if the result would not be usable. Path, location and access are included for jobs
 * only, and an empty path is left out altogether.
 */
export function filtersFromCurrentSearch(current: CurrentSearch, type: SearchType) {
  const { opportunity_scope, category, search, work_path, location, career_access } = current;
  const common = { opportunity_scope, category: category.trim(), keyword: search.trim() };
  const ofJobs = { ...(work_path && { work_path }), location: location?.trim(), career_access };
  return usableFilters(type === 'jobs' ? { ...common, ...ofJobs } : common, type);
}

/** The search that saved filters stand for. */
export const savedSearchFilters = (
  { keyword, ...filters }: SavedFilters,
  type: SearchType,
): CurrentSearch => ({ ...filters, search: keyword, ...(type === 'workers' && { focus: null }) });
