/**
 * Gives a field the focus, also in a closed part, which may lie in another. They open at once: while one
 * unfolds, the page cannot be scrolled to what is in it.
 */
export function showField(field: HTMLElement): void {
  const parts = [...document.querySelectorAll('details')].filter((part) => part.contains(field));
  for (const part of parts) {
    part.open = true;
    part.dataset.atOnce = '';
  }
  field.focus();
  for (const part of parts) delete part.dataset.atOnce;
}
