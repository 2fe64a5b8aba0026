import { sendWindowEvent } from './windowEvents.ts';

/**
 * Tells of each press on a button that asks the backend again, before the button itself does. Every
 * `Button` and `IconButton` with the `RetryIcon` is one; others carry `data-retry`.
 */
export function tellOfRetries(): () => void {
  function tell({ target }: MouseEvent) {
    const button = target instanceof Element ? target.closest('[data-retry]') : null;
    // The bare sign beside a title is there also where nothing has failed.
    if (button) sendWindowEvent(button.textContent ? 'vesk:try-again' : 'vesk:refresh');
  }
  document.addEventListener('click', tell, { capture: true });
  return () => document.removeEventListener('click', tell, { capture: true });
}
