/*
 * Turns presses on one round button into photo, start and stop calls, and draws the recorded share
 * as a ring. The parent holds the recording state and passes it back as look, which decides what
 * the next press means. A pointer press leaves its record in a ref, and the click that follows
 * reads it to tell a hold, already acted on, from a tap.
 */
import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { cx } from '#ui/cx.ts';

interface ShutterButtonProps {
  look: 'photo' | 'video' | 'recording';
  label: string;
  /** The recorded share, 0 to 1. */
  progress: number;
  onPhoto?(): void;
  onStart(): void;
  onStop(): void;
}

/**
 * The ring is one dash as long as the circle, about 251 units, pushed back by the share not yet
 * recorded: at progress 0.25 the offset is about 188.5 and a quarter shows.
 */
const circle = { cx: 46, cy: 46, r: 40, fill: 'none', strokeWidth: 3 };
const circumference = 2 * Math.PI * circle.r;
const looks = {
  photo: { ring: 'stroke-white', disc: 'size-17 rounded-[34px] bg-white' },
  video: { ring: 'stroke-danger-fill', disc: 'size-17 rounded-[34px] bg-danger-fill' },
  recording: { ring: 'stroke-white/45', disc: 'size-8 rounded-sm bg-danger-fill' },
};

/** A press that lasts begins a recording. Let go sooner than the second, it would hold no picture. */
const holdMs = 300;
const shortestHeldMs = 1000;

/** Records for as long as it is held; a tap or a key starts, and the next one stops. */
function useHold({ look, onPhoto, onStart, onStop }: ShutterButtonProps) {
  // A ref, since look turns from video to recording in the middle of a hold and the press must
  // outlive that render.
  const press = useRef<{ at: number; isHeld: boolean; timer: number }>(null);
  useEffect(() => () => clearTimeout(press.current?.timer), []);

  function onPointerDown(event: PointerEvent): void {
    press.current = null;
    if (look !== 'video' || event.button !== 0) return;
    // Brings the release to this button even when the finger has slid off it.
    event.currentTarget.setPointerCapture(event.pointerId);
    const begin = () => {
      own.isHeld = true;
      onStart();
    };
    const own = { at: event.timeStamp, isHeld: false, timer: window.setTimeout(begin, holdMs) };
    press.current = own;
  }

  function onPointerUp(event: PointerEvent): void {
    if (!press.current) return;
    const { at, isHeld, timer } = press.current;
    clearTimeout(timer);
    // By the finger's own time: a slow phone may hear of a tap's end long after it.
    if (isHeld && event.timeStamp - at >= shortestHeldMs) onStop();
  }

  function onClick(event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
    // Let go at 600 ms, a hold has begun but onPointerUp does not stop it; its click is swallowed
    // here, so the recording runs on until the next tap. A key's click has detail 0 and never
    // counts as the end of a hold.
    const isEndOfHold = event.detail > 0 && press.current?.isHeld;
    press.current = null;
    if (isEndOfHold) return;
    if (look === 'photo') onPhoto?.();
    else if (look === 'video') onStart();
    else onStop();
  }

  return {
    onPointerDown,
    onPointerUp,
    onPointerCancel: onPointerUp,
    onContextMenu: (event: MouseEvent) => event.preventDefault(),
    onClick,
  };
}

export function ShutterButton(props: ShutterButtonProps) {
  const { look, label, progress } = props;
  const hold = useHold(props);
  const drawn = look === 'recording' ? Math.min(1, Math.max(0, progress)) : 0;
  return (
    <button
      type="button"
      {...hold}
      aria-label={label}
      className="ql-press pointer-events-auto relative grid size-23 shrink-0 touch-none place-items-center rounded-full bg-black/20"
    >
      <svg viewBox="0 0 92 92" aria-hidden className="absolute inset-0 size-full -rotate-90">
        <circle {...circle} className={looks[look].ring} />
        <circle
          {...circle}
          className="stroke-danger-fill"
          strokeDasharray={circumference}
          strokeDashoffset={circumference * (1 - drawn)}
        />
      </svg>
      <span className={cx('transition-all duration-200', looks[look].disc)} />
    </button>
  );
}
