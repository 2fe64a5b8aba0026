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
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { InboxAction, InboxChange, NotificationOperations } from './inbox.records.ts';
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
  /** The last list that passed its check. It stays beside an `error`. */
  data: NotificationInbox | null;
  loading: boolean;
  /** The list never came and is asked for again. */
  retrying: boolean;
  error: boolean;
  /** The error follows a press, not a read in the background. */
  hasActionFailed: boolean;
  busy: boolean;
  connectionError: boolean;
  archiveOpen: boolean;
  archiveItems: readonly InboxItem[];
  archiveLoading: boolean;
  archiveError: boolean;
}

const noItems: readonly InboxItem[] = [];

/** The inbox of one context, shared by the bell and the notification centre. */
export function createNotificationInbox({ service, acting, isCurrent, onOpen }: InboxOptions) {
  const flags = { isActive: false, isLive: true, archiveOpen: false, hasActionFailed: false };
  const canAct = () => flags.isActive && isCurrent();
  const actions = createLatest(canAct);
  /** Counts reads and failures, to tell a read that began after a failure from one before it. */
  let step = 0;
  let failedAt = 0;
  let opened: unknown = null;

  const read = (include_archived: boolean, assertCurrent: () => void) =>
    service.getNotifications({ ...acting, limit: 100, include_archived }, { assertCurrent });
  const list = createResource<NotificationInbox, InboxChange>({
    async read(assertCurrent) {
      const begunAt = ++step;
      const inbox = await read(false, assertCurrent);
      if (begunAt > failedAt) flags.hasActionFailed = false;
      return inbox;
    },
    send: (change) => service.updateNotifications({ ...acting, ...change }),
    // No action is sent twice: the read that follows every failure shows what became of it.
    isRefusal: () => true,
    hints: reconcileNotifications(service, acting, (isLive) => set({ isLive })),
  });
  const history = createResource({
    read: (assertCurrent) => read(true, assertCurrent),
    isPassing: () => false,
  });

  function describe(): InboxState {
    const { value, error, saving, refreshing } = list.getSnapshot();
    const past = history.getSnapshot();
    return {
      data: value,
      loading: flags.isActive && value === null && error === null,
      retrying: value === null && refreshing,
      error: error !== null || flags.hasActionFailed,
      hasActionFailed: flags.hasActionFailed,
      busy: !flags.isActive || saving,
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

  /** True when it was confirmed and the list has been read since. */
  async function send(change: InboxChange): Promise<boolean> {
    if (!canAct() || list.getSnapshot().saving || tellOffline()) return false;
    const isLatest = actions.begin();
    const { end } = await list.give(change);
    if (!isLatest()) return false;
    // The read that the failure has just begun leaves the alert, or nobody would see it.
    if (end === 'refused') failedAt = step;
    set({ hasActionFailed: end === 'refused' });
    return end === 'done' && list.getSnapshot().error === null;
  }

  async function mutate(action: InboxAction, notification_id: string): Promise<boolean> {
    if (!itemOf(notification_id) || !(await send({ action, notification_id }))) return false;
    if (action !== 'clicked') return true;
    // Only what the list still holds is opened.
    const item = itemOf(notification_id);
    const target = item && notificationTarget(item);
    if (target) onOpen(target);
    return Boolean(target);
  }

  const refresh = async () => canAct() && list.refresh();

  function setArchiveOpen(archiveOpen: boolean): void {
    if (archiveOpen === flags.archiveOpen || (archiveOpen && !canAct())) return;
    history.reset();
    if (archiveOpen) void history.refresh();
    set({ archiveOpen });
  }

  /** A tap that is still on its way opens nothing, and the next visit begins with what is new. */
  function leaveCentre(): void {
    actions.retire();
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
      return ids.length > 0 && send({ action: 'mark_read', ids });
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
      if (!isActive || !opened) return;
      void hearPush(opened);
      opened = null;
    },
    dispose() {
      flags.isActive = false;
      state.clear();
      list.dispose();
      history.dispose();
    },
  });
}

export type InboxController = ReturnType<typeof createNotificationInbox>;
