import { afterEach, expect, it, vi } from 'vitest';
import type { HintOptions } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { ModerationService } from './queue.adapter.ts';
import { createPostModerationController } from './queue.controller.ts';

const post = (id: string, revision = 1) => ({ id, revision, content: 'Testo' });
const page = (items: object[], next_cursor: unknown = null) => ({
  data: { items, has_more: next_cursor !== null, next_cursor },
});
const settled = () => new Promise((resolve) => setTimeout(resolve));

afterEach(() => vi.unstubAllGlobals());

async function open(first = page([post('p1')])) {
  const listPending = vi.fn(async (_asked: object) => first);
  const updateModerationStatus = vi.fn<ModerationService['updateModerationStatus']>(
    async (id, status) => ({ data: { success: true, status, post_id: id, report_id: id } }),
  );
  const live = { interactive: true, hint() {}, watch: {} as HintOptions };
  const queue = createPostModerationController({
    acting: { context_type: 'worker', context_id: 'w1', expected_account_id: 'a1' },
    service: {
      listPending,
      updateModerationStatus,
      subscribePostActivityEvents(listener, watch) {
        live.hint = () => listener({ type: 'changed', domain: 'post_activity', ...watch });
        live.watch = watch;
        return Object.assign(() => {}, { ready: Promise.resolve() });
      },
    } as ModerationService,
    isInteractive: () => live.interactive,
    onDecided() {},
  });
  queue.resume();
  await settled();
  const entry = queue.getSnapshot().items[0]!;
  return { queue, entry, live, listPending, send: updateModerationStatus };
}

it.each([
  ['a revision of 0', page([post('p1', 0)])],
  ['no id', page([{ revision: 1 }])],
  ['a list as its cursor', page([post('p1')], [])],
])('refuses a page with %s', async (_what, reply) => {
  expect((await open(reply)).queue.getSnapshot()).toMatchObject({ phase: 'error', items: [] });
});

it('shows a repeated item once, and refuses a page that leads to itself', async () => {
  const { queue, listPending } = await open(page([post('p1')], { at: 1 }));
  listPending.mockResolvedValue(page([post('p1'), post('p2')], { at: 2 }));
  await queue.more();
  await queue.more();
  const shown = { items: [{ id: 'p1' }, { id: 'p2' }], needsCheck: true };
  expect(queue.getSnapshot()).toMatchObject(shown);
});

it('locks, moves and drops nothing for what others did', async () => {
  const { queue, entry, live, listPending, send } = await open(
    page([post('p2'), post('p1')], { at: 1 }),
  );
  listPending.mockResolvedValueOnce(page([post('p0')]));
  await queue.more();
  const { mediaRevision } = queue.getSnapshot();
  const late = Promise.withResolvers<ReturnType<typeof page>>();
  listPending.mockReturnValueOnce(late.promise);
  live.hint();
  expect(queue.getSnapshot()).toMatchObject({
    busy: false,
    needsCheck: false,
    items: { length: 3 },
  });
  late.resolve(page([post('p3'), post('p2'), post('p0', 2)]));
  await settled();
  const [p2, p1, p0, p3] = [post('p2'), post('p1'), post('p0', 2), post('p3')].map(
    ({ id, revision }) => ({ id, revision }),
  );
  const items = [p2, { ...p1, isSettled: true }, p0, p3];
  expect(queue.getSnapshot()).toMatchObject({ items, mediaRevision, needsCheck: false });

  listPending.mockResolvedValue(page([post('p3'), post('p0', 2)]));
  await queue.decide(entry, 'approved', 'compliant');
  await settled();
  expect(send).toHaveBeenCalledOnce();
  expect(queue.getSnapshot()).toMatchObject({ items: [p0, p3], needsCheck: false });
});

it('reads once more for hints that come during a read', async () => {
  const { queue, live, listPending } = await open();
  for (let i = 0; i < 3; i += 1) live.hint();
  await settled();
  expect(listPending).toHaveBeenCalledTimes(3);
  expect(queue.getSnapshot().needsCheck).toBe(false);
});

it.each(['a read', 'a decision'])(
  'opens its live link again when that is back during %s',
  async (what) => {
    const { queue, entry, live, listPending, send } = await open();
    const late = Promise.withResolvers<void>();
    if (what === 'a read') {
      listPending.mockImplementationOnce(() => late.promise.then(() => page([post('p1')])));
      void queue.refresh();
    } else {
      const data = { success: true, status: 'approved', post_id: 'p1', report_id: 'p1' } as const;
      send.mockImplementationOnce(() => late.promise.then(() => ({ data })));
      void queue.decide(entry, 'approved', 'compliant');
    }
    const lost = live.watch;
    lost.onClose!(createBackendError());
    lost.onBack!();
    expect(live.watch).not.toBe(lost);
    listPending.mockResolvedValue(page([post('p2')]));
    late.resolve();
    await settled();
    const { items, needsCheck, error } = queue.getSnapshot();
    expect([items.at(-1)?.id, needsCheck, error]).toEqual(['p2', false, null]);
  },
);

it('reads the other queue again too once its live link is back', async () => {
  const { queue, live, listPending } = await open();
  queue.select('reports');
  await settled();
  live.watch.onClose!(createBackendError());
  live.watch.onBack!();
  await settled();
  const before = listPending.mock.calls.length;
  queue.select('posts');
  await settled();
  expect(listPending.mock.calls.length).toBe(before + 1);
});

it.each([
  [1, 1],
  [2, 0],
])('decides after a re-read only on the same revision (%i)', async (revision, sent) => {
  const { queue, entry, listPending, send } = await open();
  listPending.mockResolvedValue(page([post('p1', revision)]));
  await queue.refresh();
  await queue.decide(entry, 'rejected', 'spam');
  expect(send).toHaveBeenCalledTimes(sent);
});

it.each<[string, () => Promise<{ data: unknown }>]>([
  ['an outage', () => Promise.reject(createBackendError())],
  ['a 422', () => Promise.reject(createBackendError(422))],
  ['another status', async () => ({ data: { success: true, status: 'approved', post_id: 'p1' } })],
])('keeps the decision after %s, and reads nothing until it is settled', async (_what, reply) => {
  const { queue, entry, live, listPending, send } = await open();
  send.mockImplementationOnce(reply);
  await queue.decide(entry, 'rejected', 'spam');
  live.hint();
  live.watch.onError!(createBackendError());
  expect(queue.getSnapshot().error).toContain('Esito non confermato');
  expect(listPending).toHaveBeenCalledOnce();
  await queue.retry();
  expect(send.mock.calls[1]![2]).toEqual(send.mock.calls[0]![2]);
  expect(queue.getSnapshot().intent).toBeNull();
  expect(listPending).toHaveBeenCalledTimes(2);
});

it('keeps a decision that was cut off by leaving the page', async () => {
  const { queue, entry, live, send } = await open();
  send.mockImplementationOnce(async (_id, _status, _options, guard) => {
    live.interactive = false;
    return { data: guard!.assertCurrent!() };
  });
  await queue.decide(entry, 'rejected', 'spam');
  expect(queue.getSnapshot().intent).not.toBeNull();
});

it.each([
  [409, { phase: 'ready', intent: null, needsCheck: true }],
  [403, { phase: 'forbidden', intent: null, items: [] }],
])('drops a decision that is refused with %i', async (status, state) => {
  const { queue, entry, send } = await open();
  send.mockRejectedValueOnce(createBackendError(status));
  await queue.decide(entry, 'approved', 'compliant');
  expect(queue.getSnapshot()).toMatchObject(state);
});

it('sends nothing offline or from the background', async () => {
  const { queue, entry, live, send } = await open();
  live.interactive = false;
  await queue.decide(entry, 'approved', 'compliant');
  live.interactive = true;
  vi.stubGlobal('navigator', { onLine: false });
  await queue.decide(entry, 'approved', 'compliant');
  expect(send).not.toHaveBeenCalled();
});
