/*
 * Turns the visitor's projection into the props of the shared worker hero. The caller's remaining
 * props are spread first, so the values derived here win over them. The projection and the
 * resource's fresh read also go to a hook that keeps the online mark current.
 */
import { WorkerProfileHero, type WorkerProfileHeroProps } from '../hero/WorkerProfileHero.tsx';
import type { WorkerPublicProjection } from '#features/profile/page/projection.records.ts';
import { useStillOnline } from '#features/profile/page/useStillOnline.ts';
import type { WorkerPublicResource } from './useWorkerPublicProfileResource.ts';

type WorkerPublicHeroProps = {
  data: WorkerPublicProjection;
  resource: WorkerPublicResource;
} & Pick<
  WorkerProfileHeroProps,
  'profile' | 'animateIdentity' | 'onOpenExperience' | 'visitorActions'
>;

/**
 * Each sign must be exactly true, so a missing grant or an absent presence reads as offline.
 */
const isOnline = ({ presence, sectionAccess }: WorkerPublicProjection) =>
  [sectionAccess.online_presence, presence?.can_view, presence?.is_online].every(
    (sign) => sign === true,
  );

/** The hero as visitors get it: a rating counts only with a review behind it. */
export function WorkerPublicHero({ data, resource, profile, ...hero }: WorkerPublicHeroProps) {
  const { counts } = data;
  // With no summary this is undefined, which becomes NaN below; NaN > 0 is false, so the rating is
  // hidden.
  const reviewCount = data.reviewsSummary?.count;
  const { interactive: active, readAgain: read } = resource;
  return (
    <WorkerProfileHero
      {...hero}
      profile={{ ...profile, rating: Number(reviewCount) > 0 ? profile.rating : null }}
      isOnline={useStillOnline({ data, isOnline, active, read })}
      unknownCounts
      profileConnectionStats={{ connection_count: counts?.connections }}
      radarCount={counts?.radar}
      experienceCount={counts?.experiences}
      reviewCount={reviewCount}
    />
  );
}
