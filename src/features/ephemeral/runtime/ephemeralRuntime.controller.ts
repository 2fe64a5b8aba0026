import type { Services } from '#backend/services.records.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { createConnectionRequests } from '#features/network/connections/connectionRequests.controller.ts';
import type { AuthorOverlay, EphemeralRuntime } from './ephemeralRuntime.records.ts';

interface RuntimeOptions {
  services: Pick<Services, 'networkService' | 'notificationService'>;
  accountId: string;
  context: ProfileTarget;
  /** Names the rights of the account over the context. */
  rightsKey: string;
}

let runtimes = 0;

export function createEphemeralRuntime(
  options: RuntimeOptions,
): Omit<EphemeralRuntime, 'foreground'> {
  const { accountId, rightsKey, services } = options;
  const { context_type, context_id } = options.context;
  const { networkService, notificationService } = services;
  runtimes += 1;
  return {
    binding: { accountId, scope: { context_type, context_id, isReady: true } },
    // Whoever comes back to a context finds nothing that was read before they left it.
    lifetimeKey: JSON.stringify([rightsKey, runtimes]),
    canCreate: false,
    networkService,
    notificationService,
    connectionRequests: createConnectionRequests(networkService, {
      context_type,
      context_id,
      expected_account_id: accountId,
    }),
    overlay: createSnapshot<AuthorOverlay>({ owner: null, view: null }),
    media: null,
  };
}
