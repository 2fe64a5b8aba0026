/*
 * Turns a small table of monthly entries into external calendar events for a requested period.
 * `sampleEvents` walks the UTC dates from the first day of the period, looks each one up by its
 * day of the month and builds an event with Rome times. A last pass over the exact start instants
 * trims the edges.
 */
import { romeWallTimeToIso } from '#features/agenda/adapter/clock.records.ts';
import type { ExternalCalendarEvent } from '#features/agenda/google-calendar/calendar.records.ts';
import { day } from '../../core/clock.ts';

/** What the demonstration's calendar holds in every month. Without an hour it takes the day. */
export const sampleCalendar = [
  { day: 6, hour: 17, title: 'Dentista', location: 'Studio Bellini' },
  { day: 12, hour: 19, title: 'Corso di inglese', location: 'Biblioteca civica' },
  { day: 19, hour: null, title: 'Gita in famiglia', location: '' },
  { day: 27, hour: 9, title: 'Revisione dell’auto', location: 'Officina Marchetti' },
];

const dateOf = (instant: number) => new Date(instant).toISOString().slice(0, 10);

/** Those that begin in the period. */
export function sampleEvents(
  from: string,
  to: string,
  busy_shared: boolean,
): ExternalCalendarEvent[] {
  const events: ExternalCalendarEvent[] = [];
  // Starting at UTC midnight rather than at `from` keeps `at` on whole dates, one lookup for each.
  for (let at = Date.parse(dateOf(Date.parse(from))); at < Date.parse(to); at += day) {
    const [year, month, date] = dateOf(at).split('-').map(Number) as [number, number, number];
    const sample = sampleCalendar.find((one) => one.day === date);
    if (!sample) continue;
    const { hour, title, location } = sample;
    // The end of a whole day is the next date: the entry of 19 March runs from 2026-03-19 to
    // 2026-03-20.
    events.push({
      ...{ id: `google:${dateOf(at)}`, title, location, description: '', busy: true, busy_shared },
      start_date: hour === null ? dateOf(at) : romeWallTimeToIso(year, month, date, hour),
      end_date: hour === null ? dateOf(at + day) : romeWallTimeToIso(year, month, date, hour + 1),
      all_day: hour === null,
      timezone: 'Europe/Rome',
      source: 'external',
      can_edit: false,
      can_delete: false,
    });
  }
  // With `from` at 18:00 UTC on 6 March, the entry at 17:00 in Rome has already begun and drops
  // out.
  return events.filter(({ start_date }) => {
    const start = Date.parse(start_date);
    return start >= Date.parse(from) && start < Date.parse(to);
  });
}
