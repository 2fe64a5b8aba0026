import type { ExperienceItem } from '#features/worker-profile/page/profile.records.ts';

const monthOf = (date: string | null | undefined) => {
  const [, year, month] = /^(\d{4})-(\d{2})/.exec(date ?? '') ?? [];
  return Number(year) * 12 + Number(month);
};

/** Whole years of work. Jobs that were held at the same time count once. */
export function yearsWorked(items: readonly ExperienceItem[], now: string): number {
  const months = new Set<number>();
  for (const { start_date, end_date, current } of items) {
    const last = Math.min(monthOf(current ? now : end_date), monthOf(now));
    for (let month = monthOf(start_date); month <= last; month += 1) months.add(month);
  }
  return Math.floor(months.size / 12);
}
