import { DropdownMenu } from 'radix-ui';
import {
  type ComponentProps,
  type ReactElement,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { useLayerState } from './layers.ts';
import { useFocusReturn } from './overlay.ts';

interface MenuProps
  extends Pick<ComponentProps<typeof DropdownMenu.Root>, 'open' | 'onOpenChange' | 'modal'>,
    Pick<ComponentProps<typeof DropdownMenu.Content>, 'side' | 'align' | 'sideOffset'> {
  /** The button that opens it. Without one the menu has a `label` and stands by the box around it. */
  trigger?: ReactElement;
  label?: string;
  className?: string;
  children: ReactNode;
}

export function Menu({
  trigger = <span aria-hidden className="pointer-events-none absolute inset-0" />,
  label,
  side,
  align = 'end',
  sideOffset = 6,
  className,
  children,
  modal,
  ...given
}: MenuProps) {
  const state = useLayerState(given);
  const content = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const isLeftByPress = useRef(false);
  const giveFocusBack = useFocusReturn(state.open);
  // One that is made when it is opened has missed the key for which its first entry is chosen.
  const [isByKey] = useState(
    () => state.open && document.activeElement?.matches(':focus-visible') === true,
  );
  useEffect(() => {
    if (isByKey) content.current?.querySelector<HTMLElement>('[role=menuitem]')?.focus();
  }, [isByKey]);

  /** Without a scroll: what the chosen command has brought into sight stays there. */
  function returnToButton(event: Event): void {
    event.preventDefault();
    if (!isLeftByPress.current) button.current?.focus({ preventScroll: true });
    isLeftByPress.current = false;
  }

  return (
    <DropdownMenu.Root modal={modal} {...state}>
      <DropdownMenu.Trigger ref={button} asChild>
        {trigger}
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          ref={content}
          {...(label && { 'aria-label': label, 'aria-labelledby': undefined })}
          side={side}
          align={align}
          sideOffset={sideOffset}
          onInteractOutside={() => (isLeftByPress.current = modal === false)}
          onCloseAutoFocus={label ? giveFocusBack : returnToButton}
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
  return (
    <DropdownMenu.Item
      data-final={tone === 'red' || undefined}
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

interface MenuLabelProps {
  icon?: Icon;
  /** A line below the heading. */
  text?: ReactNode;
  children: ReactNode;
}

/** Names the entries below it. */
export function MenuLabel({ icon: Icon, text, children }: MenuLabelProps) {
  return (
    <DropdownMenu.Label className="flex items-center gap-3 px-3 py-2 font-semibold">
      <span className="min-w-0 grow">
        {children}
        {text && <span className="block text-xs font-normal text-muted">{text}</span>}
      </span>
      {Icon && <Icon className="size-4.5 shrink-0 text-muted" />}
    </DropdownMenu.Label>
  );
}

export function MenuSeparator() {
  return <DropdownMenu.Separator className="mx-3 my-1.5 h-px shrink-0 bg-line" />;
}
