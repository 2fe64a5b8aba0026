import { type ReactNode, type Ref, useEffect, useRef, useState } from 'react';
import { PinnedTabs } from '#ui/choices/PinnedTabs.tsx';
import { TabPanel } from '#ui/choices/Tabs.tsx';
import { cx } from '#ui/cx.ts';

export interface ProfileTab<V extends string = string> {
  value: V;
  label: string;
}

interface ProfileTabsBarProps<V extends string> {
  tabs: readonly ProfileTab<V>[];
  value: V;
  /** The saved page has none: nothing on it answers. */
  onValueChange?: (value: V) => void;
  ariaLabel?: string;
  uppercase?: boolean;
  /** The block to scroll to. */
  ref?: Ref<HTMLDivElement>;
  /** What the chosen tab shows. The bar stays pinned for as long as this scrolls by. */
  children?: ReactNode;
}

export function ProfileTabsBar<V extends string>(props: ProfileTabsBarProps<V>) {
  const { tabs, value, uppercase = true, ref, children } = props;
  const { ariaLabel = 'Sezioni profilo lavoratore' } = props;
  const [sentinel, isPinned] = usePinned();

  function select(next: V): void {
    // Far down in one tab, the next would open somewhere in its middle.
    rewind(sentinel.current!.parentElement!);
    props.onValueChange?.(next);
  }

  const look = cx('truncate', uppercase && 'uppercase', tabs.length > 3 ? 'text-2xs' : 'text-xs');
  return (
    <div
      ref={ref}
      data-worker-profile-sticky-tabs="true"
      data-worker-profile-pinned={isPinned}
      className="relative"
    >
      <div
        ref={sentinel}
        aria-hidden
        className="pointer-events-none absolute top-[calc(-1*var(--ql-pinned-top,0px))] h-px w-full"
      />
      <PinnedTabs
        label={ariaLabel}
        value={value}
        onValueChange={select}
        items={tabs.map((tab) => ({ ...tab, label: <span className={look}>{tab.label}</span> }))}
        className="ql-profile-tabs"
      >
        {children && <TabPanel value={value}>{children}</TabPanel>}
      </PinnedTabs>
    </div>
  );
}

/** Scrolls back to the start of the block; a pinned bar stays where it is. */
function rewind(block: HTMLElement): void {
  const bar = block.querySelector('[role=tablist]')!.getBoundingClientRect().top;
  // Scrolling up brings the header back, and it pushes the bar down.
  const header = document.querySelector<HTMLElement>('.ql-frame > header')?.offsetHeight ?? 0;
  // Two pixels short of it: at the very start the bar counts as unpinned, and cards show above it.
  const top = block.getBoundingClientRect().top - Math.max(bar, header) + 2;
  if (top < 0) (block.closest('#quillorant-content') ?? window).scrollBy({ top });
}

/** The sentinel stands as far above the bar as the bar's resting place is below the top edge. */
function usePinned() {
  const sentinel = useRef<HTMLDivElement>(null);
  const [isPinned, setPinned] = useState(false);
  useEffect(() => {
    const root = sentinel.current!.closest('#quillorant-content');
    // Below a header, the bar rests where the page's padding ends.
    const edge = (root && Number.parseFloat(getComputedStyle(root).paddingTop)) || 0;
    // Everything below that edge counts as in sight, so that a jump past it is noticed too.
    const observer = new IntersectionObserver(
      (entries) => setPinned(entries.at(-1)!.boundingClientRect.top < edge),
      { root, rootMargin: `${-edge}px 0px 100000px` },
    );
    observer.observe(sentinel.current!);
    return () => observer.disconnect();
  }, []);
  return [sentinel, isPinned] as const;
}
