/*
 * Joins a profile reader, its live channels and the saved presentation into the one resource that
 * the page works with. The reader calls the profile service and the channels send it hints. A
 * settled command either patches the shown relationship or causes a new read. Anonymous viewers
 * take a separate read and get no channels.
 */
import { codeError } from '#core/data/errors.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { actingOf, asViewer } from '#core/identity/actingScope.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { profilePath } from '#core/routing/paths.ts';
import { useProfilePresentationSnapshot } from '#features/profile/cached/useProfilePresentationSnapshot.ts';
import {
  isNewRequest,
  type SettledCommand,
} from '#features/profile/network/visitorActions.records.ts';
import {
  isOwnerPreview,
  isOwnerPreviewPresentation,
  type WorkerProfileRuntime,
} from '#features/profile/page/runtime.records.ts';
import { useProfileReader } from '#features/profile/page/useProfileReader.ts';

/** The worker's profile as this viewer may see it, kept current while the page is open. */
export function useWorkerPublicProfileResource(runtime: WorkerProfileRuntime) {
  const { anonymous, accountId, scope, target } = runtime;
  const viewer = anonymous ? 'anonymous' : contextScopeKey(accountId, scope);
  // The identity combines the viewer, the target, the owned worker and the auth generation, so a
  // change in any one gives a different string. Without a viewer key it stays falsy instead of
  // becoming a string.
  const reader = useProfileReader({
    identity:
      viewer &&
      JSON.stringify([viewer, target.context_id, runtime.ownedWorkerId, runtime.authGeneration]),
    foreground: runtime.foreground !== false && runtime.routeActive !== false,
    isInteractive: runtime.isInteractive,
    read: (assertCurrent) => readProfile(runtime, assertCurrent),
    channels: channelsOf(runtime),
  });
  const { data, phase, error } = reader;

  // Only data that counts as an owner preview is offered as a source. A refused read retires the
  // saved copy, while other errors do not.
  const cachedPresentation = useProfilePresentationSnapshot({
    cache: runtime.presentationCache,
    kind: 'worker',
    targetId: target.context_id,
    domain: 'profile-preview-owner',
    enabled: isOwnerPreview(runtime),
    source: isOwnerPreviewPresentation(runtime, data) ? data : null,
    retired: phase === 'error' && isRefusedRead(error),
  });

  /** A request changes nothing but the relationship; any other command may open or close sections. */
  function settleRelationship(settled?: SettledCommand): void {
    if (!isNewRequest(settled, target, data?.viewerRelationship)) return reader.retry();
    // Both spreads matter: the rest of the profile and other relationship members, such as
    // can_manage, stay as they were. Only the status and can_message change, without another read.
    reader.update((shown) => ({
      ...shown,
      viewerRelationship: {
        ...shown.viewerRelationship,
        connection_status: 'pending_outgoing',
        can_message: false,
      },
    }));
  }

  // Returns the reply to its caller and leaves the reader's data alone. The empty check means this
  // read is never dropped as outdated.
  const readAgain = () => readProfile(runtime, () => {});
  return { ...reader, readAgain, cachedPresentation, settleRelationship };
}

export type WorkerPublicResource = ReturnType<typeof useWorkerPublicProfileResource>;

/**
 * The type alone is not enough: a worker target for which no profile path can be built is turned
 * down as well.
 */
const isWorker = ({ target }: WorkerProfileRuntime) =>
  target.context_type === 'worker' && profilePath(target) !== null;

async function readProfile(runtime: WorkerProfileRuntime, assertCurrent: () => void) {
  const { profileService, target } = runtime;
  // Being async, this function turns the throw into a rejected promise, and no service is called.
  if (!isWorker(runtime)) throw codeError('INVALID_WORKER_TARGET');
  if (runtime.anonymous) return profileService.getAnonymousProfile(target);
  // Spread last in the request, so these values win over members of the same name. For other
  // viewers the spread of false adds nothing.
  const preview = { preview_as_visitor: true, view_mode: 'authenticated_visitor' } as const;
  return profileService.getPublicProfile(
    {
      ...target,
      ...asViewer(actingOf(runtime)),
      ...(isOwnerPreview(runtime) && preview),
    },
    { assertCurrent },
  );
}

function channelsOf(runtime: WorkerProfileRuntime): Hints[] {
  const { referenceService: service, target } = runtime;
  // An empty list leaves the reader without hints. It uses the same target test as the read, so a
  // target that cannot be read is not subscribed to either.
  if (runtime.anonymous || !service || !isWorker(runtime)) return [];
  const viewer = actingOf(runtime);
  const worker = {
    target_context_type: 'worker',
    target_context_id: target.context_id,
    preview_as_visitor: isOwnerPreview(runtime),
  } as const;
  return [
    (onHint, watch) =>
      service.subscribePublicReferenceEvents(onHint, { ...viewer, ...worker, ...watch }),
    // Answers to connection requests come this way.
    (onHint, watch) => service.subscribeNotificationEvents(onHint, { ...viewer, ...watch }),
  ];
}
