/*
 * Chooses what a visitor sees of a worker's page: the live article, a saved copy, a loading screen
 * or a notice that the profile is unavailable. Live data wins over the saved copy, and a failed
 * read adds a reconnection notice below whichever of the two is shown.
 */
import { use, useEffect } from 'react';
import { PagePresentationContext } from '#core/page/layoutContexts.ts';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';
import { CachedProfilePresentation } from '#features/profile/cached/CachedProfilePresentation.tsx';
import { ProfileReconnection, ProfileUnavailable } from '#features/profile/page/ProfileNotices.tsx';
import {
  isOwnerPreviewPresentation,
  type WorkerProfileRuntime,
} from '#features/profile/page/runtime.records.ts';
import { useWorkerPublicProfileResource } from './useWorkerPublicProfileResource.ts';
import { WorkerProfileArticle } from './WorkerProfileArticle.tsx';

export function WorkerPublicProfilePage({ runtime }: { runtime: WorkerProfileRuntime }) {
  const resource = useWorkerPublicProfileResource(runtime);
  const { data, phase, key, cachedPresentation, retry } = resource;

  const presentation = use(PagePresentationContext);
  // Only an explicit false counts as an inactive route; undefined is treated as active.
  const isPreviewShown = runtime.routeActive !== false && isOwnerPreviewPresentation(runtime, data);
  useEffect(() => {
    // What register returns becomes the effect's cleanup, so it runs when the key changes, the
    // preview ends or the page unmounts.
    if (isPreviewShown) return presentation?.register(key);
  }, [presentation, isPreviewShown, key]);

  if (!data && !cachedPresentation) {
    return phase === 'error' ? (
      <ProfileUnavailable error={resource.error} busy={resource.isReading} onRetry={retry} />
    ) : (
      <StatusScreen logoOnly>Caricamento profilo…</StatusScreen>
    );
  }
  // While a saved copy waits for its first live read the flag below is undefined, not false: React
  // leaves out an undefined data attribute but would write a false one as text.
  const hasFailed = resource.error !== null;
  // A saved copy that no live page is about to replace is all that will be painted.
  const isPainted = data !== null || hasFailed || undefined;
  return (
    <div data-persistent-page-ready={isPainted} data-ui-navigation-ready={isPainted}>
      {data ? (
        <WorkerProfileArticle runtime={runtime} resource={resource} data={data} />
      ) : (
        <CachedProfilePresentation
          snapshot={cachedPresentation!}
          localImages={runtime.localImages}
          presentationMode="visitor"
        />
      )}
      {hasFailed && <ProfileReconnection busy={resource.isReading} onRetry={retry} />}
    </div>
  );
}
