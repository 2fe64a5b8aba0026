import type { SecondarySnapshot } from '../snapshots/secondary.ts';

interface Row {
  id?: string;
  name?: string;
  title?: string;
  location?: string;
  job?: { title: string; location: string };
  start_date?: string;
  all_day?: boolean;
  end_date?: string;
}

/** What the copy of a page lists. That of the skills is a report, and lists nothing. */
export function previousRows(value: SecondarySnapshot): Row[] {
  const ofDirectory = value.filters.tab === 'companies' ? value.companies : value.workers;
  return ((value.page === 'directory' ? ofDirectory : value.items) ?? []) as Row[];
}

/** Under a heading for earlier results nothing would stand: the page waits or fails as without a copy. */
export const isEmptyCopy = (value: SecondarySnapshot) =>
  value.page !== 'skills' && previousRows(value).length === 0;
