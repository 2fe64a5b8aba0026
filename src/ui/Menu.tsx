/*
 * Wraps Radix's dropdown menu: `Menu` joins a trigger to a floating list, and `MenuItem` and
 * `MenuSeparator` are what goes inside it. Radix moves the highlight and closes the list; the code
 * here adds looks and placement.
 */
import { DropdownMenu } from 'radix-ui';
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import { cx } from './cx.ts';
import type { Icon } from './icons.ts';

interface MenuProps
  extends Pick<ComponentProps<typeof DropdownMenu.Root>, 'open' | 'onOpenChange'> {
  /** The button that opens it. */
  trigger: ReactElement;
  align?: 'start' | 'center' | 'end';
  className?: string;
  children: ReactNode;
}

/**
 * `state` carries `open` and `onOpenChange`. When both are left out, Radix keeps the open state
 * itself; passing `open` makes the caller responsible for changing it. The list is no taller than
 * the room Radix measures beside the trigger, and scrolls beyond that.
 */
export function Menu({ trigger, align = 'end', className, children, ...state }: MenuProps) {
  return (
    <DropdownMenu.Root {...state}>
      <DropdownMenu.Trigger asChild>{trigger}</DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          align={align}
          sideOffset={6}
          collisionPadding={12}
          className={cx(
            'ql-pop z-overlay flex max-h-(--radix-dropdown-menu-content-available-height) min-w-52 flex-col overflow-y-auto rounded-lg border border-line bg-raised p-1.5 shadow-pop',
            className,
          )}
        >
          {children}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

interface MenuItemProps extends ComponentProps<typeof DropdownMenu.Item> {
  icon?: Icon;
  tone?: 'sky' | 'red';
}

/** `onSelect` runs and the menu closes; `event.preventDefault()` keeps it open. */
export function MenuItem({ icon: Icon, tone, className, children, ...props }: MenuItemProps) {
  // A red item colours its text, and the icon inherits that colour because the muted class is left
  // off. Other items get a muted icon.
  return (
    <DropdownMenu.Item
      {...props}
      className={cx(
        'flex min-h-11 cursor-pointer items-center gap-3 rounded-md px-3 text-sm outline-none select-none data-disabled:cursor-default data-disabled:opacity-50 data-highlighted:bg-sunken',
        tone === 'red' && 'text-danger',
        className,
      )}
    >
      {Icon && <Icon className={cx('shrink-0', tone !== 'red' && 'text-muted')} />}
      {children}
    </DropdownMenu.Item>
  );
}

export function MenuSeparator() {
  return <DropdownMenu.Separator className="mx-3 my-1.5 h-px shrink-0 bg-line" />;
}
