type Press = Pick<PointerEvent, 'button' | 'clientX' | 'clientY' | 'target'>;

const controls = 'a, button, input, textarea, video, audio, [contenteditable]';
const holdTime = 550;
const tolerance = 8;

const isTextSelected = () => Boolean(document.getSelection()?.toString());

/** Controls and pictures keep their own press; only the card or file of a message gives it up. */
function isOwnPress(target: EventTarget | null): boolean {
  if (!(target instanceof Element) || !target.closest(`${controls}, img`)) return false;
  return !target.closest(controls)?.matches('button[data-message-preview-trigger]:enabled');
}

/** Tells a held press from a tap, a scroll and a selection. */
export function createLongPressDetector(open: () => void) {
  let held: { x: number; y: number; timer: ReturnType<typeof setTimeout> } | null = null;
  let isConsumed = false;

  function stop(): void {
    clearTimeout(held?.timer);
    held = null;
  }

  return Object.freeze({
    stop,
    down({ button, clientX: x, clientY: y, target }: Press) {
      stop();
      isConsumed = false;
      if (button !== 0 || isOwnPress(target) || isTextSelected()) return;
      const timer = setTimeout(() => {
        held = null;
        if (isTextSelected()) return;
        isConsumed = true;
        open();
      }, holdTime);
      held = { x, y, timer };
    },
    move({ clientX, clientY }: Pick<Press, 'clientX' | 'clientY'>) {
      if (held && Math.hypot(clientX - held.x, clientY - held.y) > tolerance) stop();
    },
    /** True for the click that ends a long press: it must not activate what lies under the finger. */
    consumeClick(): boolean {
      const was = isConsumed;
      isConsumed = false;
      return was;
    },
  });
}
