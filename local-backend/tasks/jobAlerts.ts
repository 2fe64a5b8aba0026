/*
 * Finds the active saved searches whose last alert is at least six hours old and which may have
 * new open jobs, runs each search from where it last left off, and leaves at most one fresh
 * notification for it. The two timestamps on the search row carry the state between runs:
 * `alerts_from` is where counting starts, `alerted_at` spaces out the alerts.
 */
import {
  type SavedFilters,
  savedSearchFilters,
} from '#features/jobs/saved-searches/savedSearch.records.ts';
import { hour } from '../core/clock.ts';
import { defineTask } from '../core/tools.ts';
import { filtersOf } from '../domain/jobs/discovery.ts';
import type { SavedSearchRow } from '../domain/jobs/savedSearches.ts';
import { readOpenJobs } from '../domain/jobs/search.ts';
import { notify } from '../domain/notifications.ts';

const pause = 6 * hour;
const mostCounted = 50;

function newsText(found: number, hasMore: boolean): string {
  if (hasMore) return `Più di ${found} nuovi annunci`;
  return found === 1 ? 'Un nuovo annuncio' : `${found} nuovi annunci`;
}

const unreadAlert = `SELECT id, metadata ->> 'since' AS since FROM notification
  WHERE type = 'saved_search_alert' AND entity_id = ?
    AND NOT is_read AND archived_at IS NULL`;

/**
 * Tells workers in the app what is new for a saved search. No e-mail is sent. An alert that nobody has read gives
 * way to the next one, which counts on from there: after a month away the inbox would hold nothing else.
 */
export default defineTask({
  name: 'alerts of saved searches',
  run(tools) {
    const { db, now } = tools;
    // A search without an alert so far has '' here, which sorts before every timestamp, so it need
    // not wait. The comparison with the newest open job spares the others a full search.
    const due = db.all<SavedSearchRow>(
      `SELECT * FROM job_saved_search
       WHERE status = 'active' AND notify_in_app AND ifnull(alerted_at, '') <= ?
         AND alerts_from < (SELECT max(created_at) FROM job_request WHERE status = 'aperta')`,
      new Date(Date.parse(now) - pause).toISOString(),
    );
    for (const { id, context_id, name, filters, alerts_from } of due) {
      const search = savedSearchFilters(JSON.parse(filters) as SavedFilters, 'jobs');
      const foundSince = (publishedAfter: string | null, limit: number) =>
        readOpenJobs(
          tools,
          context_id,
          { ...filtersOf(context_id, search), publishedAfter },
          { cursor: null, limit },
        );
      const isNews = foundSince(alerts_from, 1).items.length > 0;
      // The starting point moves on even without news, so the next run looks only at later jobs.
      db.update('job_saved_search', id, {
        alerts_from: now,
        alerted_at: isNews ? now : undefined,
      });
      if (!isNews) continue;
      const unread = db.get<{ id: string; since: string | null }>(unreadAlert, id);
      if (unread) db.run('DELETE FROM notification WHERE id = ?', unread.id);
      // Two jobs in an unread alert and one since then make three: counting restarts at the
      // `since` of the deleted alert, which the new one keeps in its metadata for the next run.
      const since = unread?.since ?? alerts_from;
      const { items, has_more } = foundSince(since, mostCounted);
      notify(tools, {
        to: { type: 'worker', id: context_id },
        type: 'saved_search_alert',
        title: 'Nuovi annunci per te',
        message: `${newsText(items.length, has_more)} per la ricerca «${name}», in Esplora.`,
        entity: { type: 'saved_search', id },
        metadata: { since },
      });
    }
  },
});
