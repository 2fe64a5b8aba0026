/**
 * Gives a field the focus, also in a closed part. That opens at once: while it unfolds, the page cannot
 * be scrolled to what is in it.
 */
export function showField(field: HTMLElement): void {
  const part = field.closest('details');
  part?.setAttribute('open', '');
  part?.setAttribute('data-at-once', '');
  field.focus();
  part?.removeAttribute('data-at-once');
}
