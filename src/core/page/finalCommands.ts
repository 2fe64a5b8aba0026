/** Marks a command that cannot be undone. The buttons of `ui/` do it for their own. */
const marked = '[data-final]';

/** What it takes to see that something else stands there now, with the time in which a sheet slides in. */
const moment = 600;

/** Two taps that mean the same place land that many pixels apart. */
const reach = 16;

interface Place {
  x: number;
  y: number;
  /** Whether a finger or a mouse went there. */
  pointerType: string;
  /** The command that the person found there, and what it said. */
  command: Element | null;
  said: string | null;
  /** When it was last pressed there, by the clock of the events: a slow phone hears of it late. */
  pressedAt: number;
}

const nameOf = (command: Element | null) =>
  command && (command.getAttribute('aria-label') ?? command.textContent);

/**
 * The second of two quick taps, or one that was meant for what stood there before, lands on whatever
 * has come under the finger meanwhile. A command that cannot be undone therefore takes no pointer for
 * a moment after it has appeared or moved there, or says something else. The keyboard, screen readers
 * and presses at any other place never wait.
 *
 * Nothing is measured for it: the browser tells what the pointer meets, also when the page has changed
 * under a mouse at rest.
 */
export function guardFinalCommands(): () => void {
  /** Where the mouse went or the finger was last. Null while somebody scrolls or types. */
  let place: Place | null = null;
  /** When something was put into an element or taken out: whatever else is in it may have moved. */
  const changes = new WeakMap<Node, number>();
  const held = new Map<HTMLElement, number>();

  function hold(command: HTMLElement): void {
    clearTimeout(held.get(command));
    command.style.pointerEvents = 'none';
    held.set(
      command,
      window.setTimeout(() => release(command), moment),
    );
  }
  function release(command: HTMLElement): void {
    clearTimeout(held.get(command));
    held.delete(command);
    command.style.pointerEvents = '';
  }
  function goTo(next: Place | null): void {
    place = next;
    for (const command of held.keys()) release(command);
  }

  function lastChange(command: Element, pressedAt: number): number {
    let last = pressedAt;
    for (let node: Node | null = command; node; node = node.parentNode) {
      last = Math.max(last, changes.get(node) ?? 0);
    }
    return last;
  }

  function meet(event: PointerEvent): void {
    const { target, type, timeStamp, pointerType, clientX: x, clientY: y } = event;
    // A mouse at rest elsewhere meets whatever changes under it, and must not free what is under the finger.
    if (type === 'pointerover' && place && pointerType !== place.pointerType) return;
    const command = target instanceof Element ? target.closest<HTMLElement>(marked) : null;
    const isPress = type === 'pointerdown';
    const isSamePlace = place && Math.hypot(x - place.x, y - place.y) <= reach;
    if (isSamePlace && held.size > 0) {
      // The pointer meets what is behind it, and whoever goes on tapping has not read it yet.
      if (isPress) for (const one of held.keys()) hold(one);
      return;
    }
    const said = nameOf(command);
    if (place && isSamePlace && command && (command !== place.command || said !== place.said)) {
      const { pressedAt } = place;
      place = { ...place, command, said };
      if (timeStamp - lastChange(command, pressedAt) < moment) return hold(command);
    }
    if (isPress || !isSamePlace) {
      const pressedAt = isPress ? timeStamp : Number.NEGATIVE_INFINITY;
      goTo({ x, y, pointerType, command, said, pressedAt });
    }
  }

  const observer = new MutationObserver((records) => {
    const now = performance.now();
    for (const { target } of records) changes.set(target, now);
  });
  observer.observe(document.body, { childList: true, subtree: true });
  const abort = new AbortController();
  const options = { capture: true, passive: true, signal: abort.signal };
  for (const type of ['pointerover', 'pointermove', 'pointerdown'] as const) {
    document.addEventListener(type, meet, options);
  }
  for (const type of ['pointercancel', 'wheel', 'keydown'] as const) {
    document.addEventListener(type, () => goTo(null), options);
  }
  return () => {
    observer.disconnect();
    abort.abort();
    goTo(null);
  };
}
