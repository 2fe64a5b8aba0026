/*
 * Tests the dashboard check and the controller's handling of a command interrupted by a pause. The
 * first group changes one part of a valid dashboard at a time; the second runs the controller
 * against mocked service calls and counts them.
 */
import { expect, it, vi } from 'vitest';
import { createMarketIntelligenceController } from './market.controller.ts';
import { marketDashboard, marketLimits } from './market.records.ts';

const source_key = 'flash:2026-03-05:7:3';
const signal = { opportunity_scope: 'flash', opportunities: 7, publishers: 3, source_key };
/**
 * Valid although it reports 60 memories and lists none: only the signal total is compared with its
 * list.
 */
const dashboard = {
  ok: true,
  generated_at: '2026-03-05T10:00:00Z',
  mode: 'advisory_only',
  signals: [signal],
  memories: [],
  simulations: [],
  stats: { signals: 1, memories: 60, drafts: 0, approved: 0 },
  limits: marketLimits,
};

// In order: unchanged; 2 publishers, under the minimum of 3; 8 publishers for 7 opportunities; no
// signals against a total of 1; a window of 31 days, not 30.
it.each([
  [{}, true],
  [{ signals: [{ ...signal, publishers: 2 }] }, false],
  [{ signals: [{ ...signal, publishers: 8 }] }, false],
  [{ signals: [] }, false],
  [{ limits: { ...marketLimits, window_days: 31 } }, false],
])('a dashboard with %j fits: %s', (change, fits) => {
  expect(marketDashboard({ ...dashboard, ...change })).toBe(fits);
});

it('a command that a pause overtook is offered again, and blocks reads until then', async () => {
  // Resolved by hand, so that the pause can fall between sending and answer.
  const answer = Promise.withResolvers<object>();
  const getDashboard = vi.fn(async () => dashboard);
  const execute = vi.fn((_command: object) => answer.promise);
  const market = createMarketIntelligenceController({
    service: { getDashboard, execute } as never,
    acting: { expected_account_id: 'a', context_type: 'worker', context_id: 'w' },
    isInteractive: () => true,
  });
  market.resume();
  await vi.waitFor(() => expect(market.getSnapshot().phase).toBe('ready'));
  const sent = market.command({ action: 'remember', source_key });
  market.pause();
  answer.resolve({});
  await sent;
  // Still paused, so this retry must send nothing.
  await market.retry();
  expect(execute).toHaveBeenCalledOnce();

  market.resume();
  // The command is still unsettled, so neither resume nor refresh may read again.
  await market.refresh();
  expect(getDashboard).toHaveBeenCalledOnce();
  expect(market.getSnapshot()).toMatchObject({ phase: 'ready', pending: true });
  await market.retry();
  // The whole command must match, its request id included. Its success then causes the second
  // read.
  expect(execute.mock.calls[1]![0]).toEqual(execute.mock.calls[0]![0]);
  expect(getDashboard).toHaveBeenCalledTimes(2);
});
