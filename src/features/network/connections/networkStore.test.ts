/*
 * Drives the network store against scripted backend answers, then checks, without a store, the
 * profile link of a card, the header figures and the commands that the list, block and follow
 * operations send or refuse. The store tests start from openStore, which has already read one
 * page: row c1, a further page behind the cursor 'next', and the right to manage. A test then
 * queues one-time answers on list, probe or manage, calls the store and looks at the state through
 * now(). Queued answers are used up in the order of the calls, so moving a store call can hand an
 * answer to the wrong read.
 */
import { expect, it, vi } from 'vitest';
import { asWorker as me, outcomeOf, replying, version } from '#backend/operation.fixtures.ts';
import { createBackendError } from '#core/data/errors.ts';
import { followOperation } from '../follows/follows.records.ts';
import { blockOperation } from './block.records.ts';
import { type ConnectionCommand, connectionEnds } from './connection.records.ts';
import { connectionCalls } from './connectionCalls.records.ts';
import { connectionProfilePath } from './identityCard.records.ts';
import { insightFigure } from './NetworkHeader.tsx';
import { networkListCalls, readList } from './networkList.records.ts';
import { createNetworkStore } from './networkStore.controller.ts';

/**
 * The replies built below name the context but not the expected account, so that member is taken
 * out here.
 */
const { expected_account_id: _, ...acting } = me;
const ada = { context_type: 'worker', context_id: 'ada' } as const;
const access = { can_manage: true, version };
/**
 * The three figures cover a number long enough to be shortened, a zero and a small plain one; the
 * header test relies on these values.
 */
const insights = { connections_this_week: 1500, radar_this_week: 0, opportunities_to_review: 3 };
/**
 * Gives the five counters one value: each(1) makes the counts, each(true) declares all of them
 * exact.
 */
const each = <T>(value: T) => ({
  total: value,
  accepted: value,
  pending_incoming: value,
  pending_outgoing: value,
  blocked: value,
});

/**
 * has_more follows from the cursor, so the two cannot contradict each other. Each id becomes an
 * incoming request at revision 1 that may be accepted or rejected but not removed. Another
 * write_access stands for rights that changed between two reads.
 */
const pageOf = (ids: string[], next_cursor: string | null = null, write_access = access) => ({
  data: {
    ok: true,
    ...acting,
    items: ids.map((id) => ({
      id,
      status: 'pending',
      direction: 'incoming',
      revision: 1,
      allowed_actions: ['accept', 'reject'],
      other_context_type: 'worker',
      other_context_id: `other-${id}`,
      other: null,
      conversation_id: null,
    })),
    counts: each(1),
    counts_exact: each(true),
    insights,
    pagination: { has_more: next_cursor !== null, next_cursor, limit: 30 },
    write_access,
  },
});

/**
 * Unless a test queues something else, list keeps answering with c1 and manage keeps confirming.
 * The probe has no answer of its own, so a test that asks about a target has to set one.
 */
async function openStore() {
  const list = vi.fn(async () => pageOf(['c1'], 'next'));
  const probe = vi.fn();
  // The receipt is worked out from the command it answers: the same mutation id, the end that
  // connectionEnds holds for the action, and a revision one higher, so a command that expects
  // revision 1 is answered with 2.
  const manage = vi.fn(
    async (sent: ConnectionCommand): Promise<{ data: unknown }> => ({
      data: {
        ok: true,
        ...acting,
        connection_id: 'c1',
        status: connectionEnds[sent.action],
        revision: sent.expected_revision + 1,
        mutation_id: sent.mutation_id,
        already_applied: true,
        write_access: access,
      },
    }),
  );
  const store = createNetworkStore({
    service: {
      getNetworkCommands: replying(networkListCalls.getNetworkCommands, list),
      getConnectionStatus: replying(connectionCalls.getNetworkCommandStatus, probe),
      manageNetworkCommand: replying(connectionCalls.manageNetworkCommand, manage),
    },
    acting: { context_type: 'worker', context_id: 'w1', expected_account_id: 'a1' },
  });
  // This read counts as the first call of list, so a test that counts reads must start from the
  // number reached so far.
  await store.refresh();
  return { store, list, probe, manage, now: store.getSnapshot };
}

// The last column is the number of rows left: 404 empties the list, the other answers keep c1.
// After 429 the store is idle again although the command failed, while 409 and 503 leave it open.
it.each([
  [404, 'forbidden', 'NETWORK_UNAVAILABLE', 0],
  [409, 'conflict', 'NETWORK_CONFLICT', 1],
  [429, 'idle', 'NETWORK_REJECTED', 1],
  [503, 'uncertain', 'NETWORK_UNCERTAIN', 1],
])('a command answered %i leaves the store %s', async (status, mutation_status, error, rows) => {
  const { store, manage, now } = await openStore();
  manage.mockRejectedValueOnce(createBackendError(status));
  expect(await store.submitRow('accept', 'c1')).toBe(false);
  expect(now()).toMatchObject({ mutation_status, error, items: { length: rows } });
});

it('after a conflict only a refresh leads on', async () => {
  const { store, manage, now } = await openStore();
  manage.mockRejectedValueOnce(createBackendError(409));
  await store.submitRow('accept', 'c1');
  // A read in the background does not clear the conflict: the changed query, the retry and the new
  // command below are still turned down.
  await store.sync();
  expect(store.setQuery({ view: 'sent', search: '' })).toBe(false);
  expect([await store.retry(), await store.submitRow('accept', 'c1')]).toEqual([false, false]);
  await store.refresh();
  expect(now().mutation_status).toBe('idle');
  // The calls run one after the other. Remove is not among the allowed actions of c1 and is turned
  // down without blocking the accept that follows.
  expect([await store.submitRow('remove', 'c1'), await store.submitRow('accept', 'c1')]).toEqual([
    false,
    true,
  ]);
});

it('repeats an uncertain command unchanged, and only under the same rights', async () => {
  const { store, list, manage, now } = await openStore();
  // A bare ok lacks the connection, the revision and the mutation id, so it confirms nothing and
  // the command stays open for a retry.
  manage.mockResolvedValueOnce({ data: { ok: true } });
  await store.submitRow('accept', 'c1');
  expect([await store.retry(ada), await store.retry()]).toEqual([false, true]);
  // The whole command is compared, mutation_id and expected_revision included: a retry must not
  // pass for a second, new command.
  expect(manage.mock.calls[1]![0]).toEqual(manage.mock.calls[0]![0]);

  manage.mockRejectedValueOnce(createBackendError());
  await store.submitRow('reject', 'c1');
  // The fresh page carries another rights version, so the open reject may no longer be repeated
  // and turns into a conflict. The three calls of manage are the accept, its repeat and the first
  // reject.
  list.mockResolvedValueOnce(pageOf(['c1'], null, { ...access, version: 'b'.repeat(64) }));
  await store.refresh();
  expect(await store.retry()).toBe(false);
  expect([now().mutation_status, manage.mock.calls.length]).toEqual(['conflict', 3]);
});

it('keeps its rows through an outage, but not through a page that repeats one', async () => {
  const { store, list, now } = await openStore();
  list.mockRejectedValueOnce(createBackendError());
  await store.loadMore();
  expect(now()).toMatchObject({
    status: 'ready',
    error: 'NETWORK_UNAVAILABLE',
    items: { length: 1 },
  });
  // The second page brings c1 again. Rows that overlap cannot be joined to the list, so rows and
  // rights are dropped, whereas the failed read above left both the row and the status 'ready'.
  list.mockResolvedValueOnce(pageOf(['c1']));
  await store.loadMore();
  expect(now()).toMatchObject({ status: 'error', items: [], write_access: null });
});

it('says that nothing came until a read in the background brings it', async () => {
  const { store, list, now } = await openStore();
  list.mockRejectedValueOnce(createBackendError());
  await store.refresh();
  // Holding the answer back makes the state during the read visible: the error stays until the
  // page is there.
  const late = Promise.withResolvers<ReturnType<typeof pageOf>>();
  list.mockReturnValueOnce(late.promise);
  const syncing = store.sync();
  expect(now()).toMatchObject({ status: 'error', error: 'NETWORK_UNAVAILABLE' });
  late.resolve(pageOf(['c1']));
  await syncing;
  expect(now()).toMatchObject({ status: 'ready', error: null, items: { length: 1 } });
});

it('lets a command overtake a read in the background, and drops its late answer', async () => {
  const { store, list, now } = await openStore();
  const late = Promise.withResolvers<ReturnType<typeof pageOf>>();
  // The order matters: the held page goes to the sync, the empty one to the read that follows the
  // confirmed command. When the held page arrives last, it must not bring c1 back.
  list.mockReturnValueOnce(late.promise).mockResolvedValueOnce(pageOf([]));
  const syncing = store.sync();
  expect(await store.submitRow('accept', 'c1')).toBe(true);
  late.resolve(pageOf(['c1']));
  await syncing;
  expect(now().items).toEqual([]);
});

it('carries out what is pressed while more rows are on their way', async () => {
  const { store, list, manage } = await openStore();
  const more = Promise.withResolvers<ReturnType<typeof pageOf>>();
  list.mockReturnValueOnce(more.promise);
  // Not awaited, since its page is released only after the command has been given; waiting here
  // would never end.
  void store.loadMore();
  const accepted = store.submitRow('accept', 'c1');
  more.resolve(pageOf(['c2']));
  expect(await accepted).toBe(true);
  expect(manage).toHaveBeenCalledOnce();
});

it('asks nobody who is oneself or stands otherwise by now', async () => {
  const { store, list, probe, manage, now } = await openStore();
  // No tie and no connection id: there is nothing to remove, but a request is possible. The answer
  // stays in place for each question of this test.
  probe.mockResolvedValue({
    data: {
      success: true,
      status: 'none',
      connection: null,
      can_message: false,
      revision: 0,
      connection_id: null,
      write_access: access,
    },
  });
  // w1 is the context the store itself acts for, so the request is turned down.
  expect(await store.requestTarget({ ...ada, context_id: 'w1' })).toBe(false);
  const reads = list.mock.calls.length;
  expect(await store.actOnTarget('remove', ada)).toBe(false);
  // What has changed there has changed the counts too.
  expect(list).toHaveBeenCalledTimes(reads + 1);
  // Neither attempt reached manage, and neither left an error or an open command behind.
  expect([now().mutation_status, now().error, manage.mock.calls]).toEqual(['idle', null, []]);
  expect(await store.requestTarget(ada)).toBe(true);
});

// The first card is complete and its id is percent-encoded in the path. Each of the others spoils
// one thing, an empty name, a masked identity, a private label or a different context id, and gets
// no link.
it.each([
  [{}, '/ProfiloAzienda?companyId=a%20b'],
  [{ name: '' }, null],
  [{ identity_mode: 'masked' }, null],
  [{ private_label: 'Riservata' }, null],
  [{ context_id: 'another' }, null],
])('opens only a card that names its party: %o', (change, path) => {
  const other = { id: 'a b', name: 'Forno', ...change };
  expect(
    connectionProfilePath({ other_context_type: 'company', other_context_id: 'a b', other }),
  ).toBe(path);
});

it('marks growth and lower bounds in the header', () => {
  // Only the first figure is declared inexact. 1500 becomes '+1,5K+': the leading plus marks
  // growth, the trailing one a lower bound. Zero gets no plus, and the 3 to review is not growth.
  // Without insights a dash is shown.
  const inexact = { ...insights, exact: { connections_this_week: false } };
  const keys = Object.keys(insights) as (keyof typeof insights)[];
  expect(keys.map((key) => insightFigure(inexact, key))).toEqual(['+1,5K+', '0', '3']);
  expect(insightFigure(null, 'radar_this_week')).toBe('—');
});

const toAda = { target_context_type: 'worker', target_context_id: 'ada' };
/**
 * What a block command carries when the caller names neither reason nor source; inChat replaces
 * the source.
 */
const usual = { ...acting, reason: 'user_choice', source_type: 'profile' };
const inChat = { source_type: 'chat', source_id: 'talk' };
// An object is the call with its parameters, a string the refusal. A null cursor is left out,
// 'remove' is sent as 'unblock', and a block command without an action means 'block'. Counting
// followers works without an acting context, adding one does not.
it.each([
  [readList, { ...me, cursor: null }, { get_network_commands: { ...acting, action: 'list' } }],
  [readList, { ...me, limit: 51 }, '400 INVALID_NETWORK_READ'],
  [
    blockOperation,
    { ...me, ...toAda, action: 'remove' },
    { manage_context_block: { ...usual, ...toAda, action: 'unblock' } },
  ],
  [
    blockOperation,
    { ...me, ...inChat },
    { manage_context_block: { ...usual, ...inChat, action: 'block' } },
  ],
  [blockOperation, { ...me, target_context_type: 'worker' }, '400 TARGET_CONTEXT_REQUIRED'],
  [
    followOperation,
    { ...toAda, action: 'count' },
    { manage_follow_radar: { ...toAda, action: 'count' } },
  ],
  [followOperation, { ...toAda, action: 'add' }, '400 INVALID_CONTEXT'],
  [followOperation, { action: 'watch' }, '400 INVALID_ACTION'],
])('%#: sends or refuses a command', (operation, command, outcome) => {
  expect(outcomeOf(operation, command)).toEqual(outcome);
});
