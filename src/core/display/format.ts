/** What stands where a value is missing. */
export const missing = '—';

type Numeric = number | string | null | undefined;

const numberFormats = new Map<number | 'EUR', Intl.NumberFormat>();

/** Made when it is first used: a phone needs a tenth of a second to learn a language's numbers. */
function numberFormat(kind: number | 'EUR'): Intl.NumberFormat {
  let format = numberFormats.get(kind);
  if (!format) {
    format = new Intl.NumberFormat('it-IT', {
      // Italian leaves 1500 without its point unless told otherwise.
      useGrouping: 'always',
      ...(kind === 'EUR' ? { style: 'currency', currency: kind } : { maximumFractionDigits: kind }),
    });
    numberFormats.set(kind, format);
  }
  return format;
}

function toNumber(value: Numeric): number | null {
  if (value === null || value === undefined || value === '') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

/** 1.500 or 1.500,5 */
export function formatNumber(value: Numeric, decimals = 2): string {
  const number = toNumber(value);
  if (number === null) return missing;
  // The same in every language, and all that a start has to count: it must not wait for a format.
  if (Number.isInteger(number) && Math.abs(number) < 1000) return String(number);
  return numberFormat(decimals).format(number);
}

/** 1 annuncio, 1.500 annunci */
export const counted = (count: number, one: string, many: string) =>
  `${formatNumber(count)} ${count === 1 ? one : many}`;

/** 1.500,00 € */
export function formatEuro(value: Numeric): string {
  const number = toNumber(value);
  return number === null ? missing : numberFormat('EUR').format(number);
}

const units = [
  [1_000_000_000, 'Mld'],
  [1_000_000, 'M'],
  [1000, 'K'],
] as const;

/** 1,1K; from a hundred thousand on figures are cut, never raised, and a "+" says so. */
export function formatCompactCount(value: unknown): string {
  const given = Math.trunc(Number(value));
  const n = given > 0 ? given : 0;
  const unit = units.find(([threshold]) => n >= threshold);
  if (!unit) return String(n);
  const [threshold, suffix] = unit;
  const cut = n >= 100_000;
  const step = n / threshold < 10 ? threshold / 10 : threshold;
  const steps = cut ? Math.floor(n / step) : Math.floor((n + step / 2) / step);
  const shown = (steps * step) / threshold;
  const more = cut && steps * step < n ? '+' : '';
  return `${String(shown).replace('.', ',')}${suffix}${more}`;
}

/** The compact form of a count, or a dash for what is no count. */
export function displayCount(value: unknown): string {
  return Number.isSafeInteger(value) && (value as number) >= 0
    ? formatCompactCount(value)
    : missing;
}

/** The form on Reels: 1.0k, 12k, 2.5M. */
export function formatReelCount(value: unknown): string {
  const n = Number(value ?? 0);
  if (!Number.isFinite(n) || n <= 0) return '0';
  if (n < 1000) return String(n);
  if (n < 1_000_000) return `${(n / 1000).toFixed(n < 10_000 ? 1 : 0)}k`;
  return `${(n / 1_000_000).toFixed(1)}M`;
}

export type Instant = Date | number | string | null | undefined;

const dayOnly = /^\d{4}-\d{2}-\d{2}$/;
const withoutZone = /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?$/;

/** The backend's times are UTC even where they do not say so. Null for what is no date. */
export function parseInstant(value: Instant): Date | null {
  if (value === null || value === undefined || value === '') return null;
  const text = typeof value === 'string' ? value.trim() : value;
  const zoned =
    typeof text === 'string' && withoutZone.test(text) ? `${text.replace(' ', 'T')}Z` : text;
  const date = new Date(zoned);
  return Number.isNaN(date.getTime()) ? null : date;
}

const dateStyles = {
  /** 05/03/2026 */
  short: 'dd/mm/yyyy',
  /** 5 mar 2026 */
  medium: 'd mmm yyyy',
  /** 5 marzo 2026 */
  long: 'd mmmm yyyy',
  /** marzo 2026 */
  month: 'mmmm yyyy',
  /** mar 2026 */
  shortMonth: 'mmm yyyy',
  /** gio 5 mar */
  day: 'www d mmm',
  /** 5 mar */
  dayMonth: 'd mmm',
  /** gio */
  weekday: 'www',
  /** 05/03 */
  dayAndMonth: 'dd/mm',
  /** 14:05 */
  time: 'HH:MM',
  /** 5 mar 2026, 14:05 */
  dateTime: 'd mmm yyyy, HH:MM',
};

type DateStyle = keyof typeof dateStyles;

const weekdays = ['dom', 'lun', 'mar', 'mer', 'gio', 'ven', 'sab'];
const months = [
  'gennaio',
  'febbraio',
  'marzo',
  'aprile',
  'maggio',
  'giugno',
  'luglio',
  'agosto',
  'settembre',
  'ottobre',
  'novembre',
  'dicembre',
];
const two = (number: number) => String(number).padStart(2, '0');

/** 5 mar, and 5 mar 2025 once that year is over. */
export const formatDayOfYear = (date: Date, now = new Date()) =>
  formatDate(date, date.getFullYear() === now.getFullYear() ? 'dayMonth' : 'medium');

/** A day without a time, such as a birthday, is the same day everywhere. */
export function formatDate(value: Instant, style: DateStyle = 'medium'): string {
  const instant = parseInstant(value);
  if (!instant) return missing;
  const isDay = typeof value === 'string' && dayOnly.test(value.trim());
  const date = new Date(+instant - (isDay ? 0 : instant.getTimezoneOffset() * 60_000));
  const [day, month] = [date.getUTCDate(), date.getUTCMonth()];
  const parts: Record<string, string | number> = {
    www: weekdays[date.getUTCDay()]!,
    d: day,
    dd: two(day),
    mm: two(month + 1),
    mmm: months[month]!.slice(0, 3),
    mmmm: months[month]!,
    yyyy: date.getUTCFullYear(),
    HH: two(date.getUTCHours()),
    MM: two(date.getUTCMinutes()),
  };
  return dateStyles[style].replace(/\w+/g, (part) => String(parts[part]));
}
