import { isOwnerProfileQuery } from '#core/routing/paths.ts';
import { inWorker, type KeptScreen } from './entries.ts';

export const owner: KeptScreen = {
  name: 'worker-owner',
  when: inWorker,
  at: ({ location }) => isOwnerProfileQuery(location.search),
  canPark: ({ auth, accountId, ownedWorkerId }) =>
    ownedWorkerId !== null &&
    auth.sessionRuntime.canRetainOwnerRefresh({
      accountId,
      contextId: ownedWorkerId,
      forRouteParking: true,
    }),
};
