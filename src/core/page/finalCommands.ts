/** Marks a command that cannot be undone. The buttons of `ui/` do it for their own. */
const marked = '[data-final]';

/** What it takes to see that something else stands there now. */
const moment = 500;

/** Two taps that mean the same place land that many pixels apart. */
const reach = 16;

/** What makes something appear or move without a change of elements. */
const attributeFilter = ['class', 'data-final', 'hidden', 'open', 'style'];

const isNear = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) <= reach;

interface Point {
  x: number;
  y: number;
}

const around = [
  [0, 0],
  [reach, 0],
  [-reach, 0],
  [0, reach],
  [0, -reach],
] as const;

/** The marked commands that a press at a place, or close beside it, would hit. */
function findCommands(at: Point | null): Set<HTMLElement> {
  const found = new Set<HTMLElement>();
  if (!at) return found;
  for (const command of document.querySelectorAll<HTMLElement>(marked)) {
    const { left, right, top, bottom } = command.getBoundingClientRect();
    const isClose =
      at.x > left - reach && at.x < right + reach && at.y > top - reach && at.y < bottom + reach;
    const isHit = ([x, y]: (typeof around)[number]) =>
      command.contains(document.elementFromPoint(at.x + x, at.y + y));
    if (isClose && around.some(isHit)) found.add(command);
  }
  return found;
}

/**
 * The second of two quick taps, or one that was meant for what stood there before, lands on whatever
 * has come under the finger meanwhile. A command that cannot be undone therefore takes no pointer for
 * a moment after it has appeared or moved there. The keyboard, screen readers and presses at any
 * other place never wait.
 */
export function guardFinalCommands(): () => void {
  /** Where the mouse rests or the finger was last. Null while somebody scrolls or types. */
  let pointer: Point | null = null;
  let known = new Set<HTMLElement>();
  const held = new Map<HTMLElement, number>();
  let watchedUntil = 0;

  function release(command: HTMLElement): void {
    clearTimeout(held.get(command));
    held.delete(command);
    command.style.pointerEvents = '';
  }

  /** The person went there, so whatever stands there was there before. */
  function moveTo(place: Point | null): void {
    pointer = place;
    for (const command of held.keys()) release(command);
    known = findCommands(pointer);
  }

  function look(): void {
    const found = findCommands(pointer);
    for (const command of found) {
      if (known.has(command)) continue;
      command.style.pointerEvents = 'none';
      held.set(
        command,
        window.setTimeout(() => release(command), moment),
      );
    }
    known = new Set([...held.keys(), ...found]);
  }

  /** A sheet comes in over many frames, and no element changes while it does. */
  function watch(): void {
    look();
    if (performance.now() < watchedUntil) requestAnimationFrame(watch);
  }
  function startWatching(): void {
    if (!pointer || !document.querySelector(marked)) return;
    const isWatching = performance.now() < watchedUntil;
    watchedUntil = performance.now() + moment;
    if (isWatching) look();
    else watch();
  }

  // It reports before the next tap can arrive, also where a slow phone has not painted yet.
  const observer = new MutationObserver(startWatching);
  observer.observe(document.body, {
    attributeFilter,
    attributes: true,
    childList: true,
    subtree: true,
  });
  const abort = new AbortController();
  const options = { capture: true, passive: true, signal: abort.signal };
  const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
    if (!pointer || !isNear(pointer, { x, y })) moveTo({ x, y });
  };
  document.addEventListener('pointermove', follow, options);
  document.addEventListener('pointerdown', follow, options);
  for (const type of ['pointercancel', 'wheel', 'keydown'] as const) {
    document.addEventListener(type, () => pointer && moveTo(null), options);
  }
  document.addEventListener('scroll', look, options);
  return () => {
    observer.disconnect();
    abort.abort();
    moveTo(null);
  };
}
