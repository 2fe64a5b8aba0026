import { formatDistance } from 'date-fns';
import { it } from 'date-fns/locale/it';
import { type Instant, missing, parseInstant } from './format.ts';

/** "circa 2 ore fa". By a clock that runs late, what has just happened would still lie ahead. */
export function formatRelative(value: Instant, now: Date | number = Date.now()): string {
  const date = parseInstant(value);
  if (!date) return missing;
  return formatDistance(Math.min(+date, +now), now, { addSuffix: true, locale: it });
}
