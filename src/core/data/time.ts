export const dayMs = 86_400_000;

const strictForm =
  /^(\d{4})-(\d{2})-(\d{2})T(\d{2}):(\d{2}):(\d{2})(?:\.\d{1,6})?(?:Z|[+-](\d{2}):(\d{2}))$/;

/** A full date, time and zone that exists on the calendar; the platform alone accepts 30 February. */
export function isStrictTimestamp(value: unknown): value is string {
  if (typeof value !== 'string') return false;
  const parts = strictForm.exec(value);
  if (!parts) return false;
  const [year, month, day, hour, minute, second, zoneHour = 0, zoneMinute = 0] = parts
    .slice(1)
    .map((part) => (part === undefined ? 0 : Number(part))) as [
    number,
    number,
    number,
    ...number[],
  ];
  return (
    month >= 1 &&
    month <= 12 &&
    day >= 1 &&
    day <= daysInMonth(year, month) &&
    hour! < 24 &&
    minute! < 60 &&
    second! < 60 &&
    zoneHour < 24 &&
    zoneMinute < 60 &&
    !Number.isNaN(Date.parse(value))
  );
}

const looseForm =
  /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d)(:\d\d)?(\.\d+)?\s?(?:z|([+-]\d\d):?(\d\d)?)?)?$/i;

/** The strict form of a time as databases write it: without a zone it is UTC. Null for what is none. */
export function readTimestamp(value: unknown): string | null {
  const parts = typeof value === 'string' ? looseForm.exec(value.trim()) : null;
  if (!parts) return null;
  const [, day, time = '00:00', seconds = ':00', fraction = '', zoneHour, zoneMinute = '00'] =
    parts;
  const zone = zoneHour ? `${zoneHour}:${zoneMinute}` : 'Z';
  const strict = `${day}T${time}${seconds}${fraction.slice(0, 7)}${zone}`;
  return isStrictTimestamp(strict) ? strict : null;
}

/** A strict timestamp that is written in UTC, as the backend writes it. */
export function isUtcTimestamp(value: unknown): value is string {
  return isStrictTimestamp(value) && /(?:Z|\+00:00)$/.test(value);
}

function daysInMonth(year: number, month: number): number {
  const leap = (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
  return month === 2 ? (leap ? 29 : 28) : [4, 6, 9, 11].includes(month) ? 30 : 31;
}
