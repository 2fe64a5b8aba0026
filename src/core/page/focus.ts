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

/** Without file choosers: the code presses those, for the button that opens them. */
const pressable = 'a, button, summary, select, input:not([type=file]), [role=button]';

/** The last pressed button, if it got no focus, until that moves or something else is pressed. */
let passedOver: Element | null = null;
for (const name of ['pointerdown', 'focusin', 'click']) {
  const follow = ({ target }: Event) => {
    const pressed = name === 'click' && target instanceof Element && target.closest(pressable);
    if (pressed) passedOver = pressed === document.activeElement ? null : pressed;
    else if (name !== 'click') passedOver = null;
  };
  globalThis.window?.addEventListener(name, follow, true);
}

/**
 * Whom the keyboard goes on from. Safari, and Firefox on a Mac, give a pressed button no focus: it goes to
 * what is around the button, or to nobody.
 */
export function focusOwner(): Element | null {
  const { activeElement } = document;
  const isPassedOver =
    passedOver && activeElement?.contains(passedOver) && canTakeFocus(passedOver);
  return isPassedOver ? passedOver : activeElement;
}

/** Holds a lost focus until a key is pressed, or somebody who knows a better place moves it there. */
let stopgap: Element | null = null;

/** For a place that is only the next best: to everybody else the focus still counts as lost. */
export function restFocusAt(element: HTMLElement): void {
  moveFocusTo(element);
  stopgap = element;
}

/** What had the focus is gone or parked: the next Tab would start from the top of the document. */
export function isFocusLost(): boolean {
  const { activeElement, body } = document;
  const isNowhere = !activeElement || activeElement === body || activeElement === stopgap;
  return isNowhere || !canTakeFocus(activeElement);
}

/**
 * Remembers where an element stands. Once it is gone, this finds what took its place: the next row of
 * a list, the button that followed another, or else what is left around it.
 */
export function placeOf(element: Element): () => HTMLElement | null {
  const places: { box: Element; index: number }[] = [];
  for (let at = element; at.parentElement; at = at.parentElement) {
    places.push({ box: at.parentElement, index: [...at.parentElement.children].indexOf(at) });
  }
  return () => {
    const place = places.find(({ box }) => box.isConnected);
    const box = place?.box.closest('main, [role=dialog]') ? place.box : null;
    if (!(box instanceof HTMLElement) || !canTakeFocus(box)) return null;
    const heir = box.children[Math.min(place!.index, box.children.length - 1)];
    // Focused unasked, a field would open a phone's keyboard.
    return heir instanceof HTMLElement && !heir.matches('input, textarea, select') ? heir : box;
  };
}

/** These come and go over the place that the keyboard works in. */
const passing = '[role=menu], [role=alertdialog]';

/**
 * A row often goes with the very button that was pressed in it, and a button gives way to another.
 * The keyboard goes on from there, instead of from the top of the page or sheet.
 */
export function keepFocusInPlace(): () => void {
  let last: { element: Element; findHeir(): HTMLElement | null } | null = null;
  // Also screen readers press without a key.
  let isByPointer = false;
  const observer = new MutationObserver(() => {
    if (!last || last.element.isConnected) return;
    const { activeElement } = document;
    const heir = last.findHeir();
    // A sheet takes a lost focus to itself.
    const isAtTop = activeElement?.matches('[role=dialog]') && activeElement.contains(heir);
    if (!isFocusLost() && !isAtTop) return;
    last = null;
    if (heir && !isByPointer) restFocusAt(heir);
  });
  observer.observe(document.body, { childList: true, subtree: true });

  const abort = new AbortController();
  const onCapture = { capture: true, signal: abort.signal };
  const follow = ({ type, target }: Event) => {
    // A menu or a question gives the focus back, whatever pressed it. Its row may go only later.
    isByPointer = type === 'pointerdown' && !(target as Element).closest(passing);
    stopgap = null;
  };
  document.addEventListener('keydown', follow, onCapture);
  document.addEventListener('pointerdown', follow, onCapture);
  const remember = ({ target }: Event) => {
    if (!(target instanceof Element) || target.matches('[role=dialog]')) return;
    if (!target.closest(passing)) last = { element: target, findHeir: placeOf(target) };
  };
  document.addEventListener('focusin', remember, onCapture);
  return () => {
    observer.disconnect();
    abort.abort();
  };
}
