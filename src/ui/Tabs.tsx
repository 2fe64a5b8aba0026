import { Tabs as Behaviour } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from './cx.ts';
import type { Icon } from './icons.ts';

export interface TabItem<V extends string = string> {
  value: V;
  label: ReactNode;
  icon?: Icon;
  /** Behind the label: a count. */
  end?: ReactNode;
  disabled?: boolean;
}

export interface TabsProps<V extends string> {
  /** What the row of tabs is called. */
  label: string;
  value: V;
  onValueChange(value: NoInfer<V>): void;
  items: readonly TabItem<NoInfer<V>>[];
  /** The panels: one `TabPanel` for each value. */
  children?: ReactNode;
  /** Stays at the top of the page while the panels scroll below it. */
  pinned?: boolean;
  className?: string;
}

export function Tabs<V extends string>(props: TabsProps<V>) {
  const { label, value, onValueChange, items, children, pinned, className } = props;
  return (
    <Behaviour.Root
      value={value}
      onValueChange={(next) => onValueChange(next as V)}
      className={className}
    >
      <Behaviour.List
        aria-label={label}
        className={cx(
          'ql-scroller flex border-b border-line',
          pinned && 'sticky top-(--ql-pinned-top,0px) z-tabs-pinned bg-page',
        )}
      >
        {items.map(({ icon: Icon, ...item }) => (
          <Behaviour.Trigger
            key={item.value}
            value={item.value}
            disabled={item.disabled}
            className="ql-tab flex min-h-11 shrink-0 grow items-center justify-center gap-2 px-4 text-sm font-semibold"
          >
            {Icon && <Icon className="size-4.5" />}
            {item.label}
            {item.end}
          </Behaviour.Trigger>
        ))}
      </Behaviour.List>
      {children}
    </Behaviour.Root>
  );
}

interface TabPanelProps extends ComponentProps<typeof Behaviour.Content> {
  /** Stays mounted while another tab shows, so that nothing typed in it is lost. */
  keep?: boolean;
}

export function TabPanel({ keep, className, ...props }: TabPanelProps) {
  return (
    <Behaviour.Content
      {...props}
      forceMount={keep || undefined}
      className={cx('data-[state=inactive]:hidden', className)}
    />
  );
}
