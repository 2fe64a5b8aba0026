import { plain } from '#core/data/plain.ts';
import { isStrictTimestamp } from '#core/data/time.ts';

/** Fields of a form hold their numbers as text. */
export function parseFiniteNumber(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

/** `YYYY-MM-DD`, and a day that the calendar has. */
export function isIsoDate(value: unknown): value is string {
  return typeof value === 'string' && isStrictTimestamp(`${value}T00:00:00Z`);
}

/** Jobs name their days in Italian time. In Swedish a day is written as here. */
export const isOver = (day: string) =>
  day < new Date().toLocaleDateString('sv', { timeZone: 'Europe/Rome' });

/** Only the letters and digits of a text, with one `gap` between its words. */
export const foldText = (text: string, gap: ' ' | '_') =>
  plain(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
    .replaceAll(' ', gap);

/** Stored values can be any text, also "constructor". */
export const entryOf = <V>(table: Readonly<Record<string, V>>, key: unknown): V | undefined =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined;
