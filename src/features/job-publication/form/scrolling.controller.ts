import type { FocusEvent } from 'react';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { readComposerViewport } from '#core/page/viewport.ts';

/** Focusing one of these would open its picker. */
const pickers = ['date', 'date_end', 'time_start', 'time_end'];
/** As long as a phone's keyboard needs to come up. */
const keyboardDelayMs = 180;

function scrollTo(element: Element | null, block: ScrollLogicalPosition = 'center'): void {
  element?.scrollIntoView?.({ block, behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
}

export function focusFirstInvalidField(root: Element, name: string): void {
  const field = root.querySelector<HTMLElement>(
    `[name="${name}"], [data-publication-field="${name}"] button`,
  );
  if (!pickers.includes(name)) field?.focus({ preventScroll: true });
  scrollTo(field);
}

export function scrollToFirstConditionError(root: Element, key: string): void {
  // What concerns no single field is said at the top of the section, which is higher than a phone.
  const section = root.querySelector('[data-condition-key="conditions"]');
  const field =
    root.querySelector(`[data-publication-field="${key}"]`) ??
    root.querySelector(`[data-condition-key="${key}"]`) ??
    section;
  scrollTo(field, field === section ? 'start' : 'center');
}

export function keepFocusedFieldVisible({ target }: FocusEvent): void {
  if (!target.matches('input, textarea, select')) return;
  setTimeout(() => {
    const isCovered =
      document.documentElement.dataset.nativeKeyboardOpen === 'true' ||
      readComposerViewport().keyboardOpen;
    if (isCovered && target === document.activeElement) scrollTo(target);
  }, keyboardDelayMs);
}
