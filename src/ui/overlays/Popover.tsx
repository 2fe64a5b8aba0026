import { Popover as Behaviour } from 'radix-ui';
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { useLayerState } from './layers.ts';
import { keepOpenForToasts } from './overlay.ts';

interface PopoverProps
  extends Pick<ComponentProps<typeof Behaviour.Root>, 'open' | 'onOpenChange'> {
  trigger: ReactElement;
  /** What assistive technology calls the panel. */
  label: string;
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'bottom' | 'left' | 'right';
  className?: string;
  children: ReactNode;
}

export function Popover({
  trigger,
  label,
  align,
  side,
  className,
  children,
  ...state
}: PopoverProps) {
  return (
    <Behaviour.Root {...useLayerState(state)}>
      <Behaviour.Trigger asChild>{trigger}</Behaviour.Trigger>
      <Behaviour.Portal>
        <Behaviour.Content
          aria-label={label}
          align={align}
          side={side}
          sideOffset={6}
          collisionPadding={12}
          onInteractOutside={keepOpenForToasts}
          className={cx(
            'ql-pop z-overlay max-h-(--radix-popover-content-available-height) w-72 max-w-[calc(100vw-1.5rem)] overflow-y-auto rounded-lg border border-line bg-raised p-4 shadow-pop',
            className,
          )}
        >
          {children}
        </Behaviour.Content>
      </Behaviour.Portal>
    </Behaviour.Root>
  );
}
