/*
 * Moves the front of a row over two trays of buttons and decides, when the finger or mouse lets
 * go, whether a tray stays open. Touch and mouse both run through `begin`, `follow` and `release`,
 * in that order. The position and the running gesture live in refs and the position is written
 * straight to the DOM, so a drag does not need a render for each move. Whether the row counts as
 * open belongs to the parent, which hears of it through `onOpenChange`.
 */
import { type MouseEvent, type ReactNode, useEffect, useRef } from 'react';
import { cx } from '#ui/cx.ts';
import { vibrate } from '#ui/haptics.ts';
import type { Icon } from '#ui/icons.ts';

export interface SwipeAction {
  icon: Icon;
  /**
   * Also the React key, so two actions in one tray need different labels.
   */
  label: string;
  /** What assistive technology reads, where the label is too short to stand alone. */
  name?: string;
  tone?: 'sky' | 'red';
  width?: number;
  disabled?: boolean;
  onPress(): void;
}

interface SwipeRowProps {
  /** Revealed by a swipe to the right. */
  start?: readonly SwipeAction[];
  /** Revealed by a swipe to the left. */
  end?: readonly SwipeAction[];
  /**
   * Turning false slides the row back. Turning true moves nothing by itself; it only lets the
   * trays be seen.
   */
  open: boolean;
  /** The list keeps one row open at a time. */
  onOpenChange(open: boolean): void;
  disabled?: boolean;
  /** Opens only when pulled past half its width: no flick, no overshoot, and its commands fade in. */
  firm?: boolean;
  children: ReactNode;
}

const actionWidth = 76;
/** `slop` decides the direction; `left` and `right` are the shares of a tray that open it. */
const feels = {
  loose: { slop: 8, overshoot: 16, left: 0.34, right: 0.38, flick: 0.34 },
  firm: { slop: 6, overshoot: 0, left: 0.51, right: 0.51, flick: Number.POSITIVE_INFINITY },
};

type Point = Pick<Touch, 'clientX' | 'clientY'>;

/**
 * One action without a width and one of 100 give 76 + 100 = 176. No actions give 0, which `follow`
 * and `release` take as a closed side.
 */
const widthOf = (actions: readonly SwipeAction[]) =>
  actions.reduce((sum, { width = actionWidth }) => sum + width, 0);

interface Gesture {
  x: number;
  y: number;
  lastX: number;
  base: number;
  time: number;
  /**
   * Null until the pointer has moved by `slop`, then fixed for the rest of the gesture.
   */
  sideways: boolean | null;
}

function moveTo(element: HTMLElement | null, offset: number, settle: boolean): void {
  if (!element) return;
  element.style.transition = settle ? 'translate 300ms var(--ease-out)' : 'none';
  const row = element.parentElement!;
  // At 0 the old side stays, so the trays do not swap while the row is still sliding back over one
  // of them.
  if (offset) row.dataset.side = offset > 0 ? 'start' : 'end';
  // Without a unit, so that a firm tray can divide it by its own width: 38 of 76 gives an opacity
  // of 0.5.
  row.style.setProperty('--pulled', String(Math.abs(offset)));
  element.style.translate = offset ? `${offset}px 0` : '';
}

/**
 * A row that slides aside and shows commands. Whoever cannot swipe needs the same commands in the
 * row's menu.
 */
export function SwipeRow(props: SwipeRowProps) {
  const { start = [], end = [], open, onOpenChange, disabled, firm, children } = props;
  const feel = firm ? feels.firm : feels.loose;
  const front = useRef<HTMLDivElement>(null);
  const offset = useRef(0);
  const gesture = useRef<Gesture | null>(null);
  const swiped = useRef(false);
  const right = widthOf(start);
  const left = widthOf(end);

  function slide(to: number, settle: boolean): void {
    offset.current = to;
    moveTo(front.current, to, settle);
  }

  useEffect(() => {
    if (open || gesture.current) return;
    offset.current = 0;
    moveTo(front.current, 0, true);
  }, [open]);

  function begin({ clientX: x, clientY: y }: Point, timeStamp: number): void {
    swiped.current = false;
    if (disabled) return;
    gesture.current = { x, y, lastX: x, base: offset.current, time: timeStamp, sideways: null };
  }

  function follow({ clientX, clientY }: Point): void {
    const now = gesture.current;
    if (!now) return;
    const [dx, dy] = [clientX - now.x, clientY - now.y];
    // A tie counts as vertical, and a vertical gesture is ignored from here on. A sideways one
    // reports open at once, because the trays are invisible until the parent sets `open`.
    if (now.sideways === null && Math.max(Math.abs(dx), Math.abs(dy)) >= feel.slop) {
      now.sideways = Math.abs(dx) > Math.abs(dy);
      if (now.sideways) onOpenChange(true);
    }
    if (!now.sideways) return;
    swiped.current = true;
    now.lastX = clientX;
    // One loose action lets the row go to 76 + 16 = 92. A side without actions gives 0, so the row
    // cannot be pulled that way.
    const furthest = right && right + feel.overshoot;
    const nearest = left && left + feel.overshoot;
    slide(Math.max(-nearest, Math.min(furthest, now.base + dx)), false);
  }

  function release({ timeStamp }: { timeStamp: number }): void {
    const now = gesture.current;
    gesture.current = null;
    if (!now?.sideways) return;
    // Pixels per millisecond over the whole gesture; the 1 keeps a gesture of no duration from
    // dividing by zero.
    const speed = (now.lastX - now.x) / Math.max(1, timeStamp - now.time);
    const at = offset.current;
    // With a loose left tray of 152, letting go at -52 opens it, since 152 * 0.34 is 51.68. So
    // does a flick of -40 in 100 ms, a speed of -0.4. In the firm feel the flick limit is
    // infinite, so distance alone decides.
    const to =
      left && (at <= -left * feel.left || speed <= -feel.flick)
        ? -left
        : right && (at >= right * feel.right || speed >= feel.flick)
          ? right
          : 0;
    slide(to, true);
    if (to) vibrate('swipe');
    else onOpenChange(false);
  }

  function cancel(): void {
    gesture.current = null;
    slide(0, true);
    onOpenChange(false);
  }

  /** A mouse leaves the row while it drags, so the whole window is watched. */
  function onMouseDown(event: MouseEvent): void {
    if (event.button !== 0) return;
    begin(event, event.timeStamp);
    // A render during the drag makes a new `follow`, but `finish` holds the one added here and so
    // removes the right listener. The old one still works, as the gesture is kept in a ref.
    window.addEventListener('mousemove', follow);
    const finish = (last: Event) => {
      window.removeEventListener('mousemove', follow);
      release(last);
      // A drag that ends beside the row is followed by no click that could clear this.
      setTimeout(() => (swiped.current = false));
    };
    window.addEventListener('mouseup', finish, { once: true });
  }

  const tray = (actions: readonly SwipeAction[], side: string) => (
    <div
      style={firm ? { opacity: `calc(var(--pulled, 0) / ${widthOf(actions) || 1})` } : undefined}
      className={cx(
        'absolute inset-y-0 flex transition-[visibility] duration-300',
        !open && 'invisible',
        side,
      )}
    >
      {actions.map(({ icon: Icon, label, name, tone, width = actionWidth, disabled, onPress }) => (
        <button
          key={label}
          type="button"
          aria-label={name}
          disabled={disabled}
          data-final={tone === 'red' || undefined}
          style={{ width }}
          className={cx(
            'flex flex-col items-center justify-center gap-1 text-2xs font-semibold disabled:opacity-50',
            tone === 'red' ? 'bg-danger-fill text-on-danger' : 'bg-sky-tint text-sky-ink',
          )}
          onClick={() => {
            onOpenChange(false);
            onPress();
          }}
        >
          <Icon />
          {label}
        </button>
      ))}
    </div>
  );

  return (
    <div data-swipe-ignore className="group/swipe relative overflow-hidden">
      {tray(start, 'left-0 group-data-[side=end]/swipe:hidden')}
      {tray(end, 'right-0 group-data-[side=start]/swipe:hidden')}
      <div
        ref={front}
        className="relative touch-pan-y bg-surface"
        {...{ onMouseDown }}
        onTouchStart={({ touches, timeStamp }) => begin(touches[0]!, timeStamp)}
        onTouchMove={({ touches }) => follow(touches[0]!)}
        onTouchEnd={release}
        onTouchCancel={cancel}
        onClickCapture={(event) => {
          // The click that ends a swipe is swallowed, and a plain click on an open row only closes
          // it. Capturing stops both before they reach the children.
          if (!swiped.current && !open) return;
          event.preventDefault();
          event.stopPropagation();
          if (!swiped.current) onOpenChange(false);
          swiped.current = false;
        }}
      >
        {children}
      </div>
    </div>
  );
}
