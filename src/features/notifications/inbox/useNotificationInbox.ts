import { useEffect, useMemo } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { NotificationTarget } from '#core/routing/notificationLinks.ts';
import {
  createNotificationInbox,
  type InboxController,
  type InboxService,
  type InboxState,
} from './inbox.controller.ts';

interface NotificationInboxOptions extends Pick<ScreenRuntime, 'acting' | 'authGeneration'> {
  service: InboxService;
  foreground: boolean;
  isCurrent(): boolean;
  onOpen(target: NotificationTarget): void;
}

export type NotificationInboxStore = InboxState &
  Pick<
    InboxController,
    'refresh' | 'mutate' | 'markAllRead' | 'setArchiveOpen' | 'refreshArchive' | 'leaveCentre'
  >;

/** Another account, session or context gets another inbox, and late answers none. */
export function useNotificationInbox(options: NotificationInboxOptions): NotificationInboxStore {
  const { service, acting, authGeneration, foreground } = options;
  const calls = useStable({ isCurrent: options.isCurrent, onOpen: options.onOpen });
  const [state, inbox] = useController<InboxState, InboxController>(
    () => createNotificationInbox({ service, acting, ...calls }),
    JSON.stringify([acting, authGeneration]),
  );

  useEffect(() => {
    const hear = ({ data }: MessageEvent) => void inbox.hearPush(data);
    navigator.serviceWorker?.addEventListener('message', hear);
    return () => navigator.serviceWorker?.removeEventListener('message', hear);
  }, [inbox]);
  useEffect(() => {
    inbox.setActive(foreground);
    if (foreground) return onComeback(() => inbox.setActive(true));
  }, [inbox, foreground]);

  return useMemo(() => ({ ...inbox, ...state }), [inbox, state]);
}
