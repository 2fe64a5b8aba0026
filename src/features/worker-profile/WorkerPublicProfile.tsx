import { codeError } from '#core/data/errors.ts';
import { objectKey } from '#core/data/keyedRuns.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { WorkerProfileRuntime } from '#features/profile/page/runtime.records.ts';
import { WorkerPublicProfilePage } from './page/WorkerPublicProfilePage.tsx';

/** A worker's page for visitors. Another viewer, worker or service gets a new page. */
export function WorkerPublicProfile(runtime: WorkerProfileRuntime) {
  const { scope, profileService, referenceService, parts } = runtime;
  if (!scope || !profileService?.getProfileImageUrl) {
    throw codeError('INVALID_WORKER_PROFILE_RUNTIME');
  }
  // Without hints, proofs that their owner has hidden since would stay on screen.
  if ((parts?.endorsements || parts?.evidence) && !referenceService) {
    throw codeError('ENDORSEMENT_PROFILE_LIVE_BOUNDARY_REQUIRED');
  }
  const page = useForParts(
    [
      runtime.accountId,
      runtime.authGeneration,
      runtime.anonymous,
      runtime.ownedWorkerId,
      runtime.target.context_id,
      scope.context_type,
      scope.context_id,
      scope.isReady,
      profileService,
      referenceService,
      runtime.networkService,
      runtime.chatService,
    ],
    () => ({}),
  );
  return <WorkerPublicProfilePage key={objectKey(page)} runtime={runtime} />;
}
