/*
 * Shows a company's published reviews, read through the same hook as its jobs and posts.
 */
import { PublishedReviewsList } from '#features/profile/reviews/PublishedReviewsList.tsx';
import { StarIcon } from '#ui/icons.ts';
import { ContentStatus } from './ContentStatus.tsx';
import { type ContentProps, useCompanyPublicContent } from './useCompanyPublicContent.ts';

export function CompanyReviewsSection(props: ContentProps) {
  const reader = useCompanyPublicContent('reviews', props);
  const { data } = reader;
  // A failure before there is data is told by ContentStatus, with its retry; a later one is handed
  // to the list through `hasFailed` and `onRetry`.
  if (!data)
    return <ContentStatus icon={StarIcon} title="Recensioni professionali" reader={reader} />;
  return (
    <div className="p-4">
      <PublishedReviewsList
        reviews={data}
        hasFailed={reader.hasFailed}
        busy={reader.busy}
        more={reader.more}
        onRetry={reader.retry}
        emptyDescription="Qui appariranno le recensioni pubblicate con il consenso di chi le ha scritte."
      />
    </div>
  );
}
