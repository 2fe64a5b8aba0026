import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';

interface ShutterButtonProps extends ComponentProps<'button'> {
  look: 'photo' | 'video' | 'recording';
  /** The recorded share, 0 to 1. */
  progress: number;
}

const circle = { cx: 46, cy: 46, r: 40, fill: 'none', strokeWidth: 3 };
const circumference = 2 * Math.PI * circle.r;
const looks = {
  photo: { ring: 'stroke-white', disc: 'size-17 rounded-[34px] bg-white' },
  video: { ring: 'stroke-danger-fill', disc: 'size-17 rounded-[34px] bg-danger-fill' },
  recording: { ring: 'stroke-white/45', disc: 'size-8 rounded-sm bg-danger-fill' },
};

export function ShutterButton({ look, progress, ...button }: ShutterButtonProps) {
  const drawn = look === 'recording' ? Math.min(1, Math.max(0, progress)) : 0;
  return (
    <button
      type="button"
      {...button}
      className="ql-press pointer-events-auto relative grid size-23 shrink-0 place-items-center rounded-full bg-black/20"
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
