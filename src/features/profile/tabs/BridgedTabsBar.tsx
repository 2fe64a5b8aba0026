import { type ComponentProps, useState } from 'react';
import { type ProfileTab, ProfileTabsBar } from './ProfileTabsBar.tsx';
import { legacyTabFor, useLegacyTabs } from './useLegacyTabs.ts';

const defaultProfileTabs: readonly ProfileTab[] = [
  { value: 'overview', label: 'Overview' },
  { value: 'cv', label: 'CV' },
  { value: 'reviews', label: 'Bacheca' },
  { value: 'performance', label: 'Performance' },
];

interface BridgedTabsBarProps
  extends Omit<ComponentProps<typeof ProfileTabsBar<string>>, 'tabs' | 'value'> {
  tabs?: readonly ProfileTab[];
  /** Without it the bar keeps the choice itself. */
  value?: string | null;
  defaultValue?: string;
  legacyBridge?: boolean;
}

/**
 * For a page that still has an older tab list with the same labels, or leaves the choice to the bar:
 * it takes the older list's place, and works it from here. No page of ours has such a list.
 */
export function BridgedTabsBar(props: BridgedTabsBarProps) {
  const { value, defaultValue = 'overview', onValueChange, ...bar } = props;
  const { legacyBridge = !onValueChange, ...look } = bar;
  const tabs = props.tabs?.length ? props.tabs : defaultProfileTabs;
  const [ownValue, setOwnValue] = useState(defaultValue);

  function adopt(next: string): void {
    setOwnValue(next);
    onValueChange?.(next);
  }
  useLegacyTabs(legacyBridge ? tabs : null, adopt);

  function select(next: string): void {
    adopt(next);
    if (legacyBridge) legacyTabFor(tabs, next)?.click();
  }
  return <ProfileTabsBar {...look} tabs={tabs} value={value ?? ownValue} onValueChange={select} />;
}
