/*
 * Serves an administrator's market dashboard and audit trail, and carries out commands on saved
 * signals. A signal is first remembered, then a simulation is drafted from that memory, and the
 * draft is approved or rejected; an approval can later be revoked. Each step needs the id returned
 * by the one before, so the order is fixed. Every command that succeeds also writes a row to
 * `market_event`, which the audit export reads back.
 */
import {
  type Checked,
  either,
  exact,
  integer,
  list,
  oneOf,
  record,
  uuidString,
} from '#core/data/exact.ts';
import {
  marketAck,
  marketDashboard,
  type MarketMemory,
  marketReason,
  type MarketSimulation,
} from '#features/admin/market/market.records.ts';
import { sourceKey } from '#features/admin/market/marketRequests.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { actingMembers, administeringContext } from '../../domain/contexts.ts';
import { marketSignals, readMarketDashboard } from '../../domain/market.ts';

const actor = { ...actingMembers, expected_account_id: uuidString };
const sent = { ...actor, request_id: uuidString };
/**
 * Steps that build on an existing row name it together with the revision the client saw.
 */
const asRead = { ...sent, id: uuidString, expected_revision: integer(1) };

const dashboard = exact({ ...actor, action: oneOf('dashboard') });
const exportAudit = exact({ ...actor, action: oneOf('export_audit') });
const observation = exact({ ...sent, action: oneOf('remember'), source_key: sourceKey });
const simulation = exact({ ...asRead, action: oneOf('simulate'), planned_count: integer(1) });
const decision = exact({
  ...asRead,
  action: oneOf('approve', 'reject', 'revoke'),
  reason: marketReason,
});
const command = either(observation, either(simulation, decision));
const request = either(either(dashboard, exportAudit), command);

const audit = exact({ ok: oneOf(true), events: list(record) });
const reply = either(marketDashboard, either(marketAck, audit));

/** Only what is observed now can be saved, and the same observation only once. */
function remember({ db, now }: Tools, { source_key }: Checked<typeof observation>) {
  // The client sends only a key. The figures that get stored are computed afresh here, so nobody
  // can save numbers of their own.
  const signal = marketSignals({ db, now }).find((one) => one.source_key === source_key);
  if (!signal) refuse(409, 'signal_changed');
  const known = db.get<MarketMemory>(
    'SELECT * FROM market_memory WHERE source_key = ?',
    source_key,
  );
  // A signal already in memory keeps its id and its first figures, and the reply looks the same as
  // for a new one.
  const id = known?.id ?? newId();
  if (!known) db.insert('market_memory', { id, ...signal, observed_at: now });
  return { id, revision: 1, status: 'remembered' as const };
}

function simulate({ db, now }: Tools, payload: Checked<typeof simulation>) {
  const { planned_count } = payload;
  const memory = db.get<MarketMemory>('SELECT * FROM market_memory WHERE id = ?', payload.id);
  if (!memory) refuse(404, 'memory_not_found');
  if (memory.revision !== payload.expected_revision) refuse(409, 'memory_changed');
  // The plan may use up to all the remembered opportunities: with 12 in memory, 12 passes and 13
  // is refused. The schema has already ruled out anything below 1.
  if (planned_count > memory.opportunities) refuse(400, 'invalid_planned_count');
  const id = newId();
  db.insert('market_simulation', { id, memory_id: memory.id, planned_count, created_at: now });
  return { id, revision: 1, status: 'draft' as const };
}

/**
 * Each action maps to the status it requires and the status it leaves. Nothing starts from
 * `rejected` or `revoked`, so those two are final.
 */
const steps = {
  approve: ['draft', 'approved'],
  reject: ['draft', 'rejected'],
  revoke: ['approved', 'revoked'],
} as const;

function decide({ db, now }: Tools, payload: Checked<typeof decision>) {
  const { id, reason, expected_revision } = payload;
  const [before, status] = steps[payload.action];
  const row = db.get<MarketSimulation>('SELECT * FROM market_simulation WHERE id = ?', id);
  if (!row) refuse(404, 'simulation_not_found');
  // Status and revision must both fit. A draft at revision 1 becomes approved at 2, and revoking
  // it then needs `expected_revision` 2 and leaves 3.
  if (row.status !== before || row.revision !== expected_revision) {
    refuse(409, 'simulation_changed');
  }
  const revision = row.revision + 1;
  db.update('market_simulation', id, { status, revision, reason, reviewed_at: now });
  return { id, revision, status };
}

function carryOut(tools: Tools, payload: Checked<typeof command>) {
  if (payload.action === 'remember') return remember(tools, payload);
  return payload.action === 'simulate' ? simulate(tools, payload) : decide(tools, payload);
}

export default defineProcedure({
  name: 'manage_market_intelligence',
  actor: 'admin',
  accepts: request,
  check: reply,
  // The two reads have no `request_id` and so are not kept for repetition.
  idempotency: (payload) => ('request_id' in payload ? payload.request_id : null),
  handler({ payload, account, ...tools }) {
    const { db, now } = tools;
    // Runs ahead of the branches, so it covers the reads as well as the commands.
    administeringContext(db, account, payload);
    if (payload.action === 'dashboard') return readMarketDashboard(tools);
    if (payload.action === 'export_audit') {
      return { ok: true as const, events: db.all('SELECT * FROM market_event ORDER BY rowid') };
    }
    // The event is written after the command because it needs the resulting id; a refused command
    // never gets that far and leaves no event.
    const done = carryOut(tools, payload);
    db.insert('market_event', {
      admin_id: account.id,
      action: payload.action,
      subject_id: done.id,
      reason: 'reason' in payload ? payload.reason : null,
      created_at: now,
    });
    return { ok: true as const, ...done };
  },
});
