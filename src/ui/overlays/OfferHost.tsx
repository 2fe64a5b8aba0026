import { useSyncExternalStore } from 'react';
import { BusyIcon, CloseIcon, ErrorIcon } from '#ui/icons.ts';
import { closeOffer, waitingOffers } from './waitingOffers.ts';

export function OfferHost() {
  const offers = useSyncExternalStore(waitingOffers.subscribe, waitingOffers.getSnapshot);
  return (
    <div className="ql-offers">
      {Object.entries(offers).map(([id, { text, onRetry }]) => (
        <div key={id} role="status" data-type={onRetry ? 'error' : 'loading'} className="ql-toast">
          <span data-icon>
            {onRetry ? (
              <ErrorIcon className="size-5" />
            ) : (
              <BusyIcon className="size-5 animate-spin" />
            )}
          </span>
          <p data-content data-title>
            {onRetry ? text : 'Nuovo tentativo in corso…'}
          </p>
          {onRetry && (
            <button type="button" data-button onClick={onRetry}>
              Riprova
            </button>
          )}
          <button
            type="button"
            data-close-button
            aria-label="Chiudi avviso"
            onClick={() => closeOffer(id)}
          >
            <CloseIcon className="size-4" />
          </button>
        </div>
      ))}
    </div>
  );
}
