import type { ComponentProps } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';

interface HeaderButtonProps extends ComponentProps<'button'> {
  icon: Icon;
  label: string;
  /** Lies over a picture. */
  overlay?: boolean;
}

/** The look of what lies over a picture, light or dark. */
export const overPicture = 'bg-black/40 text-white backdrop-blur-glass';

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
        'ql-press relative flex size-10 shrink-0 items-center justify-center before:absolute before:-inset-0.5',
        overlay ? `rounded-full ${overPicture}` : 'rounded-md hover:bg-sunken',
      )}
    >
      <Icon className={overlay ? 'size-[22px]' : 'size-[23px]'} />
      {children}
    </button>
  );
}

/** Says that something waits behind the button. Without a label the button's own name says it. */
export function HeaderDot({ label }: { label?: string }) {
  const name = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <span
      {...name}
      className="absolute top-1.5 right-1.5 size-2.5 rounded-full bg-danger-fill ring-2 ring-bar"
    />
  );
}
