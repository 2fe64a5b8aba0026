/*
 * Runs the hooks behind the header's counts for as long as it is mounted. The inbox and the
 * connection count start from the same `reader`, and their results go up together through
 * `onChange`. On the way the inbox also serves `useTeamChanges`, and the accepted connections go
 * to `useFeedOfConnections`.
 */
import { useLayoutEffect } from 'react';
import { buildPostScope } from '#core/identity/actingScope.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import {
  type NotificationTarget,
  notificationTargetPath,
} from '#core/routing/notificationLinks.ts';
import { useWaitingMessages } from '#features/chat/outbox/useWaitingMessages.ts';
import { usePendingConnectionCount } from '#features/network/connections/usePendingConnectionCount.ts';
import { useNotificationInbox } from '#features/notifications/inbox/useNotificationInbox.ts';
import type { FrameValue } from './frameContext.ts';
import { useFeedOfConnections } from './useHomeFeed.ts';
import type { Shell } from './useShell.ts';
import { useTeamChanges } from './useTeamChanges.ts';

export interface FrameCountsProps {
  shell: Shell;
  foreground: boolean;
  onChange(counts: FrameValue): void;
}

/**
 * Reads what the header counts and hands it on, and sends the messages that wait for a network. Nothing of it
 * is seen, so its code may come late.
 */
export default function FrameCounts({ shell, foreground, onChange }: FrameCountsProps) {
  const { services, accountId, auth, user, scope } = shell;

  function open(target: NotificationTarget): void {
    // The post's page then leads back here.
    if ('thing' in target && target.thing === 'post') {
      shell.post.onOpenSupabaseDetail({ id: target.id });
    } else void shell.navigate(notificationTargetPath(target));
  }
  // `foreground` is fixed for this render, whereas `isCurrent` is a function and can be asked
  // again later.
  const reader = {
    acting: shell.runtime.acting,
    accountId,
    authGeneration: auth.authGeneration,
    scope,
    foreground,
    isCurrent: shell.isInteractive,
  };
  const inbox = useNotificationInbox({
    ...reader,
    service: services.notificationService,
    onOpen: open,
  });
  const connections = usePendingConnectionCount({
    ...reader,
    networkService: services.networkService,
    notificationService: services.notificationService,
  });
  useWaitingMessages(accountId, shell.pageServices);
  useTeamChanges({
    accountId,
    inbox,
    actsForCompany: scope.context_type === 'company',
    refresh: shell.contexts.recheck,
  });
  useFeedOfConnections(buildPostScope(user, scope), connections?.accepted);
  // Must stay the same object while both parts do: the effect below sets state in `Frame`, which
  // draws this component again, so a new object at each render would go round without end.
  const counts = useForParts([inbox, connections], () => ({ inbox, connections }));
  // A layout effect, so the header has the new counts before the browser paints.
  useLayoutEffect(() => onChange(counts), [counts, onChange]);
  return null;
}
