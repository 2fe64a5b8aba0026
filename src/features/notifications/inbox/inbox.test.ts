import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HintOptions, RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { createNotificationInbox, type InboxService } from './inbox.controller.ts';
import { inboxItem, requestItem } from './inbox.fixtures.ts';

const context = { context_type: 'worker', context_id: 'w1' } as const;
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function openInbox() {
  const backend = { items: [requestItem, inboxItem(), inboxItem({ id: 'old', is_read: true })] };
  const read = vi.fn<InboxService['getNotifications']>(async () => ({
    items: backend.items,
    unreadCount: 2,
    hasUnreadMessages: false,
  }));
  const update = vi.fn<InboxService['updateNotifications']>(async () => ({
    success: true,
    updated: 1,
  }));
  const onOpen = vi.fn<(target: object) => void>();
  let channel: { listener(hint: RealtimeHintEvent): void; options: HintOptions };
  const inbox = createNotificationInbox({
    service: {
      getNotifications: read,
      updateNotifications: update,
      subscribeNotificationEvents(listener, options) {
        channel = { listener, options };
        return Object.assign(() => options.onClose?.(), { ready: Promise.resolve() });
      },
    },
    acting: { ...context, expected_account_id: 'a1' },
    isCurrent: () => true,
    onOpen,
  });
  inbox.setActive(true);
  await pass();
  read.mockClear();
  const hint = (more = {}) =>
    channel.listener({ type: 'notifications_changed', ...context, ...more });
  return { inbox, backend, read, update, onOpen, hint, options: channel!.options };
}

it('a burst of hints costs one read, and a lost channel is told until it is back', async () => {
  const { inbox, read, hint, options } = await openInbox();
  expect(options.expected_account_id).toBe('a1');
  for (let n = 0; n < 5; n += 1) {
    hint();
    await pass(20);
  }
  expect(read).not.toHaveBeenCalled();
  await pass(80);
  expect(read).toHaveBeenCalledTimes(1);

  options.onError!(createBackendError());
  hint({ reason: 'online' });
  expect(inbox.getSnapshot().connectionError).toBe(true);
  hint({ reason: 'reconnected' });
  expect(inbox.getSnapshot().connectionError).toBe(false);
});

it('keeps the list beside a failed read or action, until a later read succeeds', async () => {
  const { inbox, read, update, onOpen } = await openInbox();
  const { data } = inbox.getSnapshot();
  read.mockRejectedValueOnce(createBackendError());
  await inbox.refresh();
  expect(inbox.getSnapshot()).toMatchObject({ data, error: true });

  update.mockRejectedValueOnce(createBackendError());
  expect(await inbox.mutate('clicked', 'r1')).toBe(false);
  await pass();
  expect(inbox.getSnapshot()).toMatchObject({ data, error: true, busy: false });
  await inbox.refresh();
  expect(inbox.getSnapshot().error).toBe(false);
  expect(onOpen).not.toHaveBeenCalled();
});

type Opened = Awaited<ReturnType<typeof openInbox>>;
it.each<[string, (opened: Opened) => unknown]>([
  ['it has left the list', ({ backend }) => (backend.items = [])],
  ['the list cannot be read', ({ read }) => read.mockRejectedValue(createBackendError())],
  ['the person went to another page', ({ inbox }) => inbox.leaveCentre()],
  ['the context was left', ({ inbox }) => inbox.dispose()],
  [
    'the application was in the background',
    ({ inbox }) => [inbox.setActive(false), inbox.setActive(true)],
  ],
])('a tap opens nothing when %s meanwhile', async (_case, happen) => {
  const opened = await openInbox();
  const tap = opened.inbox.mutate('clicked', 'r1');
  happen(opened);
  expect(await tap).toBe(false);
  expect(opened.onOpen).not.toHaveBeenCalled();
});

it('presses wait for their turn, also behind a refusal, and the list moves when all have ended', async () => {
  const { inbox, backend, update } = await openInbox();
  const all = backend.items;
  update.mockImplementation(async (change) => {
    if (!('notification_id' in change)) return { success: true, updated: 2 };
    if (change.notification_id === 'n1') throw createBackendError(409);
    backend.items = backend.items.filter(({ id }) => id !== change.notification_id);
    expect(inbox.getSnapshot()).toMatchObject({ data: { items: all }, hasActionFailed: false });
    return { success: true, updated: 1 };
  });
  const ends = await Promise.all([
    inbox.mutate('archive', 'gone'),
    inbox.markAllRead(),
    inbox.mutate('archive', 'r1'),
    inbox.mutate('archive', 'r1'),
    inbox.mutate('mark_read', 'r1'),
    inbox.mutate('archive', 'n1'),
    inbox.mutate('archive', 'old'),
  ]);
  expect(ends).toEqual([false, true, true, true, false, false, true]);
  expect(update.mock.calls.map(([{ action, ...about }]) => [action, about])).toMatchObject([
    ['mark_read', { ids: ['r1', 'n1'] }],
    ['archive', { notification_id: 'r1' }],
    ['archive', { notification_id: 'n1' }],
    ['archive', { notification_id: 'old' }],
  ]);
  await pass();
  const { data, hasActionFailed, pressed } = inbox.getSnapshot();
  expect([data!.items.map(({ id }) => id), hasActionFailed, pressed.size]).toEqual([
    ['n1'],
    true,
    0,
  ]);
});

it('what waits in the background goes out on the return, and a lost reply needs no complaint', async () => {
  const { inbox, backend, update } = await openInbox();
  update.mockImplementationOnce(async () => {
    await Promise.resolve();
    inbox.setActive(false);
    backend.items = backend.items.slice(1);
    throw createBackendError();
  });
  const [first, second] = [inbox.mutate('archive', 'r1'), inbox.mutate('archive', 'n1')];
  expect(await first).toBe(false);
  expect(update).toHaveBeenCalledTimes(1);
  inbox.setActive(true);
  expect(await second).toBe(true);
  await pass();
  expect(inbox.getSnapshot().hasActionFailed).toBe(false);
});

it('complains of nothing that the network took away, once that is back', async () => {
  const { inbox, backend, update } = await openInbox();
  const isOnline = vi.spyOn(navigator, 'onLine', 'get');
  update.mockImplementationOnce(async () => {
    isOnline.mockReturnValue(false);
    throw createBackendError();
  });
  const waiting = [inbox.mutate('archive', 'r1'), inbox.mutate('archive', 'n1')];
  expect(await Promise.all(waiting)).toEqual([false, false]);
  isOnline.mockRestore();
  await pass();
  expect(update).toHaveBeenCalledTimes(1);
  expect(inbox.getSnapshot()).toMatchObject({ data: backend, hasActionFailed: false });
});

it('follows the push worker for its own context only', async () => {
  const { inbox, read, update, onOpen } = await openInbox();
  const open = { type: 'VeskPushNotificationOpen', ...context, notification_id: 'r1' };
  await inbox.hearPush({ ...open, context_id: 'w2' });
  expect(read).not.toHaveBeenCalled();
  await inbox.hearPush({ ...context, type: 'VeskPushNotificationReceived' });
  await inbox.hearPush({ ...open, notification_id: 'n1' });
  expect([read.mock.calls.length, update.mock.calls.length]).toEqual([2, 0]);
  await inbox.hearPush(open);
  expect(onOpen).toHaveBeenCalledExactlyOnceWith({ connectionId: 'c1', view: 'received' });

  // Pressed while the page was hidden: it opens with the return, once.
  inbox.setActive(false);
  await inbox.hearPush(open);
  expect(onOpen).toHaveBeenCalledTimes(1);
  for (const isActive of [true, false, true]) {
    inbox.setActive(isActive);
    await pass();
  }
  expect(onOpen).toHaveBeenCalledTimes(2);
});

it('reads the history afresh at every opening, and closes it in the background', async () => {
  const { inbox, read } = await openInbox();
  for (const isOpen of [true, true, false, true]) {
    inbox.setArchiveOpen(isOpen);
    await pass();
  }
  expect(read.mock.calls).toMatchObject([
    [{ include_archived: true }, {}],
    [{ include_archived: true }, {}],
  ]);
  inbox.setActive(false);
  expect(inbox.getSnapshot()).toMatchObject({ archiveOpen: false, archiveItems: [] });
});
