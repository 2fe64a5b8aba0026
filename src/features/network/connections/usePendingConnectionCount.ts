/*
 * Supplies the number of received requests and of accepted connections for the acting context,
 * taken from the summary of a network page. The resource is keyed by owner and authGeneration and
 * reads while in the foreground; hints and the context's own settled changes cause further reads.
 * The two numbers differ in strictness: an inexact count of requests fails the whole read, an
 * inexact count of connections merely becomes null.
 */
import { useEffect } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { isOwnChange } from './connection.records.ts';
import type { ContextNetworkPage } from './networkList.records.ts';
import type { NetworkService } from './networkStore.records.ts';

interface PendingConnectionOptions
  extends Pick<ScreenRuntime, 'acting' | 'accountId' | 'scope' | 'authGeneration'> {
  networkService: NetworkService | undefined;
  notificationService: NotificationEvents;
  foreground: boolean;
}

/**
 * A count of 4 is returned only if it is marked exact; marked inexact or missing, it throws. Zero
 * is a valid count, which is why the type is tested and not the truth of the value.
 */
export function readPendingIncomingCount({ counts, counts_exact }: ContextNetworkPage): number {
  const count = counts_exact?.pending_incoming ? counts?.pending_incoming : null;
  if (typeof count !== 'number') throw new Error('INVALID_NETWORK_SUMMARY');
  return count;
}

export const readAcceptedConnectionCount = ({ counts, counts_exact }: ContextNetworkPage) =>
  (counts_exact?.accepted ? counts?.accepted : null) ?? null;

/** How many requests wait for an answer, and how many connections there are. Never a stale number. */
export function usePendingConnectionCount(options: PendingConnectionOptions) {
  const { acting, accountId, authGeneration, scope } = options;
  const { networkService, notificationService } = options;
  // Without a service the key is null too, and read relies on that when it asserts that the
  // service exists.
  const owner = networkService ? contextScopeKey(accountId, scope) : null;

  const { value, refresh } = useResource({
    key: owner && JSON.stringify([owner, authGeneration]),
    active: options.foreground,
    async read() {
      // The rows are not used, so one is enough; the counts come with the summary.
      const page = await networkService!.getContextNetwork({
        ...acting,
        view: 'received',
        limit: 1,
        include_summary: true,
      });
      return {
        pendingIncoming: readPendingIncomingCount(page),
        accepted: readAcceptedConnectionCount(page),
      };
    },
    isPassing: () => false,
    hints: (onHint, watch) =>
      notificationService.subscribeNotificationEvents(onHint, { ...acting, ...watch }),
  });

  useEffect(
    () =>
      networkService?.subscribeChanges((change) => {
        // Changes of other contexts and phases before 'settled' are passed over, since they do not
        // yet alter these counts.
        if (isOwnChange(change, acting) && change.phase === 'settled') void refresh();
      }),
    [networkService, acting, refresh],
  );

  return value;
}
