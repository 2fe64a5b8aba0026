/*
 * Checks notification calls without a backend: what payload a command becomes, and which replies
 * their readers accept. The first test runs a table through outcomeOf, while the others feed
 * hand-made replies to the readers and expect an error for those that contradict the request.
 */
import { expect, it } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import type { OperationChoice } from '#backend/operation.records.ts';
import { digestCalls, forEachMetric } from './digest/digest.records.ts';
import { checkMarkReadReceipt, notificationCalls } from './inbox/inbox.records.ts';

const context = { context_type: 'worker', context_id: 'w1' } as const;
const me = { ...context, expected_account_id: 'a1' };
const { getNotifications, updateNotifications, updatePreferences } = notificationCalls;
/**
 * Wraps a payload the way the inbox procedure is expected to receive it. The context is included
 * but expected_account_id is not, though some commands below carry it.
 */
const sent = (payload: object) => ({ manage_notification_inbox: { ...context, ...payload } });

// Rows hold a call, its command and the outcome, which is either the payload sent or a status with
// an error code for a refused command.
it.each<readonly [{ request: OperationChoice }, unknown, unknown]>([
  [
    getNotifications,
    { ...me, scope: 'context' },
    sent({ action: 'list', limit: 80, include_archived: false }),
  ],
  [getNotifications, { ...me, context_id: ' ' }, '400 INVALID_CONTEXT'],
  [
    updateNotifications,
    { actor_context_type: 'worker', actor_context_id: 'w1', id: 'n1' },
    sent({ action: 'mark_read', notification_id: 'n1' }),
  ],
  [updateNotifications, { ...me, ids: ['n1'] }, sent({ action: 'mark_read', ids: ['n1'] })],
  [
    updatePreferences,
    { messages: false },
    { update_current_account: { notification_preferences: { messages: false } } },
  ],
  ...[{}, [], { messages: 'no' }, { other: true }].map(
    (wrong) => [updatePreferences, wrong, '400 INVALID_NOTIFICATION_PREFERENCES'] as const,
  ),
])('command %#', ({ request }, command, outcome) => {
  expect(outcomeOf(request, command)).toEqual(outcome);
});

it('believes no receipt that says something else than what was sent', () => {
  expect(() => checkMarkReadReceipt({ success: true, updated: 101 })).toThrow('non disponibile');
  const stored = {
    id: 'a1',
    notification_preferences: { flash_nearby: true, flash_expiring: true, messages: true },
  };
  // The stored row still says messages are on after a command that turned them off, so the update
  // cannot be taken as done.
  expect(() => updatePreferences.read(stored, { messages: false })).toThrow('non disponibile');
});

it('lets only 101 be inexact in a digest, which a generation must bring', () => {
  const at = '2026-03-05T10:00:00Z';
  // Marks all counts as inexact with a cap of 101, so the count passed in decides whether the
  // digest is believable: 101 sits at the cap, 100 does not.
  const digest = (count: number, more = {}) => ({
    id: crypto.randomUUID(),
    ...context,
    generated_at: at,
    as_of: at,
    status: 'ready',
    opened_at: null,
    metrics: forEachMetric(() => count),
    insights: {
      counts_exact: forEachMetric(() => false),
      metric_cap: 101,
      source: 'authorized_context_entities',
      narrative_generated: false,
    },
    ...more,
  });
  const reply = {
    ok: true,
    function_version: 'supabase-context-digest-v1',
    ...context,
    scope: 'account_context',
    metric_window: 'cumulative_current',
    can_generate: true,
    replayed: false,
  };
  const read = (one: object | null) =>
    digestCalls.manageUserDigest.read({ ...reply, digest: one }, { ...me, action: 'generate' });
  expect(read(digest(101)).digest?.metrics.connections).toBe(101);
  // Nine fractional digits are cut to six, .123456789 becoming .123456, and the offset stays as
  // written.
  const precise = digest(101, { as_of: '2026-03-05T10:00:00.123456789+01:00' });
  expect(read(precise).digest?.as_of).toBe('2026-03-05T10:00:00.123456+01:00');
  // Refused in turn: no digest after a generate, an inexact count below the cap, a time without an
  // offset, an opening time on a digest still marked ready, and another context's digest.
  for (const wrong of [
    null,
    digest(100),
    digest(101, { as_of: '2026-03-05T10:00:00' }),
    digest(101, { opened_at: at }),
    digest(101, { context_id: 'w2' }),
  ]) {
    expect(() => read(wrong)).toThrow('non disponibile');
  }
});
