import { createListeners } from '#core/data/listeners.ts';
import { showField } from './showField.ts';

type Bar = 'sending' | 'button';

/** What bars a form, by the id of the line that says so below the field. */
const bars = new Map<string, Bar>();
const changes = createListeners<void>('refused field');

function findRefused(form: HTMLFormElement | null | undefined, ...kinds: Bar[]) {
  if (bars.size === 0 || !form) return undefined;
  const isRefused = (field: Element) =>
    (field.getAttribute('aria-describedby') ?? '')
      .split(' ')
      .some((id) => kinds.includes(bars.get(id)!));
  return [...form.elements].find(isRefused) as HTMLElement | undefined;
}

/** Whatever sends the form: a button, Enter, or a script. Its own handler hears nothing of it. */
function stop(event: Event): void {
  const refused = findRefused(event.currentTarget as HTMLFormElement, 'sending', 'button');
  if (!refused) return;
  event.preventDefault();
  event.stopPropagation();
  showField(refused);
}

/** While a field is refused its form cannot be sent, and `button` turns off the button that does. */
export const refusedFields = Object.freeze({
  subscribe: changes.subscribe,
  turnsOff: (form: HTMLFormElement | null | undefined) => findRefused(form, 'button') !== undefined,
  add(id: string, bar: Bar, line: HTMLElement) {
    bars.set(id, bar);
    line.closest('form')?.addEventListener('submit', stop);
    changes.tell();
    return () => {
      bars.delete(id);
      changes.tell();
    };
  },
});
