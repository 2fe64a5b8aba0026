/*
 * Turns raw company figures into the four counters that `HeroCounters` draws, bare or in a card.
 * The three plain counts go through `countOf`, which puts `missing` in place of what is no usable
 * number. The fourth tile shows the rating as its value and uses the review count only for its
 * label.
 */
import { missing } from '#core/display/format.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import type { Numeric } from '#features/worker-profile/page/profile.records.ts';
import { ratingText, reviewsLabel } from './hero.records.ts';
import { HeroCounters } from './HeroPanel.tsx';

interface ProfileSummaryStripProps {
  connectionCount?: Numeric;
  radarCount?: Numeric;
  jobsCount?: Numeric;
  /** None unless given; null is unknown. */
  reviewCount?: Numeric;
  rating?: Numeric;
  onConnectionsClick?: () => void;
  onRadarClick?: () => void;
  onJobsClick?: () => void;
  onReviewsClick?: () => void;
  /** Inside the hero's panel, without a card of its own. */
  embedded?: boolean;
}

/**
 * Null is tested by itself because `Number(null)` is 0, and an unknown count would read as none.
 * Undefined becomes null by the default. So 0 stays 0, while null and -1 give `missing`.
 */
function countOf(value: Numeric = null): number | typeof missing {
  const count = Number(value);
  return value !== null && Number.isFinite(count) && count >= 0 ? count : missing;
}

/** A company's four counters. */
export function ProfileSummaryStrip({ reviewCount = 0, ...props }: ProfileSummaryStripProps) {
  // The default of 0 replaces only undefined; null gets through to `missing`, and the label
  // becomes 'Reputazione'.
  const reviews = countOf(reviewCount);
  const counters = (
    <HeroCounters
      counters={[
        {
          label: 'Connessioni',
          value: countOf(props.connectionCount),
          onClick: props.onConnectionsClick,
        },
        { label: 'Nel radar', value: countOf(props.radarCount), onClick: props.onRadarClick },
        { label: 'Annunci', value: countOf(props.jobsCount), onClick: props.onJobsClick },
        {
          label: reviews === missing ? 'Reputazione' : reviewsLabel(reviews),
          value: ratingText(props.rating),
          accent: true,
          onClick: props.onReviewsClick,
        },
      ]}
    />
  );
  return props.embedded ? counters : <Card flush>{counters}</Card>;
}
