/*
 * Leaves the admin three drafts of pay tables, one of them discarded, and a short trail of market
 * observations. Both parts act as the admin and reuse the ids and revisions from earlier replies,
 * so their steps must stay in order. The clock goes back from one day ago to three between the two
 * parts.
 */
import type { EconomicTableBatch } from '#features/admin/economics/batch.records.ts';
import type { MarketDashboard } from '#features/admin/market/market.records.ts';
import { newId } from '../core/tools.ts';
import { samplePath, samples, samplesValidFrom } from '../domain/economics/sampleDocuments.ts';
import { defineSeed, type World } from './world.ts';

export default defineSeed(async (world) => {
  await draftPayTables(world);
  await observeMarket(world);
});

/** Nothing is approved: the catalogue stays as the demo jobs were published under it. */
async function draftPayTables({ as, daysAgo }: World): Promise<void> {
  const send = (command: object) =>
    as('admin').send<{ batch: EconomicTableBatch }>('cnel-economics', {
      ...command,
      command_id: newId(),
    });
  // Turns a sample document into a batch. Payments, hours and the starting date are the same for
  // all its levels; a code missing from the samples throws.
  function draft(code: string) {
    const { payments, hours, levels } = samples[code]!;
    return send({
      action: 'create',
      agreement_catalog_key: `demo:${code}`,
      source_url: `http://127.0.0.1${samplePath(code)}`,
      notes: 'Trascritta dal documento dimostrativo.',
      levels: levels.map(([level_code, level_name, minimum_monthly_gross]) => ({
        ...{ level_code, level_name, minimum_monthly_gross },
        monthly_payments: payments,
        weekly_hours: hours,
        valid_from: samplesValidFrom,
      })),
    });
  }

  daysAgo(12, '11:20');
  const { batch } = await draft('DM03');
  // Discarding quotes the key and revision just returned. The two later drafts stay open.
  await send({
    action: 'discard',
    batch_key: batch.batch_key,
    expected_revision: batch.revision,
    review_notes: 'Gli stessi minimi sono già nel catalogo.',
  });
  daysAgo(5, '15:05');
  await draft('DM06');
  daysAgo(1, '09:40');
  await draft('DM07');
}

async function observeMarket({ daysAgo, through }: World): Promise<void> {
  const { accountId: expected_account_id, act } = through('admin');
  const ask = <T>(payload: object) =>
    act<T>('manage_market_intelligence', { expected_account_id, ...payload });
  // Commands get a fresh request id; reading the dashboard goes through ask() without one.
  const command = (payload: object) => ask<{ id: string }>({ ...payload, request_id: newId() });

  daysAgo(3, '19:30');
  const [signal] = (await ask<MarketDashboard>({ action: 'dashboard' })).signals;
  // With no signal on the dashboard there is nothing to remember, and the rest is left out.
  if (!signal) return;
  const memory = await command({ action: 'remember', source_key: signal.source_key });
  // Both simulations start from the same memory at revision 1, so simulating must not raise it.
  const simulate = (planned_count: number) =>
    command({ action: 'simulate', id: memory.id, expected_revision: 1, planned_count });
  const { id } = await simulate(2);
  // The id is that of the first simulation, with its own revision 1. The second, for four, is left
  // without a decision.
  await command({ action: 'approve', id, expected_revision: 1, reason: 'training_interest' });
  await simulate(4);
}
