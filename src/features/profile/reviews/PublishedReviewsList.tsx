/*
 * Shows published reviews for reading, without any way to change them. The props decide between
 * three outcomes: an error box with a retry, placeholders, or the list under its average. The list
 * holds no state and does no reading itself: retrying goes out through `onRetry`, and further
 * pages through `more`. Its texts are in Italian, while `formatDate`, `formatNumber` and
 * `reviewsLabel` supply the variable parts.
 */
import { formatDate, formatNumber } from '#core/display/format.ts';
import type { LongList } from '#core/hooks/useLongList.ts';
import { StarIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { reviewsLabel } from '#features/profile/hero/hero.records.ts';
import type { ProfileReview, PublishedSummary } from './reviews.records.ts';
import { Stars } from './Stars.tsx';

/**
 * `busy` and `onRetry` matter while there is nothing to show, since they go to the first error box
 * alone. A failed further page is told through `more.failed` instead.
 */
interface PublishedReviewsListProps {
  /** Null until they were read. */
  reviews: { items: readonly ProfileReview[]; summary: PublishedSummary } | null;
  hasFailed: boolean;
  busy: boolean;
  more: LongList['more'];
  onRetry(): void;
  emptyDescription?: string;
}

export function PublishedReviewsList({
  reviews,
  hasFailed,
  busy,
  more,
  onRetry,
  emptyDescription = 'Le recensioni delle tue collaborazioni professionali appariranno qui.',
}: PublishedReviewsListProps) {
  // The failure counts only while `reviews` is null. Once a list was read, a later failed read
  // leaves it on screen, because this branch is then skipped whatever `hasFailed` says.
  if (!reviews && hasFailed) {
    return (
      <ErrorBox busy={busy} onRetry={onRetry}>
        Non è stato possibile leggere le recensioni.
      </ErrorBox>
    );
  }
  if (!reviews) return <Placeholders />;
  const { items, summary } = reviews;
  // With no reviews the average is null, so the summary is left out and the empty card stands in
  // its place. The failed notice for a further page comes after the reviews already read and
  // doesn't replace them.
  return (
    <section aria-label="Recensioni pubblicate" className="flex flex-col gap-3">
      <p className="text-xs text-muted">Recensioni pubblicate · sola lettura</p>
      {summary.average && <Summary count={summary.count} average={summary.average} />}
      {items.length === 0 && (
        <Card flush>
          <Empty icon={StarIcon} title="Nessuna recensione pubblicata" text={emptyDescription} />
        </Card>
      )}
      {items.map(({ id, author, rating, review_text, reviewed_at }) => (
        <Card key={id} as="article" className="flex flex-col gap-2">
          <header className="flex items-center justify-between gap-3">
            <h3 className="truncate font-semibold">{author.name}</h3>
            <Stars value={rating} />
          </header>
          <p className="wrap-anywhere whitespace-pre-line">{review_text}</p>
          <time dateTime={reviewed_at} className="text-xs text-muted">
            {formatDate(reviewed_at, 'long')}
          </time>
        </Card>
      ))}
      {more?.failed && <ErrorBox>Non è stato possibile leggere le recensioni.</ErrorBox>}
      {more && <LoadMore {...more}>Carica altre recensioni</LoadMore>}
    </section>
  );
}

/**
 * The label speaks the formatted average, so 4.5 is announced as "4,5 su 5", while `Stars` gets
 * the raw number it needs for comparing.
 */
function Summary({ count, average }: { count: number; average: number }) {
  return (
    <figure
      aria-label={`${formatNumber(average)} su 5`}
      className="flex items-center justify-between gap-3 rounded-lg bg-sunken p-4"
    >
      <div>
        <p className="text-muted">
          <span className="text-2xl font-bold text-text">{formatNumber(average)}</span> / 5
        </p>
        <p className="text-xs text-muted">{reviewsLabel(count)}</p>
      </div>
      <Stars value={average} />
    </figure>
  );
}

/**
 * Two cards of grey lines hold the place of the first reviews.
 */
function Placeholders() {
  const label = 'Caricamento recensioni';
  return (
    <Loading label={label} aria-label={label} className="flex flex-col gap-3">
      {[0, 1].map((place) => (
        <Card key={place} className="flex flex-col gap-3">
          <Skeleton className="h-4 w-32" />
          <Skeleton className="h-4 w-full" />
          <Skeleton className="h-4 w-2/3" />
        </Card>
      ))}
    </Loading>
  );
}
