import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { createLatest } from '#core/data/currency.ts';
import { isRecord } from '#core/data/guards.ts';
import { createResource } from '#core/data/resource.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  type InboxItem,
  type NotificationInbox,
  type NotificationTarget,
  notificationTarget,
} from '#core/routing/notificationLinks.ts';
import type { InboxAction, InboxChange, NotificationOperations } from './inbox.records.ts';
import { createPresses } from './presses.controller.ts';
import { reconcileNotifications } from './reconcile.controller.ts';

export type InboxService = NotificationEvents &
  Pick<NotificationOperations, 'getNotifications' | 'updateNotifications'>;

interface InboxOptions {
  service: InboxService;
  acting: Acting;
  /** The account is still the current one, and its session takes commands. */
  isCurrent(): boolean;
  onOpen(target: NotificationTarget): void;
}

export interface InboxState {
  /** The last list that passed its check. It stays beside an `error`, and while presses wait. */
  data: NotificationInbox | null;
  loading: boolean;
  /** The list never came and is asked for again. */
  retrying: boolean;
  error: boolean;
  /** The error follows a press, not a read in the background. */
  hasActionFailed: boolean;
  busy: boolean;
  /** In the background nothing can be pressed. */
  paused: boolean;
  /** Pressed, and perhaps not yet confirmed. */
  pressed: ReadonlySet<string>;
  connectionError: boolean;
  archiveOpen: boolean;
  archiveItems: readonly InboxItem[];
  archiveLoading: boolean;
  archiveError: boolean;
}

const noItems: readonly InboxItem[] = [];

/** The inbox of one context, shared by the bell and the notification centre. */
export function createNotificationInbox({ service, acting, isCurrent, onOpen }: InboxOptions) {
  const flags = { isActive: false, isLive: true, archiveOpen: false };
  const canAct = () => flags.isActive && isCurrent();
  /** Only the last thing that was tapped may open, and nothing once the person has gone elsewhere. */
  const taps = createLatest(canAct);
  let opened: unknown = null;
  let shown: NotificationInbox | null = null;

  const read = (include_archived: boolean, assertCurrent: () => void) =>
    service.getNotifications({ ...acting, limit: 100, include_archived }, { assertCurrent });
  const list = createResource<NotificationInbox, InboxChange>({
    async read(assertCurrent) {
      const inbox = await read(false, assertCurrent);
      presses.compare(inbox);
      return inbox;
    },
    send: (change) => service.updateNotifications({ ...acting, ...change }),
    // No action is sent twice: the read that follows every failure shows what became of it.
    isRefusal: () => true,
    hints: reconcileNotifications(service, acting, (isLive) => set({ isLive })),
  });
  const presses = createPresses({
    canAct,
    isDue: (change) => 'ids' in change || itemOf(change.notification_id) !== undefined,
    send: list.give,
    onChange: () => set(),
  });
  const history = createResource({
    read: (assertCurrent) => read(true, assertCurrent),
    isPassing: () => false,
  });

  function describe(): InboxState {
    const { value, error, saving, refreshing } = list.getSnapshot();
    const past = history.getSnapshot();
    const pressed = presses.pressed();
    // Somebody who archives one after the other would hit the wrong one if the cards moved meanwhile.
    if (pressed.size === 0) shown = value;
    return {
      data: shown,
      loading: flags.isActive && value === null && error === null,
      retrying: value === null && refreshing,
      error: error !== null || presses.hasFailed(),
      hasActionFailed: presses.hasFailed(),
      busy: !flags.isActive || saving,
      paused: !flags.isActive,
      pressed,
      connectionError: !flags.isLive,
      archiveOpen: flags.archiveOpen,
      archiveItems: past.value?.items ?? noItems,
      archiveLoading: past.status === 'loading' || past.refreshing,
      archiveError: past.status === 'error',
    };
  }
  const state = createSnapshot(describe());
  function set(change: Partial<typeof flags> = {}): void {
    Object.assign(flags, change);
    const [last, next] = [state.getSnapshot(), describe()];
    // A re-read that finds nothing new must not render the shell's frame.
    const names = Object.keys(next) as (keyof InboxState)[];
    if (names.some((name) => last[name] !== next[name])) state.publish(next);
  }
  list.subscribe(() => set());
  history.subscribe(() => set());

  const itemOf = (id: unknown) => list.getSnapshot().value?.items.find((item) => item.id === id);

  /** True when it was confirmed, and for `clicked` when it led somewhere. */
  async function mutate(action: InboxAction, notification_id: string): Promise<boolean> {
    if (!itemOf(notification_id)) return false;
    const isLatest = action === 'clicked' ? taps.begin() : canAct;
    const isDone = await presses.add({ action, notification_id });
    if (!isDone || action !== 'clicked') return isDone;
    // Only what the list still holds is opened.
    const isListed = isLatest() && list.getSnapshot().error === null;
    const item = isListed ? itemOf(notification_id) : undefined;
    const target = item && notificationTarget(item);
    if (target) onOpen(target);
    return Boolean(target);
  }

  async function refresh(): Promise<boolean> {
    const isRead = canAct() && (await list.refresh());
    if (isRead) presses.forgetFailures();
    return isRead;
  }

  function setArchiveOpen(archiveOpen: boolean): void {
    if (archiveOpen === flags.archiveOpen || (archiveOpen && !canAct())) return;
    history.reset();
    if (archiveOpen) void history.refresh();
    set({ archiveOpen });
  }

  /** A tap that is still on its way opens nothing, and the next visit begins with what is new. */
  function leaveCentre(): void {
    taps.retire();
    presses.forgetFailures();
    setArchiveOpen(false);
  }

  /** A message of the push worker, which tells every open window whatever its context. */
  async function hearPush(message: unknown): Promise<void> {
    if (
      !isRecord(message) ||
      message.context_type !== acting.context_type ||
      message.context_id !== acting.context_id
    )
      return;
    if (message.type === 'VeskPushNotificationReceived') await refresh();
    if (message.type !== 'VeskPushNotificationOpen') return;
    // A press on a system notification brings the page back, and can be heard before the page is.
    if (!flags.isActive) opened = message;
    if (!(await refresh())) return;
    const item = itemOf(message.notification_id);
    if (item && notificationTarget(item)) await mutate('clicked', item.id);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    refresh,
    mutate,
    async markAllRead(): Promise<boolean> {
      const items = list.getSnapshot().value?.items ?? [];
      const ids = items.filter(({ is_read }) => !is_read).map(({ id }) => id);
      return ids.length > 0 && presses.add({ action: 'mark_read', ids });
    },
    setArchiveOpen,
    leaveCentre,
    refreshArchive: async () => flags.archiveOpen && history.refresh(),
    hearPush,
    /** In the background hints wait for the return. */
    setActive(isActive: boolean) {
      if (!isActive) leaveCentre();
      set({ isActive });
      list.setActive(isActive);
      if (isActive) presses.resume();
      if (!isActive || !opened) return;
      void hearPush(opened);
      opened = null;
    },
    dispose() {
      flags.isActive = false;
      state.clear();
      presses.dropAll();
      list.dispose();
      history.dispose();
    },
  });
}

export type InboxController = ReturnType<typeof createNotificationInbox>;
