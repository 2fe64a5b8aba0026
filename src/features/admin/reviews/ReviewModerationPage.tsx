/*
 * Shows the moderation page for reviews and connects its controller to the life of the screen. The
 * outer component refuses early when there is no admin scope or service; the bound one starts and
 * pauses the controller as the page gains or loses the foreground. The view draws the snapshot and
 * sends clicks back to the controller, keeping no state of its own. The phase in that snapshot
 * decides what is locked, which notice appears and how progress is shown.
 */
import { useEffect } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { AdminPage } from '#features/admin/area/AdminPage.tsx';
import { AdminRefusal } from '#features/admin/area/AdminRefusal.tsx';
import type { AdminRuntime } from '#features/admin/area/adminRuntime.records.ts';
import { adminScopeKey } from '#features/admin/area/adminScope.records.ts';
import { ListSkeleton } from '#features/admin/area/ListSkeleton.tsx';
import { ownAffairsText, refusals } from '#features/admin/area/refusals.records.ts';
import { Select } from '#ui/forms/Select.tsx';
import { RetryIcon, StarIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ReviewDetailCard, ReviewRow, statusLabels } from './ReviewCards.tsx';
import {
  createReviewModerationController,
  type ReviewModerationController,
  type ReviewsSnapshot,
} from './reviews.controller.ts';
import type { ReviewModerationService, ReviewStatus } from './reviews.records.ts';

/**
 * `routeActive` says whether this page is the current route, which is not the same as the app
 * being in the foreground. `canParkRef` receives the controller's answer on whether the page may
 * be parked.
 */
interface Runtime extends AdminRuntime {
  routeActive: boolean;
  canParkRef: ParkRef;
}

export default function ReviewModerationPage({ runtime }: { runtime: Runtime }) {
  const key = adminScopeKey(runtime);
  const service = runtime.reviewModerationService;
  // Without a scope there is nobody to act as, so this comes before the question whether the
  // service exists.
  if (!key) return <AdminRefusal {...refusals.reviews} />;
  if (!service) {
    return <AdminRefusal title="Moderazione recensioni non disponibile. Riprova più tardi." />;
  }
  // The key remounts everything below when the scope changes. The list, an open review and a
  // pending decision therefore never pass from one scope to another.
  return <BoundPage key={key} runtime={runtime} service={service} />;
}

/**
 * Kept apart from the page above because hooks may not follow its early returns; here the service
 * is certain to exist.
 */
function BoundPage({ runtime, service }: { runtime: Runtime; service: ReviewModerationService }) {
  const { acting, foreground, routeActive } = runtime;
  const [state, reviews] = useController<ReviewsSnapshot, ReviewModerationController>(
    () => createReviewModerationController(service, acting),
    '',
  );
  // All three must hold. Losing any one of them pauses the controller and locks the view.
  const interactive = foreground && routeActive && runtime.isInteractive();
  // The detail is redacted just when another route is on top. If the app merely goes to the
  // background, `routeActive` stays true and a settled review stays open for the return.
  useEffect(() => {
    if (interactive) reviews.activate();
    else reviews.pause({ redactDetail: !routeActive });
  }, [reviews, interactive, routeActive]);
  // Reads again by itself after an error once the network returns. `refresh` still does nothing
  // while the controller is paused, busy or holding a decision.
  useNetworkBack(state.phase === 'error', reviews.refresh);
  useParkable(runtime.canParkRef, reviews.canPark);
  // Stands after the hooks, so that they run in the same order on every render, and replaces the
  // whole view, leaving no review on screen.
  if (state.phase === 'denied') return <AdminRefusal {...refusals.reviews} />;
  return <ReviewModerationView {...{ state, reviews, interactive }} />;
}

/**
 * A phase without an entry shows no progress. 'idle' shares the text of 'loading' because the
 * first read begins as soon as the page is activated.
 */
const progressTexts: Partial<Record<ReviewsSnapshot['phase'], string>> = {
  idle: 'Caricamento recensioni…',
  loading: 'Caricamento recensioni…',
  appending: 'Caricamento recensioni…',
  detail_loading: 'Apertura della recensione…',
  saving: 'Salvataggio della decisione…',
};

interface ViewProps {
  state: ReviewsSnapshot;
  reviews: ReviewModerationController;
  interactive: boolean;
}

/**
 * The same `notice` takes three forms: an error box after a failure, a prompt to repeat the
 * command while its outcome is unknown, and a green note after success. On a blank page progress
 * is a skeleton, otherwise a line below the list.
 */
function ReviewModerationView({ state, reviews, interactive }: ViewProps) {
  const { phase, items, detail, notice } = state;
  // 'uncertain' is left out on purpose: the filter, the rows and the open card stay locked, and
  // the repeat button, which does not depend on `locked`, is the way on.
  const isSettled = phase === 'ready' || phase === 'error';
  const locked = !interactive || !isSettled;
  const progress = progressTexts[phase];
  // An open review counts as content. After deciding the last one in the list there are no items
  // left, yet the card stays and the empty message does not appear.
  const isBlank = items.length === 0 && !detail;
  return (
    <AdminPage
      label="Moderazione recensioni"
      text="Controlla le recensioni legate a un accordo verificato. Approvare non rende pubblica una recensione privata e non sostituisce la scelta dell’autore."
      isReady={isSettled || !isBlank}
    >
      {!interactive && (
        <Note role="status">Pagina in pausa. Le azioni riprendono quando torni qui.</Note>
      )}
      <div className="flex items-end gap-1">
        <Select
          label="Recensioni da mostrare"
          className="grow"
          disabled={locked}
          value={state.status}
          onChange={({ target }) => reviews.filter(target.value as ReviewStatus)}
        >
          {Object.entries(statusLabels).map(([status, label]) => (
            <option key={status} value={status}>
              {label}
            </option>
          ))}
        </Select>
        <IconButton
          icon={RetryIcon}
          label="Aggiorna recensioni"
          disabled={locked}
          onClick={reviews.refresh}
        />
      </div>
      {notice && phase === 'error' && <ErrorBox>{notice}</ErrorBox>}
      {phase === 'uncertain' && (
        <CommandNotice retryLabel="Verifica lo stesso invio" onRetry={reviews.retry}>
          {notice}
        </CommandNotice>
      )}
      {notice && phase === 'ready' && (
        <Note role="status" tone="green">
          {notice}
        </Note>
      )}
      {progress && isBlank && <ListSkeleton label={progress} />}
      {phase === 'ready' && isBlank && (
        <Card>
          <Empty
            icon={StarIcon}
            title="Nessuna recensione in questa lista"
            text={`Le nuove recensioni disponibili compariranno dopo l’aggiornamento. ${ownAffairsText}`}
          />
        </Card>
      )}
      {/* Above the list, next to the notices that speak of it. */}
      {detail && (
        <ReviewDetailCard
          key={`${detail.id} ${detail.revision}`}
          review={detail}
          {...{ locked, reviews }}
        />
      )}
      <ul aria-label="Elenco recensioni" className="flex flex-col gap-3">
        {items.map((review) => (
          <ReviewRow key={review.id} {...{ review, locked, reviews }} />
        ))}
      </ul>
      {progress && !isBlank && (
        <p role="status" className="text-center text-muted">
          {progress}
        </p>
      )}
      {state.cursor && (
        <LoadMore disabled={locked} onLoad={reviews.more}>
          Carica altre recensioni
        </LoadMore>
      )}
    </AdminPage>
  );
}
