/**
 * Lets the keyboard go on from here, without scrolling. What is no control is focusable only until
 * the focus leaves it, so it never becomes a tab stop.
 */
export function moveFocusTo(element: HTMLElement): void {
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
}

/** A question that was answered holds the focus until it has faded. */
const leaving = '[inert], [hidden], [role=alertdialog][data-state=closed]';

export const canTakeFocus = (element: Element) => element.isConnected && !element.closest(leaving);

/** What had the focus is gone or parked: the next Tab would start from the top of the document. */
export function isFocusLost(): boolean {
  const { activeElement, body } = document;
  return !activeElement || activeElement === body || !canTakeFocus(activeElement);
}
