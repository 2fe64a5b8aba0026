import { practicalTestNotificationTitles } from '#core/routing/notificationLinks.ts';
import type { OpportunityTarget } from '#features/network/signals/signal.records.ts';
import type { RawPracticalTest } from '#features/proofs/practical/practicalTest.records.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import type { Moment } from '../jobs/announcements.ts';
import { isApart } from '../network.ts';
import { notify } from '../notifications.ts';
import { findOpportunity, type Opportunity } from '../radar/opportunities.ts';
import { notWalled } from './parties.ts';

type Reshaped = 'source_reference' | 'source' | 'use_for_matching' | `${string}_context_${string}`;

interface TestRow extends Omit<RawPracticalTest, Reshaped> {
  company_id: string;
  worker_id: string;
  request_id: string;
  source_reference: string | null;
  use_for_matching: number;
}

const sourceOf = (found: Opportunity, reference: OpportunityTarget) => ({
  ...reference,
  revision: found.revision,
  opportunity_scope: found.opportunity_scope,
  title: found.title.trim().slice(0, 200),
  description: found.description.slice(0, 5000),
  changed: found.revision !== reference.revision,
});

function testRecord(moment: Moment, row: TestRow): RawPracticalTest {
  const { company_id, worker_id, request_id: _request, ...test } = row;
  const reference: OpportunityTarget | null = JSON.parse(row.source_reference ?? 'null');
  const found =
    reference && !isApart(moment.db, company_id, worker_id)
      ? findOpportunity(moment, company_id, row.opportunity_scope!, reference)
      : null;
  return {
    ...test,
    company_context_type: 'company',
    company_context_id: company_id,
    worker_context_type: 'worker',
    worker_context_id: worker_id,
    use_for_matching: row.use_for_matching === 1,
    source_reference: reference,
    source: reference && found?.isPublic ? sourceOf(found, reference) : null,
  };
}

interface Wanted {
  id?: string | undefined;
  workerId?: string | undefined;
  requestId?: string;
  limit?: number;
}

/**
 * A worker is asked for no work that a paused or closed company would never review, but keeps what they have
 * accepted: they may be writing it. Across a block nothing goes on, but what was handed in stays with the worker,
 * and with both once it was reviewed: it says what use of the work was agreed on, and for how much.
 */
const ofParty = `SELECT test.*, company.name AS company_name, lifecycle_state AS company_state,
    worker.full_name AS worker_name
  FROM proof_practical_test test
    JOIN company ON company.id = company_id JOIN worker ON worker.id = worker_id
  WHERE (company_id = ?1 OR worker_id = ?1)
    AND (status IN ('reviewed', 'verified') OR (worker_id = ?1 AND status = 'submitted')
      OR (${notWalled('company_id')} AND ${notWalled('worker_id')}))
    AND NOT (worker_id = ?1 AND company_id IN company_resting AND status = 'proposed')
    AND test.id = coalesce(?2, test.id) AND worker_id = coalesce(?3, worker_id)
    AND request_id = coalesce(?4, request_id)
  ORDER BY proposed_at DESC, test.rowid DESC LIMIT ?5`;

/** The tests in which this party is one of the two sides, the newest first. */
export function testsOf(moment: Moment, party: Party, wanted: Wanted): RawPracticalTest[] {
  const { id, workerId, requestId, limit = 1 } = wanted;
  const rows = moment.db.all<TestRow>(ofParty, party.id, id, workerId, requestId, limit);
  return rows.map((row) => testRecord(moment, row));
}

type VerifiedTest = Pick<TestRow, 'id' | 'title' | 'skill_name' | 'visibility'> & {
  revision: number;
  use_for_matching: number;
};

export const verifiedTestsOf = (db: Database, workerId: string) =>
  db.all<VerifiedTest>(
    `SELECT * FROM proof_practical_test WHERE worker_id = ? AND status = 'verified'
     ORDER BY proposed_at DESC, id`,
    workerId,
  );

/** Tells the other side, and names nobody: the client refuses an inbox that says more of a test. */
export function tellOfTest(
  tools: Tools,
  actor: Party,
  test: RawPracticalTest,
  type: keyof typeof practicalTestNotificationTitles,
): void {
  const { id, status, opportunity_scope } = test;
  notify(tools, {
    to:
      actor.type === 'company'
        ? { type: 'worker', id: test.worker_context_id }
        : { type: 'company', id: test.company_context_id },
    by: actor,
    type,
    title: practicalTestNotificationTitles[type],
    message: 'Apri Quillorant per verificare la prova e i permessi attuali.',
    entity: { type: 'practical_test_result', id },
    metadata: { reference_id: id, radar_event: opportunity_scope ?? null, status },
  });
}

/** Called before a company closes, for whoever may be at work on what it has asked. */
export function tellTestersOfClosing(tools: Tools, companyId: string): void {
  const by: Party = { type: 'company', id: companyId };
  for (const test of testsOf(tools, by, { limit: -1 })) {
    if (test.status !== 'accepted') continue;
    notify(tools, {
      to: { type: 'worker', id: test.worker_context_id },
      by,
      type: 'system',
      title: 'Prova pratica interrotta',
      message: `${test.company_name} ha chiuso: la consegna di «${test.title}» non si può più inviare. Se avevi cominciato a scriverla, il testo è ancora in «Prove pratiche», nel menu.`,
      entity: { type: 'practical_test', id: test.id },
    });
  }
}
