import { type ReactNode, type TouchEvent, useEffect, useRef } from 'react';
import { cx } from '#ui/cx.ts';
import { vibrate } from '#ui/haptics.ts';
import type { Icon } from '#ui/icons.ts';

export interface SwipeAction {
  icon: Icon;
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
  open: boolean;
  /** The list keeps one row open at a time. */
  onOpenChange(open: boolean): void;
  disabled?: boolean;
  children: ReactNode;
}

const actionWidth = 76;
const overshoot = 16;

const widthOf = (actions: readonly SwipeAction[]) =>
  actions.reduce((sum, { width = actionWidth }) => sum + width, 0);

interface Gesture {
  x: number;
  y: number;
  lastX: number;
  base: number;
  time: number;
  sideways: boolean | null;
}

function moveTo(element: HTMLElement | null, offset: number, settle: boolean): void {
  if (!element) return;
  element.style.transition = settle ? 'translate 300ms var(--ease-out)' : 'none';
  element.style.translate = offset ? `${offset}px 0` : '';
}

/**
 * A row that slides aside and shows commands. Whoever cannot swipe needs the same commands in the
 * row's menu.
 */
export function SwipeRow(props: SwipeRowProps) {
  const { start = [], end = [], open, onOpenChange, disabled, children } = props;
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

  function onTouchStart({ touches, timeStamp }: TouchEvent): void {
    const { clientX: x, clientY: y } = touches[0]!;
    swiped.current = false;
    if (disabled) return;
    gesture.current = { x, y, lastX: x, base: offset.current, time: timeStamp, sideways: null };
  }

  function onTouchMove({ touches }: TouchEvent): void {
    const now = gesture.current;
    if (!now) return;
    const { clientX, clientY } = touches[0]!;
    const [dx, dy] = [clientX - now.x, clientY - now.y];
    if (now.sideways === null && Math.max(Math.abs(dx), Math.abs(dy)) > 7) {
      now.sideways = Math.abs(dx) > Math.abs(dy);
      if (now.sideways) onOpenChange(true);
    }
    if (!now.sideways) return;
    swiped.current = true;
    now.lastX = clientX;
    const furthest = right && right + overshoot;
    const nearest = left && left + overshoot;
    slide(Math.max(-nearest, Math.min(furthest, now.base + dx)), false);
  }

  function onTouchEnd({ timeStamp }: TouchEvent): void {
    const now = gesture.current;
    gesture.current = null;
    if (!now?.sideways) return;
    const speed = (now.lastX - now.x) / Math.max(1, timeStamp - now.time);
    const at = offset.current;
    const to =
      left && (at <= -left * 0.34 || speed <= -0.34)
        ? -left
        : right && (at >= right * 0.38 || speed >= 0.34)
          ? right
          : 0;
    slide(to, true);
    if (to) vibrate('swipe');
    else onOpenChange(false);
  }

  const tray = (actions: readonly SwipeAction[], side: string) => (
    <div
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
    <div data-swipe-ignore className="relative overflow-hidden">
      {tray(start, 'left-0')}
      {tray(end, 'right-0')}
      <div
        ref={front}
        className="relative touch-pan-y bg-surface"
        {...{ onTouchStart, onTouchMove, onTouchEnd }}
        onTouchCancel={onTouchEnd}
        onClickCapture={(event) => {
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
