/*
 * Reads the active saved searches of a context, turns their rows into records and archives the
 * alerts of a search. Rows come from `activeSearches` and can go to `savedSearchRecord`, while
 * `settleAlerts` needs just the row's id and context. The list's own revision lives in a separate
 * table from the revision of each row.
 */
import type { SavedSearch, SearchType } from '#features/jobs/saved-searches/savedSearch.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';

export interface SavedSearchRow {
  id: string;
  context_id: string;
  search_type: SearchType;
  name: string;
  /** JSON */
  filters: string;
  revision: number;
  notify_in_app: number;
  notify_email: number;
  alerts_consented_at: string | null;
  alerts_from: string | null;
  created_at: string;
  updated_at: string;
}

/**
 * The id settles the order of searches created at the same moment, so repeated reads list them
 * alike.
 */
export const activeSearches = (db: Database, contextId: string, type: SearchType) =>
  db.all<SavedSearchRow>(
    `SELECT * FROM job_saved_search WHERE context_id = ? AND search_type = ? AND status = 'active'
     ORDER BY created_at DESC, id`,
    contextId,
    type,
  );

/**
 * Zero stands for a context and type that have no inventory row yet.
 */
export const inventoryRevision = (db: Database, contextId: string, type: SearchType) =>
  db.get<{ revision: number }>(
    'SELECT revision FROM job_search_inventory WHERE context_id = ? AND search_type = ?',
    contextId,
    type,
  )?.revision ?? 0;

/** They lead to the search as it is now: once that is gone or looks for something else, they leave the inbox. */
export function settleAlerts({ db, now, hint }: Tools, { id, context_id }: SavedSearchRow): void {
  const settled = db.run(
    `UPDATE notification SET is_read = 1, archived_at = ?
     WHERE type = 'saved_search_alert' AND entity_id = ? AND archived_at IS NULL`,
    now,
    id,
  );
  // Alerts archived earlier are not matched again, so a second call changes nothing and sends no
  // hint.
  if (settled > 0) hint(notifications, context_id);
}

/**
 * The status is written in rather than read, so pass only rows that are active. Malformed JSON in
 * `filters` throws here.
 */
export const savedSearchRecord = (owner: Party, row: SavedSearchRow): SavedSearch => ({
  id: row.id,
  context_type: owner.type,
  context_id: owner.id,
  name: row.name,
  search_type: row.search_type,
  filters: JSON.parse(row.filters) as SavedSearch['filters'],
  status: 'active',
  created_date: row.created_at,
  updated_date: row.updated_at,
  revision: row.revision,
  ...(owner.type === 'worker' && {
    notify_in_app: row.notify_in_app === 1,
    notify_email: row.notify_email === 1,
    alerts_consented_at: row.alerts_consented_at,
  }),
});
