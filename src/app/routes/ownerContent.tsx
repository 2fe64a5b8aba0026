/*
 * Render functions for an owner's page: the sheet with the reviews received and the section with
 * the own activity. Both take services and identity from the shell, and the page adds only whether
 * it is active and, for the sheet, how to close it. `hasOwnReviews` is the question to ask before
 * offering the sheet.
 */
import { type ReactNode, Suspense } from 'react';
import type { Shell } from '#app/shell/useShell.ts';
import { lazyOverlay, lazyView } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { renderProfileMusic } from './music.tsx';

/* What the own pages of workers and of companies both show, for the context that acts. */

const ReviewsSheet = lazyOverlay(() => import('#features/worker-editor/reviews/ReviewsSheet.tsx'));
const OwnerActivitySection = lazyView(
  () => import('#features/worker-editor/activity/OwnerActivitySection.tsx'),
);

/**
 * Asks for the service and for the role `owner`. `renderOwnReviews` tests only the service, so the
 * role is the caller's to check.
 */
export const hasOwnReviews = ({ services, scope }: Shell) =>
  services.profileReviewService !== null && scope.role === 'owner';

export function renderOwnReviews(
  shell: Shell,
  { active, onClose }: { active: boolean; onClose(): void },
): ReactNode {
  const { profileReviewService, reviewPublicationService } = shell.services;
  return (
    profileReviewService && (
      <Suspense>
        <ReviewsSheet
          open
          {...shell.runtime}
          {...{ active, onClose }}
          service={profileReviewService}
          publicationService={reviewPublicationService}
          scopeKey={shell.actingKey}
        />
      </Suspense>
    )
  );
}

export function renderOwnActivity(shell: Shell, { active }: { active: boolean }): ReactNode {
  // Without an owned worker, `music` is the empty id itself and no runtime for it is built. The
  // section shows `Loading` while its code arrives, whereas the sheet above shows nothing until it
  // can open.
  const { ownedWorkerId: workerId } = shell;
  return (
    <Suspense fallback={<Loading />}>
      <OwnerActivitySection
        {...shell.runtime}
        active={active}
        user={shell.user}
        scopeKey={shell.actingKey}
        services={shell.services}
        postCallbacks={shell.post}
        music={workerId && renderProfileMusic(shell, { workerId, isOwner: true, active })}
        ephemeralEnabled={shell.ephemeralEnabled}
        retentionEnabled={shell.auth.sessionRuntime.requestGate !== null}
      />
    </Suspense>
  );
}
