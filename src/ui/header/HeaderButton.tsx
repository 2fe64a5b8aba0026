import type { ComponentProps } from 'react';
import { cx } from '../cx.ts';
import { Dot } from '#ui/marks/Dot.tsx';
import type { Icon } from '../icons.ts';

interface HeaderButtonProps extends ComponentProps<'button'> {
  icon: Icon;
  label: string;
  /** Lies over a picture. */
  overlay?: boolean;
}

/** The look of what lies over a picture, light or dark. */
export const overPicture = 'bg-black/55 text-white backdrop-blur-glass';

/** 40 px to see, 44 px to touch. Its children are drawn over the icon. */
export function HeaderButton({
  icon: Icon,
  label,
  overlay = false,
  children,
  ...props
}: HeaderButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      {...props}
      className={cx(
        'ql-press ql-reach flex size-10 shrink-0 items-center justify-center',
        overlay ? `rounded-full ${overPicture}` : 'rounded-md hover:bg-sunken',
      )}
    >
      <Icon className={overlay ? 'size-[22px]' : 'size-[23px]'} />
      {children}
    </button>
  );
}

/** Says that something waits behind the button. */
export function HeaderDot({ label }: { label?: string }) {
  return (
    <Dot
      color="var(--color-danger-fill)"
      label={label}
      className="absolute top-1.5 right-1.5 ring-2 ring-bar"
    />
  );
}
