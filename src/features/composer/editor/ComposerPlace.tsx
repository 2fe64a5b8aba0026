/*
 * Shows the post's place as a button and opens a panel below it for writing or searching one. The
 * text lives in the composer's settings, and only the open state is local. Each edit goes through
 * change at once, so closing the panel neither saves nor undoes anything. The panel closes on
 * Escape, on applying, on a click or key release outside, and when the composer is halted or no
 * longer allowed.
 */
import { useEffect, useRef, useState } from 'react';
import { useWhenHidden } from '#features/posts/card/useWhenHidden.ts';
import { usePostServices } from '#features/posts/services/PostServicesContext.tsx';
import { CloseIcon, PlaceIcon } from '#ui/icons.ts';
import { PostPlaceSearch } from '../pieces/PostPlaceSearch.tsx';
import type { Composer } from './useComposer.ts';

/** The place of the post, and the panel in which it is written or searched. */
export function ComposerPlace({ composer }: { composer: Composer }) {
  const { scope, settings, isHalted, isAllowed, change } = composer;
  const service = usePostServices()?.locationSearchService ?? null;
  const whole = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Setting state during render makes React render again before it shows the panel. The isOpen
  // test ends the loop: the second pass finds it closed.
  if (isOpen && (isHalted || !isAllowed())) setOpen(false);
  useWhenHidden(() => setOpen(false));
  // The suffix keeps the ids apart when the compact and the full composer of one request are in
  // the page together, so aria-controls points at the right panel.
  const panelId = `composer-location-${composer.requestId}-${composer.props.isModal ? 'full' : 'compact'}`;
  // Trimmed for the button alone. The search field gets the raw setting, or a space typed at the
  // end of a word would vanish at once.
  const place = settings.location.trim();

  useEffect(() => {
    if (!isOpen) return;
    // One controller serves both listeners, so a single abort removes them when the panel closes
    // or the component goes.
    const listening = new AbortController();
    const { signal } = listening;
    const closeFromOutside = ({ target }: Event) => {
      // The ref wraps the button as well as the panel. A click on the button therefore counts as
      // inside and is left to its own toggle, instead of closing here and opening again there.
      if (!whole.current?.contains(target as Node)) setOpen(false);
    };
    // Not at the press itself: what lies below would move away from under the finger.
    document.addEventListener('click', closeFromOutside, { signal, capture: true });
    // Catches leaving by keyboard: when Tab moves the focus out, the key is released on an element
    // outside and the panel closes.
    document.addEventListener('keyup', closeFromOutside, { signal });
    return () => listening.abort();
  }, [isOpen]);

  function close(): void {
    setOpen(false);
    // The focused element may be about to disappear with the panel, so focus returns to the button
    // that remains. A click outside skips this and leaves focus where the user put it.
    button.current?.focus({ preventScroll: true });
  }

  return (
    <div ref={whole} className="mt-1">
      <div className="flex gap-2">
        <button
          ref={button}
          type="button"
          aria-label="Aggiungi o modifica luogo"
          aria-expanded={isOpen}
          aria-controls={isOpen ? panelId : undefined}
          disabled={isHalted}
          className="ql-composer-pill ql-press ql-reach"
          onClick={() => isAllowed() && setOpen(!isOpen)}
        >
          <PlaceIcon className="size-3.5 shrink-0" />
          <span className="truncate">{place || 'Aggiungi luogo'}</span>
        </button>
        {place && (
          <button
            type="button"
            aria-label="Rimuovi luogo"
            disabled={isHalted}
            className="ql-composer-pill ql-press ql-reach w-7 shrink-0 justify-center px-0"
            onClick={() => {
              change({ location: '' });
              // Clearing the place also removes this very button, so close moves the focus to the
              // place button.
              close();
            }}
          >
            <CloseIcon className="size-3.5" />
          </button>
        )}
      </div>
      {isOpen && scope && (
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
        <div
          id={panelId}
          role="group"
          aria-label="Luogo del post"
          data-takes-escape
          className="mt-3"
          onKeyDown={({ key }) => key === 'Escape' && close()}
        >
          <PostPlaceSearch
            value={settings.location}
            onChange={(location) => change({ location })}
            onApply={close}
            service={service}
            scope={scope}
            isCurrent={isAllowed}
            disabled={isHalted}
          />
        </div>
      )}
    </div>
  );
}
