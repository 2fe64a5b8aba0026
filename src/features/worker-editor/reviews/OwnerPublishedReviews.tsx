import { isDefinitiveError } from '#core/data/refusals.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { ActiveContext, ContextType } from '#core/identity/scope.ts';
import { PublishedReviewsList } from '#features/profile/reviews/PublishedReviewsList.tsx';
import {
  type ProfileReviewService,
  type ProfileReviewsPacket,
  reviewsPageSize,
  withNextPage,
} from '#features/profile/reviews/reviews.records.ts';

interface OwnerPublishedReviewsProps {
  service: ProfileReviewService;
  accountId: string | null | undefined;
  scope: Pick<ActiveContext, 'isReady' | 'role' | 'context_type' | 'context_id'>;
  scopeKey?: string | null;
  /** False while the page is away: nothing is read then, and the list stays as it is. */
  active?: boolean;
}

/** Only the owner reads them: a company's admins and recruiters see nothing here. */
export function OwnerPublishedReviews({ accountId, scope, ...props }: OwnerPublishedReviewsProps) {
  const { isReady, role, context_type: contextType, context_id: contextId } = scope;
  if (!isReady || role !== 'owner' || !accountId || !contextType || !contextId) return null;
  return <OwnReviews {...props} {...{ accountId, contextType, contextId }} />;
}

interface OwnReviewsProps extends Omit<OwnerPublishedReviewsProps, 'scope'> {
  accountId: string;
  contextType: ContextType;
  contextId: string;
}

function OwnReviews(props: OwnReviewsProps) {
  const { service, accountId, contextType, contextId, scopeKey, active = true } = props;
  const { query, pages, hasFailed, more } = useLongList({
    queryKey: ['own-reviews', accountId, contextType, contextId, scopeKey],
    async queryFn({ pageParam: shown, signal }) {
      const page = await service.getProfileReviews(
        {
          context_type: contextType,
          context_id: contextId,
          expected_account_id: accountId,
          limit: reviewsPageSize,
          ...(shown && { cursor: shown.next_cursor }),
        },
        { assertCurrent: () => signal.throwIfAborted() },
      );
      return shown ? withNextPage(shown, page) : page;
    },
    initialPageParam: null as ProfileReviewsPacket | null,
    getNextPageParam: (shown) => (shown.has_more ? shown : null),
    isPassing: (error) => !isDefinitiveError(error),
    enabled: active,
    // Every return to the page reads them again.
    staleTime: 0,
    gcTime: 0,
    networkMode: 'always',
  });
  return (
    <PublishedReviewsList
      reviews={pages?.at(-1) ?? null}
      {...{ hasFailed, more }}
      onRetry={() => void query.refetch()}
    />
  );
}
