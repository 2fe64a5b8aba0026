import type { AgendaWindow } from './agenda.records.ts';

/* The agenda's page works on the UTC clock and tells Rome's beside it, the card on a profile on Rome's. */

const timeZone = 'Europe/Rome';
const romeFields = new Intl.DateTimeFormat('en-GB', {
  timeZone,
  hourCycle: 'h23',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: 'numeric',
  second: 'numeric',
});

type DateParts = Record<'year' | 'month' | 'day' | 'hour' | 'minute' | 'second', number>;

export function romeDateParts(instant: Date | number | string): DateParts {
  const parts = romeFields
    .formatToParts(new Date(instant))
    .filter(({ type }) => type !== 'literal');
  return Object.fromEntries(parts.map(({ type, value }) => [type, Number(value)])) as DateParts;
}

/** A day or month beyond its range rolls over. The offset depends on the result, hence the search. */
export function romeWallTimeToIso(
  year: number,
  month: number,
  day: number,
  ...[hour = 0, minute = 0, second = 0, millisecond = 0]: number[]
): string {
  const guess = Date.UTC(year, month - 1, day, hour, minute, second, millisecond);
  let candidate = guess;
  for (let round = 0; round < 3; round += 1) {
    const at = romeDateParts(candidate);
    const wall = Date.UTC(
      at.year,
      at.month - 1,
      at.day,
      at.hour,
      at.minute,
      at.second,
      millisecond,
    );
    candidate = guess - (wall - candidate);
  }
  return new Date(candidate).toISOString();
}

export function agendaPreviewWindow(now = new Date()): AgendaWindow {
  const { year, month, day, hour, minute, second } = romeDateParts(now);
  return {
    start: romeWallTimeToIso(year, month, day),
    end: romeWallTimeToIso(year, month, day + 21, hour, minute, second, now.getMilliseconds()),
  };
}

function italian(options: Intl.DateTimeFormatOptions) {
  const formatter = new Intl.DateTimeFormat('it-IT', options);
  return (instant: string) => formatter.format(new Date(instant));
}

const formatRomeDay = italian({ timeZone, weekday: 'short', day: 'numeric', month: 'short' });
export const formatRomeTime = italian({ timeZone, hour: '2-digit', minute: '2-digit' });
export const formatAgendaUtc = italian({
  timeZone: 'UTC',
  dateStyle: 'medium',
  timeStyle: 'short',
});
const romeMoments = new Intl.DateTimeFormat('it-IT', {
  timeZone,
  dateStyle: 'medium',
  timeStyle: 'short',
});
/** What a clock on the wall says: nobody works by UTC. The day is said once when it is one. */
export const formatRomePeriod = (period: { start_date: string; end_date: string }) =>
  romeMoments.formatRange(Date.parse(period.start_date), Date.parse(period.end_date));
export const formatRomeMoment = (instant: string) => romeMoments.format(Date.parse(instant));

export const formatUtcMonth = italian({ timeZone: 'UTC', month: 'long', year: 'numeric' });

const formatUtcDay = italian({ timeZone: 'UTC', dateStyle: 'medium' });
const zoneFormats = new Map<string, typeof formatUtcDay>();

/** Made once for each zone: a list of 500 events would hold up the page at every render. */
function zoneFormat(timeZone: string) {
  const format =
    zoneFormats.get(timeZone) ?? italian({ timeZone, dateStyle: 'medium', timeStyle: 'short' });
  zoneFormats.set(timeZone, format);
  return format;
}

/** On the event's own clock. A whole day ends where the next begins, which nobody would say so. */
export function formatExternalPeriod(event: {
  start_date: string;
  end_date: string;
  all_day: boolean;
  timezone: string;
}): string {
  const { all_day, timezone } = event;
  const format = all_day ? formatUtcDay : zoneFormat(timezone);
  const start = format(event.start_date);
  const end = format(
    all_day ? new Date(Date.parse(event.end_date) - 1).toISOString() : event.end_date,
  );
  return start === end ? start : `${start} – ${end}`;
}

export function agendaDayLabel(instant: string, now = new Date()): string {
  const { year, month, day } = romeDateParts(now);
  const isBefore = (days: number) =>
    Date.parse(instant) < Date.parse(romeWallTimeToIso(year, month, day + days));
  if (isBefore(0) || !isBefore(2)) return formatRomeDay(instant);
  return isBefore(1) ? 'Oggi' : 'Domani';
}

/** The UTC month of an instant, or one that many months from it; null beyond four-digit years. */
export function agendaMonthWindow(instant: Date | string, months = 0): AgendaWindow | null {
  const date = new Date(instant);
  const index = date.getUTCFullYear() * 12 + date.getUTCMonth() + months;
  const year = Math.floor(index / 12);
  if (year < 100 || year > 9998) return null;
  const firstOf = (month: number) => new Date(Date.UTC(year, month)).toISOString();
  return { start: firstOf(index % 12), end: firstOf((index % 12) + 1) };
}

export const toUtcInputValue = (instant: string) => new Date(instant).toISOString().slice(0, -1);

/** Null for what is no time, and for a day that does not exist. */
export function fromUtcInputValue(value: string): string | null {
  if (!/^\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d{1,3})?)?$/.test(value)) return null;
  const instant: string | null = new Date(`${value}Z`).toJSON();
  return instant?.startsWith(value) ? instant : null;
}

const romeWeekday = italian({ timeZone, weekday: 'short' });
const utcWeekday = italian({ timeZone: 'UTC', weekday: 'short' });

/** The day in the calendar on which it begins. A whole day has no clock. */
export const firstDayOf = ({ start_date, all_day }: { start_date: string; all_day: boolean }) =>
  all_day
    ? { weekday: utcWeekday(start_date), day: new Date(start_date).getUTCDate() }
    : { weekday: romeWeekday(start_date), day: romeDateParts(start_date).day };

/** A new event begins today, in another month on its first day: never in days gone by. */
export function newEventPeriod({ start, end }: AgendaWindow, now = new Date()) {
  const isNow = Date.parse(start) <= now.getTime() && now.getTime() < Date.parse(end);
  const { year, month, day } = romeDateParts(now);
  const first = isNow ? new Date(Date.UTC(year, month - 1, day)).toISOString() : start;
  const at = (time: string) => `${first.slice(0, 10)}T${time}:00Z`;
  return { start_date: at('09:00'), end_date: at('10:00') };
}

type Times = Record<'start_date' | 'end_date', string | null>;

/**
 * The end of an event that gets another start: as much later as before. An end that somebody chose stays
 * where it still follows the start. Null while either time is missing.
 */
export function endAfterMove(proposed: Times, before: Times, start: string | null): string | null {
  const lengthOf = ({ start_date, end_date }: Times) =>
    start_date && end_date ? Date.parse(end_date) - Date.parse(start_date) : 0;
  const length = lengthOf(before);
  if (!start || !before.end_date) return null;
  const isChosen = length !== lengthOf(proposed);
  if (isChosen && Date.parse(before.end_date) > Date.parse(start)) return before.end_date;
  const kept = length > 0 ? length : lengthOf(proposed);
  return new Date(Date.parse(start) + kept).toISOString();
}

export function isTimeZone(name: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('it-IT', { timeZone: name }));
  } catch {
    return false;
  }
}
