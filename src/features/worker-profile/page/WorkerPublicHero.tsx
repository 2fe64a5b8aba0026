import { WorkerProfileHero, type WorkerProfileHeroProps } from '../hero/WorkerProfileHero.tsx';
import type { WorkerPublicProjection } from './projection.records.ts';

type WorkerPublicHeroProps = { data: WorkerPublicProjection } & Pick<
  WorkerProfileHeroProps,
  'profile' | 'animateIdentity' | 'onOpenExperience' | 'visitorActions'
>;

/** The hero as visitors get it: a rating counts only with a review behind it. */
export function WorkerPublicHero({ data, profile, ...hero }: WorkerPublicHeroProps) {
  const { counts, presence, sectionAccess } = data;
  const reviewCount = data.reviewsSummary?.count;
  const signs = [sectionAccess.online_presence, presence?.can_view, presence?.is_online];
  return (
    <WorkerProfileHero
      {...hero}
      profile={{ ...profile, rating: Number(reviewCount) > 0 ? profile.rating : null }}
      isOnline={signs.every((sign) => sign === true)}
      unknownCounts
      profileConnectionStats={{ connection_count: counts?.connections }}
      radarCount={counts?.radar}
      experienceCount={counts?.experiences}
      reviewCount={reviewCount}
    />
  );
}
