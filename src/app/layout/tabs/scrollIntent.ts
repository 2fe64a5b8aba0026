import { editableSelector } from '#core/page/editable.ts';
import { createFrameTask } from '#core/page/frameTask.ts';

const intentMs = 700;
const scrollKeys = new Set(['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End', ' ']);
/** Keys and drags inside these belong to the control, not to the page. */
const control = `${editableSelector}, button, a[href], ${[
  'button',
  'tab',
  'tablist',
  'menu',
  'menuitem',
  'slider',
  'listbox',
  'combobox',
  'tree',
  'grid',
]
  .map((role) => `[role="${role}"]`)
  .join(', ')}`;

export interface ScrollIntent {
  /** Forgets the gesture under way, so that touching the bar never shrinks it. */
  reset(): void;
  dispose(): void;
}

export interface CompactState {
  element: HTMLElement;
  readCompact: () => boolean;
  onCompact: (compact: boolean) => void;
}

function isInside(event: Event, selector: string): boolean {
  return event.target instanceof Element && event.target.closest(selector) !== null;
}

function isScrollKey(event: Event): boolean {
  return event.type !== 'keydown' || scrollKeys.has((event as KeyboardEvent).key);
}

/** Adds passive listeners that one signal removes. */
function listen(
  element: HTMLElement,
  signal: AbortSignal,
  types: readonly string[],
  listener: (event: Event) => void,
): void {
  for (const type of types) element.addEventListener(type, listener, { passive: true, signal });
}

/**
 * The rule of the bar that the page draws: it shrinks while somebody scrolls the page down by
 * touch, wheel or keys, and grows as soon as they scroll up or reach the top. Moves without such
 * a gesture, by the scroll bar or by code, change nothing.
 */
export function followScroll({ element, readCompact, onCompact }: CompactState): ScrollIntent {
  const listening = new AbortController();
  let deadline = 0;
  /** Known from the first gesture on: asked sooner, it would lay out a page that is still being built. */
  let last = 0;

  const frame = createFrameTask(() => {
    const position = element.scrollTop;
    const moved = position - last;
    last = position;
    if (Date.now() > deadline) return;
    if (readCompact()) {
      if (position < 24 || moved < -10) onCompact(false);
    } else if (position > 76 && moved > 3) onCompact(true);
  });

  listen(element, listening.signal, ['touchmove', 'wheel', 'keydown'], (event) => {
    if (!isScrollKey(event) || (event.type === 'keydown' && isInside(event, editableSelector)))
      return;
    if (deadline === 0) last = element.scrollTop;
    deadline = Date.now() + intentMs;
  });
  listen(element, listening.signal, ['scroll'], frame.schedule);

  const reset = () => {
    if (listening.signal.aborted) return;
    deadline = 0;
    last = element.scrollTop;
    frame.cancel();
  };
  return Object.freeze({
    reset,
    dispose() {
      reset();
      listening.abort();
    },
  });
}

/**
 * The stricter rule behind the shell's own bar: only what a person does counts, never inside a
 * control, and small moves in one direction add up.
 */
export function createScrollIntentDetector({
  element,
  readCompact,
  onCompact,
  canInteract = () => true,
  now = Date.now,
  requestFrame,
  cancelFrame,
}: CompactState & {
  canInteract?: () => boolean;
  now?: () => number;
  requestFrame?: (run: () => void) => number;
  cancelFrame?: (frame: number) => void;
}): ScrollIntent {
  const listening = new AbortController();
  let deadline = 0;
  let last = element.scrollTop;
  let travelled = 0;
  let touchBegan = false;
  const isOpen = () => deadline !== 0 && now() <= deadline;

  const reset = () => {
    deadline = 0;
    last = element.scrollTop;
    travelled = 0;
    touchBegan = false;
    frame.cancel();
  };

  const frame = createFrameTask(
    () => {
      if (!isOpen() || !canInteract()) return reset();
      const position = element.scrollTop;
      const moved = position - last;
      if (moved !== 0) travelled = travelled * moved > 0 ? travelled + moved : moved;
      last = position;
      const compact = readCompact();
      const next = compact ? position >= 24 && travelled >= -10 : position > 76 && travelled > 3;
      if (next !== compact) onCompact(next);
      if (next !== compact || (!compact && position <= 76)) travelled = 0;
    },
    requestFrame,
    cancelFrame,
  );

  listen(element, listening.signal, ['touchstart', 'pointerdown'], (event) => {
    if (!event.isTrusted) return;
    reset();
    touchBegan = canInteract();
  });
  listen(element, listening.signal, ['touchmove', 'wheel', 'keydown'], (event) => {
    if (!event.isTrusted || !canInteract()) return;
    if (event.defaultPrevented || !isScrollKey(event) || isInside(event, control)) return reset();
    if (!isOpen()) {
      if (event.type !== 'touchmove' || !touchBegan) last = element.scrollTop;
      travelled = 0;
    }
    touchBegan = false;
    deadline = now() + intentMs;
  });
  listen(element, listening.signal, ['scroll'], () => {
    if (!isOpen() || !canInteract()) return reset();
    deadline = now() + intentMs;
    frame.schedule();
  });
  listen(element, listening.signal, ['scrollend'], () => {
    frame.flush();
    reset();
  });
  element.addEventListener('click', reset, { capture: true, signal: listening.signal });

  return Object.freeze({
    reset,
    dispose() {
      reset();
      listening.abort();
    },
  });
}
