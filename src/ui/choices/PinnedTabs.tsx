import { Tabs, type TabsProps } from './Tabs.tsx';

/** Tabs of a whole page. Where a bar covers the page's top, `--ql-pinned-top` is its height. */
export function PinnedTabs<V extends string>(props: TabsProps<V>) {
  return <Tabs {...props} pinned />;
}
