/*
 * Reports to an administrator how much work is waiting in each queue and since when. The handler
 * counts expired content and erasure jobs in the database, and queueOf brings those groups into
 * the form the page expects. The other sections of the reply are fixed values.
 */
import { exact, uuid } from '#core/data/exact.ts';
import {
  adminMonitorOverview,
  type MonitorQueueKey,
  monitorQueues,
} from '#features/admin/monitor/monitor.records.ts';
import { defineProcedure } from '../../core/procedure.ts';

const request = exact({ expected_account_id: uuid });

interface Waiting {
  state: string;
  count: number;
  since: string;
}

/**
 * States that the queue doesn't list are dropped, and listed states without a group count as 0, so
 * the set of keys stays the same. The oldest time is found by sorting as text, which needs
 * timestamps whose text order is their time order. An empty queue gives null.
 */
function queueOf(key: MonitorQueueKey, groups: Waiting[] = []) {
  const states: readonly string[] = monitorQueues[key].counts;
  const waiting = groups.filter(({ state }) => states.includes(state));
  const countOf = (state: string) => waiting.find((group) => group.state === state)?.count ?? 0;
  return {
    key,
    counts: Object.fromEntries(states.map((state) => [state, countOf(state)])),
    oldest_pending_at: waiting.map(({ since }) => since).toSorted()[0] ?? null,
  };
}

export default defineProcedure({
  name: 'get_admin_monitor',
  actor: 'admin',
  accepts: request,
  check: adminMonitorOverview,
  handler({ db, now }) {
    // The GROUP BY matters when nothing has expired: it then yields no row, where a bare count
    // would yield one with 0 and a null time.
    const expired = db.all<Waiting>(
      `SELECT 'pending_delete' AS state, count(*) AS count, min(expires_at) AS since
       FROM ephemeral_content WHERE expires_at <= ? GROUP BY 1`,
      now,
    );
    const erasures = db.all<Waiting>(
      `SELECT stage AS state, count(*) AS count, min(changed_at) AS since
       FROM erasure_job GROUP BY stage`,
    );
    // This machine sends neither push messages nor mail, and fetches no archive.
    const queues = [
      queueOf('push'),
      queueOf('email'),
      queueOf('ephemeral_media', expired),
      queueOf('account_erasure', erasures),
    ];
    return {
      ok: true,
      backend: 'supabase',
      mode: 'admin_read_only',
      schema_version: 1,
      generated_at: now,
      queues,
      automation: {
        flash: { enabled: false, digest_enabled: false, expiring_enabled: false },
        cnel: { enabled: false, state: 'idle' },
        ephemeral_cleanup: { enabled: true },
      },
      catalog: { erasure: 'matched', ephemeral: 'matched', flash: 'unapproved' },
      coverage: {
        runtime_errors: 'not_collected',
        external_delivery: 'not_verified',
        cron_runs: 'not_collected',
      },
    } as const;
  },
});
