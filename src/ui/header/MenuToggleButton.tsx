/*
 * Draws the menu button, whose label, `aria-expanded` and bars all follow `open`. It keeps no
 * state: the caller changes `open` in answer to `onClick`.
 */
import type { MouseEventHandler, Ref } from 'react';
import { cx } from '../cx.ts';

interface MenuToggleButtonProps {
  open: boolean;
  onClick: MouseEventHandler;
  compact?: boolean;
  buttonRef?: Ref<HTMLButtonElement> | null;
}

/**
 * With a 16 px root the bars rest at 0, 6 and 12 px. Opening moves the outer two by 6 px onto the
 * middle one, where they cross at 45 degrees while it fades out.
 */
const bars = [
  { rest: 'top-0', open: 'translate-y-1.5 rotate-45' },
  { rest: 'top-1.5', open: 'opacity-0' },
  { rest: 'top-3', open: '-translate-y-1.5 -rotate-45' },
];

/** Three bars that turn into a cross. */
export function MenuToggleButton({
  open,
  onClick,
  compact = false,
  buttonRef = null,
}: MenuToggleButtonProps) {
  return (
    <button
      type="button"
      ref={buttonRef}
      aria-label={open ? 'Chiudi menu' : 'Apri menu'}
      aria-expanded={open}
      onClick={onClick}
      className="ql-press ql-reach flex size-10 shrink-0 items-center justify-center rounded-md"
    >
      <span aria-hidden className={cx('relative h-3.5', compact ? 'w-[22px]' : 'w-[23px]')}>
        {bars.map((bar) => (
          <span
            key={bar.rest}
            className={cx(
              'absolute inset-x-0 h-0.5 rounded-full bg-current transition duration-300 ease-out',
              bar.rest,
              open && bar.open,
            )}
          />
        ))}
      </span>
    </button>
  );
}
