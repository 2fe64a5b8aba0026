/*
 * Draws one review in two forms: a short row for the list and a card with the full text, where a
 * pending review can be decided. Neither form changes a review itself; clicks go to the
 * controller, and the new state comes back through the props. The row and the card share an
 * element id, which lets closing the card lead the reader back to the row. While `locked` is set,
 * the buttons and the decision form are disabled.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { formatDate } from '#core/display/format.ts';
import { moveFocusTo } from '#core/page/focus.ts';
import { Stars } from '#features/profile/reviews/Stars.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { reviewModerationReasons } from './reviewRequests.records.ts';
import type { ReviewModerationController } from './reviews.controller.ts';
import type { ModeratedReview, ReviewDetail, ReviewReason } from './reviews.records.ts';

/**
 * Plural, for the choice of list, and used in the rows as well; the page builds its filter from
 * these keys. The singular words for one review are kept apart below.
 */
export const statusLabels = {
  pending: 'Da controllare',
  approved: 'Approvate',
  rejected: 'Rifiutate',
};
const statusWords = { pending: 'da controllare', approved: 'approvata', rejected: 'rifiutata' };
const parties = { company: 'Azienda', worker: 'Lavoratore' };

const Rating = ({ value }: { value: number }) => <Stars value={value} label={`${value} su 5`} />;

/**
 * Generic because a row needs just the summary, while the card needs the detail with its text and
 * reason.
 */
interface CardProps<Review> {
  review: Review;
  locked: boolean;
  reviews: ReviewModerationController;
}

/**
 * Used both to mark the row and to find it again after closing, so the two must go through this
 * one function.
 */
const rowId = ({ id }: ModeratedReview) => `review-${id}`;

export function ReviewRow({ review, locked, reviews }: CardProps<ModeratedReview>) {
  return (
    <Card as="li" id={rowId(review)} className="flex flex-col gap-2">
      <div className="flex items-baseline justify-between gap-3">
        <h2 className="text-base font-semibold">
          {parties[review.author_type]} verso {parties[review.recipient_type].toLowerCase()}
        </h2>
        <p className="shrink-0 text-xs text-muted">{formatDate(review.reviewed_at, 'short')}</p>
      </div>
      <div className="flex items-end justify-between gap-3">
        <div className="flex flex-col gap-1.5">
          <Rating value={review.rating} />
          <p className="text-xs text-muted">Accordo verificato · {statusLabels[review.status]}</p>
        </div>
        <Button size="sm" disabled={locked} onClick={() => reviews.detail(review.id)}>
          Leggi e controlla
        </Button>
      </div>
    </Card>
  );
}

/**
 * A pending review shows the decision form. One already decided shows its recorded reason, or a
 * general note where no reason was stored.
 */
export function ReviewDetailCard({ review, locked, reviews }: CardProps<ReviewDetail>) {
  const { status, reason } = review;
  const card = useInSight<HTMLDivElement>(true);

  /** The review stood above the whole list: its reader goes on from the row they came from. */
  function close(): void {
    // React would otherwise remove the card later, and the scroll below would be worked out with
    // the card still above the list. `flushSync` puts the new layout in place first.
    flushSync(reviews.closeDetail);
    const row = document.getElementById(rowId(review));
    // A review that was just decided has left the list, so there may be no row to return to.
    if (!row) return;
    row.scrollIntoView({ block: 'center' });
    moveFocusTo(row);
  }

  return (
    <Card ref={card} as="section" aria-label="Dettaglio recensione" className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-3">
        <h2 className="text-lg font-semibold">Recensione {statusWords[status]}</h2>
        <Rating value={review.rating} />
      </div>
      <p className="rounded-md bg-sunken p-3 text-base break-words whitespace-pre-line">
        {review.review_text}
      </p>
      <p className="text-muted">
        {review.public_eligible
          ? 'La recensione può seguire il percorso di pubblicazione. Serve anche la scelta dell’autore.'
          : 'La recensione è privata. La decisione non cambia questa scelta.'}
      </p>
      {status === 'pending' ? (
        <Decision locked={locked} reviews={reviews} />
      ) : (
        <Note>
          {reason
            ? `Motivo registrato: ${reviewModerationReasons[reason].label}`
            : 'Decisione registrata prima di questo strumento.'}
        </Note>
      )}
      <Button variant="plain" disabled={locked} onClick={close}>
        Chiudi dettaglio
      </Button>
    </Card>
  );
}

/**
 * The reason comes first and settles which button can be pressed, so a reason cannot be sent with
 * the opposite decision. The choice lives in this component and is lost when the card is closed or
 * remounted.
 */
function Decision({ locked, reviews }: Omit<CardProps<never>, 'review'>) {
  // This reason belongs to 'approved', so at first the approve button is enabled and the reject
  // button is not.
  const [reason, setReason] = useState<ReviewReason>('professional_experience');
  const decides = (status: 'approved' | 'rejected') => {
    // With 'personal_data' chosen, `of` is 'rejected': the reject button is filled and enabled,
    // the approve button soft and disabled.
    const fits = reviewModerationReasons[reason].of === status;
    return {
      variant: fits ? 'filled' : 'soft',
      disabled: !fits,
      // Passes just the status and the reason. The controller takes the review and its revision
      // from its own snapshot and checks the pair again.
      onClick: () => reviews.decide(status, reason),
    } as const;
  };
  return (
    <fieldset disabled={locked} className="flex min-w-0 flex-col gap-3">
      <legend className="mb-2 text-base font-semibold">Scegli la decisione</legend>
      <Select
        label="Motivo della decisione"
        hint="Il motivo viene registrato. Dopo il salvataggio questa decisione non si può cambiare da qui."
        value={reason}
        onChange={({ target }) => setReason(target.value as ReviewReason)}
      >
        {Object.entries(reviewModerationReasons).map(([key, { label }]) => (
          <option key={key} value={key}>
            {label}
          </option>
        ))}
      </Select>
      <div className="grid gap-2 sm:grid-cols-2">
        <Button {...decides('approved')}>Approva recensione</Button>
        <Button tone="red" {...decides('rejected')}>
          Rifiuta recensione
        </Button>
      </div>
    </fieldset>
  );
}
