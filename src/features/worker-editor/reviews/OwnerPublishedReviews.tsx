import { isPassing } from '#core/data/refusals.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { PublishedReviewsList } from '#features/profile/reviews/PublishedReviewsList.tsx';
import {
  type ProfileReviewService,
  type ProfileReviewsPacket,
  reviewsPageSize,
  withNextPage,
} from '#features/profile/reviews/reviews.records.ts';

interface OwnerPublishedReviewsProps {
  service: ProfileReviewService;
  acting: Acting;
  scope: Pick<ActiveContext, 'isReady' | 'role'>;
  scopeKey?: string | null;
  /** False while the page is away: nothing is read then, and the list stays as it is. */
  active?: boolean;
}

/** Only the owner reads them: a company's admins and recruiters see nothing here. */
export const OwnerPublishedReviews = ({ scope, ...props }: OwnerPublishedReviewsProps) =>
  scope.isReady && scope.role === 'owner' && <OwnReviews {...props} />;

function OwnReviews(props: Omit<OwnerPublishedReviewsProps, 'scope'>) {
  const { service, acting, scopeKey, active = true } = props;
  const { query, pages, hasFailed, busy, more } = useLongList({
    queryKey: ['own-reviews', acting, scopeKey],
    async queryFn({ pageParam: shown, signal }) {
      const page = await service.getProfileReviews(
        { ...acting, limit: reviewsPageSize, ...(shown && { cursor: shown.next_cursor }) },
        { assertCurrent: () => signal.throwIfAborted() },
      );
      return shown ? withNextPage(shown, page) : page;
    },
    initialPageParam: null as ProfileReviewsPacket | null,
    getNextPageParam: (shown) => (shown.has_more ? shown : null),
    isPassing,
    enabled: active,
    // Every return to the page reads them again.
    staleTime: 0,
    gcTime: 0,
  });
  return (
    <PublishedReviewsList
      reviews={pages?.at(-1) ?? null}
      {...{ hasFailed, busy, more }}
      onRetry={() => void query.refetch()}
    />
  );
}
