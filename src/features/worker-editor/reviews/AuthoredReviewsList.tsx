/*
 * Shows the reviews that the user wrote about companies and lets each be released to public view
 * or withdrawn from it. The list keeps no state: it draws the snapshot it is given and reports a
 * retry, a further page or a choice through callbacks. The status picks a skeleton, an error box
 * or the list itself, which also stays on screen while more reviews are being appended. A card
 * asks for the opposite of its current choice and changes its look only when a new snapshot
 * arrives.
 */
import { formatDate } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CheckIcon, PrivateIcon, StarIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type {
  AuthoredReview,
  AuthoredReviewsSnapshot,
} from '#features/profile/reviews/publication.records.ts';

interface AuthoredReviewsListProps {
  snapshot: AuthoredReviewsSnapshot;
  /**
   * False locks the choices and the loading of more, but leaves the list readable and the retry of
   * the error box usable.
   */
  interactive: boolean;
  onRetry(): void;
  onMore(): void;
  /**
   * `selected` is the state that is wanted, not the one the review has now.
   */
  onChoose(reviewId: string, selected: boolean): void;
}

export function AuthoredReviewsList(props: AuthoredReviewsListProps) {
  const { status, items, hasMore, moreFailed, pendingId, notice } = props.snapshot;
  // 'idle' looks like 'loading', so the message for an empty list does not appear before the first
  // read has begun.
  if (status === 'idle' || status === 'loading') {
    const label = 'Caricamento delle tue recensioni';
    return (
      <Loading label={label} aria-label={label} className="flex flex-col gap-3">
        <Skeleton className="h-36 w-full" />
        <Skeleton className="h-36 w-full" />
      </Loading>
    );
  }
  // 'uncertain' follows a change whose result is unknown, 'error' a failed read. Both take the
  // list away and offer only a reload, so that nobody chooses again from a state that may be out
  // of date.
  if (status === 'error' || status === 'uncertain') {
    return (
      <ErrorBox retryLabel="Aggiorna" onRetry={props.onRetry}>
        <h3 className="font-semibold">Verifica le tue recensioni</h3>
        {status === 'uncertain'
          ? 'L’esito della modifica non è confermato. Aggiorna prima di riprovare.'
          : 'Non è stato possibile recuperare le recensioni che hai scritto.'}
      </ErrorBox>
    );
  }
  // One pending change locks all cards: with pendingId on review A, A shows as busy and B is
  // disabled. Appending is left out here and added for the cards alone, because LoadMore has to
  // show itself busy then, not disabled.
  const isLocked = !props.interactive || pendingId !== null;
  return (
    <section aria-label="Recensioni che hai scritto" className="flex flex-col gap-3">
      <p className="text-xs text-muted">
        Scegli quali recensioni alle aziende autorizzare alla vista pubblica. Quelle già presenti
        restano riservate finché non scegli tu. Puoi ritirare l’autorizzazione in qualsiasi momento.
      </p>
      {notice && (
        <Note role="status" tone="green" className="sticky top-2">
          {notice}
        </Note>
      )}
      {items.length === 0 && (
        <Card flush>
          <Empty
            icon={StarIcon}
            title="Nessuna recensione da gestire"
            text="Le recensioni che scrivi alle aziende appariranno qui."
          />
        </Card>
      )}
      {items.map((review) => (
        <ReviewCard
          key={review.id}
          review={review}
          isPending={review.id === pendingId}
          isLocked={isLocked || status === 'appending'}
          onToggle={() => props.onChoose(review.id, !review.publication_selected)}
        />
      ))}
      {hasMore && (
        <LoadMore
          busy={status === 'appending'}
          failed={moreFailed}
          disabled={isLocked}
          onLoad={props.onMore}
        >
          Carica altre recensioni
        </LoadMore>
      )}
    </section>
  );
}

interface ReviewCardProps {
  review: AuthoredReview;
  isPending: boolean;
  /**
   * Also true for the card whose own change is pending; there isPending takes precedence, so its
   * button shows progress instead of being disabled.
   */
  isLocked: boolean;
  onToggle(): void;
}

function ReviewCard({ review, isPending, isLocked, onToggle }: ReviewCardProps) {
  const { target, rating, review_text, reviewed_at, publication_selected: isPublic } = review;
  // Only publishing needs can_publish. A review that is already public can still be withdrawn when
  // can_publish is false, so it is not barred.
  const isBarred = !isPublic && !review.can_publish;
  return (
    <Card as="article" aria-label={target.name} className="flex flex-col gap-2">
      <header className="flex items-center justify-between gap-3">
        <h3 className="truncate font-semibold">{target.name}</h3>
        <span className="flex shrink-0 items-center gap-1 font-semibold">
          <StarIcon className="size-4 fill-current text-accent" />
          {rating}
          <span className="sr-only"> su 5</span>
        </span>
      </header>
      <p className="wrap-anywhere whitespace-pre-line">{review_text}</p>
      <time dateTime={reviewed_at} className="text-xs text-muted">
        {formatDate(reviewed_at, 'long')}
      </time>
      <footer className="mt-1 flex items-center justify-between gap-3 border-t border-line pt-3">
        <StatusPill tone={isPublic ? 'green' : 'grey'} icon={isPublic ? CheckIcon : PrivateIcon}>
          {isPublic ? 'Autorizzata' : 'Riservata'}
        </StatusPill>
        <Button
          size="sm"
          variant="outline"
          busy={isPending}
          disabled={!isPending && (isLocked || isBarred)}
          onClick={onToggle}
        >
          {isPending ? 'Salvataggio…' : isPublic ? 'Ritira' : 'Rendi pubblica'}
        </Button>
      </footer>
      {isBarred && (
        <p className="text-xs text-muted">
          La pubblicazione non è disponibile per questa recensione.
        </p>
      )}
    </Card>
  );
}
