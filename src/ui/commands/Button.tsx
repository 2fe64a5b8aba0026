/*
 * Adds an icon and the looks from `buttonLook` to `Pressable`, which receives the remaining props.
 * Unless `final` is passed, a filled or red button counts as final, so a red outline one does too.
 */
import { type ButtonLook, buttonLook } from './buttonLook.ts';
import { cx } from '#ui/cx.ts';
import { BusyIcon, type Icon, RetryIcon } from '#ui/icons.ts';
import { Pressable, type PressableProps } from './Pressable.tsx';

export interface ButtonProps extends PressableProps, ButtonLook {
  icon?: Icon;
}

export function Button({
  variant,
  tone,
  size,
  icon: Icon,
  // The one filled button of a view is what sends, signs or publishes.
  final = variant === 'filled' || tone === 'red',
  className,
  children,
  ...props
}: ButtonProps) {
  // While busy, the spinner takes the icon's place, or appears where there was none.
  const Sign = props.busy ? BusyIcon : Icon;
  return (
    <Pressable
      data-retry={Icon === RetryIcon || undefined}
      {...props}
      final={final}
      className={cx(buttonLook({ variant, tone, size }), className)}
    >
      {Sign && <Sign className={cx('size-4.5 shrink-0', props.busy && 'animate-spin')} />}
      {children}
    </Pressable>
  );
}
