import { counted } from '#core/display/format.ts';
import type { Numeric } from '#features/worker-profile/page/profile.records.ts';

const unknown = '—';

/** 4,6 ★ */
export function ratingText(rating: Numeric | undefined): string {
  const value = Number(rating);
  return Number.isFinite(value) && value > 0 ? `${value.toFixed(1).replace('.', ',')} ★` : unknown;
}

export const reviewsLabel = (count: number) => counted(count, 'recensione', 'recensioni');

/** Whether there is more to it than a glance, however wide the screen. */
export const isLongText = (text: string) => text.length > 150 || text.split('\n').length > 3;
