/*
 * Lists the saved searches of a context for one search type, and creates, updates, archives or
 * deletes one of them. Two revisions guard a change: the handler checks that of the whole
 * inventory, then carryOut that of the single search. When carryOut has succeeded, the inventory
 * revision goes up by one. The receipt is reckoned from the revisions the payload expected, so a
 * repeated change can be answered from its payload and the remembered id.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  also,
  type Checked,
  count,
  either,
  exact,
  flag,
  hash,
  oneOf,
  optional,
  record,
  text,
  trimmed,
  uuid,
} from '#core/data/exact.ts';
import { isValidSavedSearchFilters } from '#features/jobs/adapter/savedSearches.records.ts';
import {
  mostSavedSearches,
  savedSearchInventory,
  savedSearchReceipt,
  searchType,
} from '#features/jobs/saved-searches/savedSearch.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { actingMembers, answerTo, type Context } from '../../domain/contexts.ts';
import { writeAccessOf } from '../../domain/jobs/discovery.ts';
import {
  activeSearches,
  inventoryRevision,
  savedSearchRecord,
  type SavedSearchRow,
  settleAlerts,
} from '../../domain/jobs/savedSearches.ts';
import { visibleText } from '../../domain/texts.ts';

const asking = { ...actingMembers, search_type: searchType };
const changing = {
  ...asking,
  mutation_id: uuid,
  expected_inventory_revision: count,
  expected_revision: count,
  expected_write_version: hash,
};
const content = {
  name: also(visibleText(1, 120), trimmed(1, 120)),
  filters: record,
  notify_in_app: optional(flag),
  notify_email: optional(flag),
};
/**
 * The two alert switches come together or not at all, and only a worker may send them. The in
 * operator binds tighter than ===, so the middle line compares two booleans.
 */
const writing = also(
  either(
    exact({ ...changing, ...content, action: oneOf('create') }),
    exact({ ...changing, ...content, action: oneOf('update'), search_id: text(1, 120) }),
  ),
  (payload) =>
    isValidSavedSearchFilters(payload.filters, payload.search_type) &&
    'notify_in_app' in payload === 'notify_email' in payload &&
    (payload.context_type === 'worker' || !('notify_in_app' in payload)),
);
const change = either(
  writing,
  exact({ ...changing, action: oneOf('archive', 'delete'), search_id: text(1, 120) }),
);
/**
 * Search types other than jobs are for companies. The rule wraps the whole command, so it holds
 * for a list as well as for a change.
 */
const command = also(
  either(exact({ ...asking, action: oneOf('list') }), change),
  ({ search_type, context_type }) => search_type === 'jobs' || context_type === 'company',
);
const reply = either(savedSearchInventory, savedSearchReceipt);

type Call = Tools & { context: Context };
type Writing = Checked<typeof writing>;
type Change = Checked<typeof change>;

/** Whether its alerts count on from where they were. */
const goesOn = (search: SavedSearchRow, { filters }: Writing) =>
  search.notify_in_app === 1 && isDeepStrictEqual(JSON.parse(search.filters), filters);

/** Alerts tell only of what is published after they were switched on or the filters were changed. */
function columnsOf(payload: Writing, now: string, before?: SavedSearchRow) {
  const { name, filters } = payload;
  // An update that leaves the switches out keeps the stored ones. On creation there is no earlier
  // row, the comparison with 1 gives false and the alerts stay off.
  const inApp = payload.notify_in_app ?? before?.notify_in_app === 1;
  const byEmail = payload.notify_email ?? before?.notify_email === 1;
  // Consent is new as soon as one switch goes from off to on: with in-app alerts on already,
  // adding email dates the consent anew.
  const isNewConsent = (inApp && !before?.notify_in_app) || (byEmail && !before?.notify_email);
  // The consent date is now for a new consent, undefined while an earlier one goes on, and null
  // once both switches are off. Changing the name alone, with in-app alerts on, leaves alerts_from
  // undefined, while other filters set it to now.
  return {
    name,
    filters,
    notify_in_app: inApp,
    notify_email: byEmail,
    alerts_consented_at: isNewConsent ? now : inApp || byEmail ? undefined : null,
    alerts_from: before && goesOn(before, payload) ? undefined : now,
    updated_at: now,
  };
}

/** Gives the id of the search that was changed. */
function carryOut(call: Call, payload: Change): string {
  const { db, now, context } = call;
  const { search_type, expected_revision } = payload;
  // Read before the change, both to count against the limit and to find the search. An id that is
  // not in this list is answered with 404, even if it belongs to another context or type.
  const searches = activeSearches(db, context.id, search_type);
  if (payload.action === 'create') {
    // The receipt gives the expected revision plus one, so a new search can only be right at 1 if
    // 0 was expected.
    if (expected_revision !== 0) refuse(400, 'new_search_has_no_revision');
    if (searches.length >= mostSavedSearches) refuse(400, 'too_many_searches');
    const row = { id: newId(), context_id: context.id, search_type, created_at: now };
    db.insert('job_saved_search', { ...row, ...columnsOf(payload, now) });
    return row.id;
  }
  const search =
    searches.find(({ id }) => id === payload.search_id) ?? refuse(404, 'search_not_found');
  if (search.revision !== expected_revision) refuse(409, 'search_changed');
  // Alerts are settled with the row as it was, before it is overwritten or deleted. Only an update
  // that keeps the filters of a search with in-app alerts on goes without it.
  if (payload.action !== 'update' || !goesOn(search, payload)) settleAlerts(call, search);
  // Deleting removes the row, while archiving keeps it under another status and raises its
  // revision.
  if (payload.action === 'delete') db.run('DELETE FROM job_saved_search WHERE id = ?', search.id);
  else
    db.update('job_saved_search', search.id, {
      ...(payload.action === 'update'
        ? columnsOf(payload, now, search)
        : { status: 'archived', updated_at: now }),
      revision: search.revision + 1,
    });
  return search.id;
}

/**
 * Tells the revisions as they were right after the change: an expected inventory revision of 4
 * gives 5, on a repeat too, whatever has happened since. After a deletion search_revision is
 * reckoned the same way, though no row is left.
 */
const receipt = (context: Context, payload: Change, search_id: string, replayed: boolean) => ({
  ...answerTo(context),
  function_version: 'supabase-saved-search-mutation-v3' as const,
  search_type: payload.search_type,
  action: payload.action,
  mutation_id: payload.mutation_id,
  search_id,
  search_revision: payload.expected_revision + 1,
  inventory_revision: payload.expected_inventory_revision + 1,
  changed: !replayed,
  replayed,
});

export default defineProcedure({
  name: 'manage_saved_searches',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'list',
  idempotency: (payload) => (payload.action === 'list' ? null : payload.mutation_id),
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const { search_type } = payload;
    // Kept for each context and search type, so a change to one type does not outdate what a
    // client knows of another.
    const revision = inventoryRevision(db, context.id, search_type);
    if (payload.action === 'list') {
      const rows = activeSearches(db, context.id, search_type);
      return {
        ...answerTo(context),
        function_version: 'supabase-saved-searches-v3' as const,
        search_type,
        inventory_revision: revision,
        write_access: writeAccessOf(context),
        searches: rows.map((row) => savedSearchRecord(context, row)),
      };
    }
    if (payload.expected_write_version !== context.authorityVersion) refuse(409, 'rights_changed');
    if (payload.expected_inventory_revision !== revision) refuse(409, 'searches_changed');
    const id = carryOut(call, payload);
    // Comes after carryOut, whose refusals therefore leave the inventory revision as it was.
    db.run(
      'INSERT OR REPLACE INTO job_search_inventory VALUES (?, ?, ?)',
      ...[context.id, search_type, revision + 1],
    );
    return receipt(context, payload, id, false);
  },
  // The id of a created search is made here and is not in the payload, so a repeat could not name
  // it otherwise. The empty string is for the list answer in the type, which has no idempotency
  // key.
  remember: (first) => ({ search_id: 'search_id' in first ? first.search_id : '' }),
  again: ({ context, payload, first }) =>
    receipt(context, payload as Change, first.search_id, true),
});
