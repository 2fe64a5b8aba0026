import { sendWindowEvent } from './windowEvents.ts';

/** What buttons say with which somebody asks again. They stand in every feature, in many forms. */
const label = /riprova|^(?:aggiorna|ricarica|ripeti|rileggi|verifica) /i;

/** Tells of each press on such a button, before the button itself asks. */
export function tellOfRetries(): () => void {
  function tell({ target }: MouseEvent) {
    const button = target instanceof Element ? target.closest('button') : null;
    const said = button && (button.getAttribute('aria-label') ?? button.textContent);
    if (said && label.test(said)) sendWindowEvent('vesk:try-again');
  }
  document.addEventListener('click', tell, { capture: true });
  return () => document.removeEventListener('click', tell, { capture: true });
}
