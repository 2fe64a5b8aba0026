import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  use,
  useId,
  useMemo,
} from 'react';
import { cx } from '#ui/cx.ts';

export interface TabItem<V extends string = string> {
  value: V;
  label: ReactNode;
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

const Chosen = createContext({ id: '', value: '' });

const steps: Readonly<Record<string, (at: number, count: number) => number>> = {
  ArrowLeft: (at, count) => (at || count) - 1,
  ArrowRight: (at, count) => (at + 1) % count,
  Home: () => 0,
  End: (_, count) => count - 1,
};
const mirrored: Readonly<Record<string, string>> = {
  ArrowLeft: 'ArrowRight',
  ArrowRight: 'ArrowLeft',
};

export function Tabs<V extends string>(props: TabsProps<V>) {
  const { label, value, onValueChange, items, children, pinned, className } = props;
  const id = useId();
  const chosen = useMemo(() => ({ id, value }), [id, value]);
  const tabStop = items.find((item) => item.value === value) ?? items[0];

  /** The arrows lead from tab to tab; the Tab key leaves the row. */
  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    const isMirrored = getComputedStyle(event.currentTarget).direction === 'rtl';
    const step = steps[(isMirrored && mirrored[event.key]) || event.key];
    if (!step || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    const row = event.currentTarget;
    const tabs = [...row.querySelectorAll<HTMLElement>('[role=tab]:enabled')];
    const next = tabs[step(tabs.indexOf(event.target as HTMLElement), tabs.length)];
    if (!next) return;
    // A pinned row lies within the page's scroll padding: the focus would scroll the page back.
    next.focus({ preventScroll: pinned });
    if (pinned) row.scrollLeft = next.offsetLeft - (row.clientWidth - next.offsetWidth) / 2;
    next.click();
  }

  return (
    <Chosen value={chosen}>
      <div className={className}>
        <div
          role="tablist"
          tabIndex={-1}
          aria-label={label}
          onKeyDown={onKeyDown}
          className={cx(
            'ql-scroller flex border-b border-line outline-none',
            pinned && 'ql-pinned-tabs sticky top-(--ql-pinned-top,0px) z-tabs-pinned bg-page',
          )}
        >
          {items.map((item) => {
            const isChosen = item.value === value;
            return (
              <button
                key={item.value}
                type="button"
                role="tab"
                id={`${id}-tab-${item.value}`}
                aria-selected={isChosen}
                aria-controls={`${id}-panel-${item.value}`}
                tabIndex={item.value === tabStop?.value ? 0 : -1}
                disabled={item.disabled}
                onClick={() => !isChosen && onValueChange(item.value)}
                className="ql-tab flex min-h-11 shrink-0 grow items-center justify-center gap-2 px-4 text-sm font-semibold"
              >
                {item.label}
                {item.end}
              </button>
            );
          })}
        </div>
        {children}
      </div>
    </Chosen>
  );
}

interface TabPanelProps extends ComponentProps<'div'> {
  value: string;
  /** Stays mounted while another tab shows, so that nothing typed in it is lost. */
  keep?: boolean;
}

export function TabPanel({ value, keep, children, ...props }: TabPanelProps) {
  const { id, value: chosen } = use(Chosen);
  const isChosen = value === chosen;
  return (
    <div
      {...props}
      role="tabpanel"
      id={`${id}-panel-${value}`}
      aria-labelledby={`${id}-tab-${value}`}
      tabIndex={0}
      hidden={!isChosen}
    >
      {(isChosen || keep) && children}
    </div>
  );
}
