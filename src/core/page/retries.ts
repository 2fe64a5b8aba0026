import { sendWindowEvent } from './windowEvents.ts';

/** What buttons say with which somebody asks again. They stand in every feature, in many forms. */
const again = /riprova|^(?:aggiorna|ricarica|ripeti|rileggi|verifica)\b/i;

/** Tells of each press on such a button, before the button itself asks. */
export function tellOfRetries(): () => void {
  function tell({ target }: MouseEvent) {
    const button = target instanceof Element ? target.closest('button') : null;
    if (!button) return;
    if (again.test(button.textContent)) sendWindowEvent('vesk:try-again');
    // The sign beside a title, which is there also where nothing has failed.
    else if (again.test(button.getAttribute('aria-label') ?? '')) sendWindowEvent('vesk:refresh');
  }
  document.addEventListener('click', tell, { capture: true });
  return () => document.removeEventListener('click', tell, { capture: true });
}
