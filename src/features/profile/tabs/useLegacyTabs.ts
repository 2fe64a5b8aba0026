/*
 * Ties a tab bar to another tab list of the same page by comparing labels in the DOM. The hook
 * finds that list, hides it and reports its chosen tab, while the lookups let the bar click the
 * matching older tab. One observer first waits for the list to appear in the body, then watches
 * only its state attributes.
 */
import { useEffect, useEffectEvent } from 'react';
import type { ProfileTab } from './ProfileTabsBar.tsx';

type Tabs<V extends string = string> = readonly ProfileTab<V>[];

export const tabLabelKey = (text: string | null) => (text ?? '').trim().toLowerCase();

const tabsIn = (list: Element | undefined) => [
  ...(list?.querySelectorAll<HTMLElement>('[role=tab]') ?? []),
];

/** Another tab list of the page that has the same labels. */
export function findLegacyTablist(tabs: Tabs): HTMLElement | undefined {
  const labels = tabs.map(({ label }) => tabLabelKey(label));
  return [...document.querySelectorAll<HTMLElement>('[role=tablist]')].find((list) => {
    // Passes over a list placed like the bar's own, which has the same labels and would otherwise
    // be hidden itself.
    if (list.parentElement?.matches('[data-worker-profile-sticky-tabs] > *')) return false;
    const found = tabsIn(list).map((tab) => tabLabelKey(tab.textContent));
    // The order of the labels is free, but their number must agree.
    return found.length === labels.length && found.every((label) => labels.includes(label));
  });
}

export function legacyTabFor(tabs: Tabs, value: string): HTMLElement | undefined {
  const label = tabLabelKey(tabs.find((tab) => tab.value === value)?.label ?? null);
  return tabsIn(findLegacyTablist(tabs)).find((tab) => tabLabelKey(tab.textContent) === label);
}

/** Hides the older list, as soon as there is one, and tells what is chosen in it. */
export function useLegacyTabs<V extends string>(tabs: Tabs<V> | null, onChosen: (of: V) => void) {
  const tell = useEffectEvent(onChosen);
  // A new array of tabs restores the older list and hides it again, so callers should pass a
  // stable one.
  useEffect(() => {
    if (!tabs) return;
    let hidden: { strip: HTMLElement; display: string } | undefined;
    const isChosen = ({ value }: ProfileTab) =>
      legacyTabFor(tabs, value)?.matches('[data-state=active], [aria-selected=true]');
    const follow = () => {
      const list = findLegacyTablist(tabs);
      if (list && !hidden) {
        const strip = list.closest<HTMLElement>('.overflow-x-auto') ?? list;
        hidden = { strip, display: strip.style.display };
        strip.style.display = 'none';
        strip.dataset.workerProfileLegacyTabsHidden = 'true';
        observer.disconnect();
        observer.observe(list, { subtree: true, attributeFilter: ['data-state', 'aria-selected'] });
      }
      const chosen = list && tabs.find(isChosen);
      if (chosen) tell(chosen.value);
    };
    // The observer must exist before the first call of follow, which uses it when the list is
    // already there.
    const observer = new MutationObserver(follow);
    observer.observe(document.body, { subtree: true, childList: true });
    follow();
    return () => {
      observer.disconnect();
      if (!hidden) return;
      hidden.strip.style.display = hidden.display;
      delete hidden.strip.dataset.workerProfileLegacyTabsHidden;
    };
  }, [tabs]);
}
