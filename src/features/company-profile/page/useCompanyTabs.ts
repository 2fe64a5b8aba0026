import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { useEntryState } from '#core/routing/useEntryState.ts';

const labels = { profile: 'Profilo', jobs: 'Annunci', activity: 'Attività' };
type CompanyTab = keyof typeof labels;

/**
 * The tabs of a company's page, as visitors and as its team see it. One is built at its first visit
 * and kept from then on, also for whoever leaves the page and comes back.
 */
export function useCompanyTabs(offered: Record<'jobs' | 'activity', boolean>) {
  const shown: Record<CompanyTab, boolean> = { profile: true, ...offered };
  const tabs = (['profile', 'jobs', 'activity'] as const)
    .filter((value) => shown[value])
    .map((value) => ({ value, label: labels[value] }));

  // The chosen one is last.
  const [visited, setVisited] = useEntryState<readonly CompanyTab[]>('tabs', ['profile']);
  const last = visited.at(-1)!;
  const tab = shown[last] ? last : 'profile';
  const select = (next: CompanyTab) => setVisited([...visited.filter((one) => one !== next), next]);

  const block = useRef<HTMLDivElement>(null);
  return {
    tab,
    isBuilt: (one: CompanyTab) => shown[one] && visited.includes(one),
    /** From elsewhere on the page, which scrolls to the tabs or to something in the chosen one. */
    show(next: CompanyTab, anchor?: string): void {
      flushSync(() => select(next));
      const place = anchor ? block.current?.querySelector(`#${anchor}`) : block.current;
      place?.scrollIntoView({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
    },
    /** The props of the `ProfileTabsBar`. */
    bar: {
      ref: block,
      ariaLabel: 'Sezioni profilo aziendale',
      uppercase: false,
      tabs,
      value: tab,
      onValueChange: select,
    },
  };
}
