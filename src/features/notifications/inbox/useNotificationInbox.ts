import { useEffect, useMemo } from 'react';
import { isRecord } from '#core/data/guards.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import { isForOtherProfileText } from '#core/routing/pushedNotice.ts';
import type { NotificationTarget } from '#core/routing/notificationLinks.ts';
import { toast } from '#ui/overlays/toast.tsx';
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
    const hear = ({ data }: MessageEvent) => {
      const { type, context_id: meantFor } = isRecord(data) ? data : {};
      const isOthers = typeof meantFor === 'string' && meantFor !== acting.context_id;
      // The browser has brought some tab to the front, and each may show another profile.
      if (type === 'VeskPushNotificationOpen' && isOthers) toast.error(isForOtherProfileText);
      else void inbox.hearPush(data);
    };
    navigator.serviceWorker?.addEventListener('message', hear);
    return () => navigator.serviceWorker?.removeEventListener('message', hear);
  }, [inbox, acting]);
  useEffect(() => {
    inbox.setActive(foreground);
    if (foreground) return onComeback(() => inbox.setActive(true));
  }, [inbox, foreground]);

  return useMemo(() => ({ ...inbox, ...state }), [inbox, state]);
}
