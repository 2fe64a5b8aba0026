/*
 * Tests the agenda's clock functions with fixed instants around midnight and the changes of summer
 * time, then the rules for taking a mutation receipt and the check of an authorization address.
 * Each 'now' is passed in, so results don't depend on the day of the run.
 */
import { expect, it } from 'vitest';
import { calendarAuthorizationUrl } from '../google-calendar/calendar.records.ts';
import { type AgendaCommand, agendaCalls } from './agendaCalls.records.ts';
import {
  agendaDayLabel,
  agendaMonthWindow,
  agendaPreviewWindow,
  firstDayOf,
  formatRomePeriod,
  fromUtcInputValue,
  newEventPeriod,
  romeWallTimeToIso,
} from './clock.records.ts';

it('follows Rome’s clock through the changes of summer time', () => {
  expect(romeWallTimeToIso(2026, 1, 15)).toBe('2026-01-14T23:00:00.000Z');
  // 02:30 does not exist on this day, as clocks jump from 02:00 to 03:00. The search swings
  // between 00:30Z and 01:30Z and its third round ends on 00:30Z, so another number of rounds
  // could change this result.
  expect(romeWallTimeToIso(2026, 3, 29, 2, 30)).toBe('2026-03-29T00:30:00.000Z');
  // 02:30 comes twice on this day. The search settles on the second one, at UTC+1.
  expect(romeWallTimeToIso(2026, 10, 25, 2, 30)).toBe('2026-10-25T01:30:00.000Z');
  const now = new Date('2026-03-10T07:15:30.250Z');
  // 21 days later it is 08:15 in Rome again, but summer time has begun on the 29th, so the end is
  // 06:15Z and not 07:15Z.
  expect(agendaPreviewWindow(now)).toEqual({
    start: '2026-03-09T23:00:00.000Z',
    end: '2026-03-31T06:15:30.250Z',
  });
  // In Rome these are 23:00 on the 9th, 23:59 on the 10th, 00:30 on the 11th and midnight of the
  // 12th, one hour ahead of UTC.
  const labels = ['09T22:00', '10T22:59', '10T23:30', '11T23:00'].map((at) =>
    agendaDayLabel(`2026-03-${at}:00Z`, now),
  );
  expect(labels).toEqual(['lun 9 mar', 'Oggi', 'Domani', 'gio 12 mar']);
});

it('tells the hour that clocks in Italy show, and the day of their calendar', () => {
  const period = (start: string, end: string) => ({
    start_date: `2026-${start}Z`,
    end_date: `2026-${end}Z`,
  });
  expect(formatRomePeriod(period('12-27T07:00', '12-27T16:00'))).toBe('27 dic 2026, 08:00–17:00');
  // 22:30Z is already 00:30 of the next day in Rome. A timed event therefore begins on the 2nd, a
  // whole day keeps its UTC date, the 1st.
  const night = period('06-01T22:30', '06-02T04:00');
  expect(formatRomePeriod(night)).toBe('2 giu 2026, 00:30–06:00');
  expect(firstDayOf({ ...night, all_day: false })).toEqual({ weekday: 'mar', day: 2 });
  expect(firstDayOf({ ...night, all_day: true })).toEqual({ weekday: 'lun', day: 1 });
});

// The third case is still inside the UTC window of March while Rome has reached 1 April, so the
// event falls on that day. The last lies before the window and takes its first day.
it.each([
  ['2026-03-17T08:00:00Z', '2026-03-17'],
  ['2026-03-16T23:30:00Z', '2026-03-17'],
  ['2026-03-31T22:30:00Z', '2026-04-01'],
  ['2026-02-10T08:00:00Z', '2026-03-01'],
])('at %s a new event in March begins on %s', (now, day) => {
  const march = agendaMonthWindow('2026-03-05T00:00:00Z')!;
  expect(newEventPeriod(march, new Date(now))).toEqual({
    start_date: `${day}T09:00:00Z`,
    end_date: `${day}T10:00:00Z`,
  });
});

it('knows only days and months that exist', () => {
  expect(fromUtcInputValue('2026-02-28T10:00')).toBe('2026-02-28T10:00:00.000Z');
  expect(['2026-02-30T10:00', '2026-13-01T10:00', ''].map(fromUtcInputValue)).toEqual([
    null,
    null,
    null,
  ]);
  // One month back from January has to change the year as well. The next two leave the range of
  // 100 to 9998.
  expect(agendaMonthWindow('2026-01-31T00:00:00Z', -1)?.start).toBe('2025-12-01T00:00:00.000Z');
  expect(agendaMonthWindow('0100-01-01T00:00:00Z', -1)).toBeNull();
  expect(agendaMonthWindow('9998-12-01T00:00:00Z', 1)).toBeNull();
});

// The edit expects revision 3, so a change must lead to 4 and no change must stay at 3. A replay
// may not also claim a change.
it.each([
  [{ changed: true, replayed: false, event_revision: 4 }, true],
  [{ changed: false, replayed: false, event_revision: 3 }, true],
  [{ changed: false, replayed: true, event_revision: 4 }, true],
  [{ changed: true, replayed: true, event_revision: 4 }, false],
  [{ changed: true, replayed: false, event_revision: 3 }, false],
  [{ changed: true, replayed: false, event_revision: 4, event_id: 'other' }, false],
])('takes %o as the confirmation of an edit of revision 3: %s', (outcome, isTaken) => {
  const echo = {
    context_type: 'worker',
    context_id: 'w',
    action: 'update_event',
    mutation_id: 'm',
    event_id: 'e',
  };
  // The outcome is spread last so that a case can replace the event_id of the echo.
  const receipt = {
    ok: true,
    function_version: 'supabase-agenda-mutation-v1',
    ...echo,
    ...outcome,
  };
  const read = async () =>
    agendaCalls.manageAgenda.read(receipt, { ...echo, expected_revision: 3 } as AgendaCommand);
  // A refused receipt rejects, which becomes false here.
  return expect(read().then(Boolean, () => false)).resolves.toBe(isTaken);
});

it.each([
  ['https://accounts.google.com/o/oauth2/v2/auth?state=1', true],
  ['https://accounts.google.com/o/oauth2/v2/auth?Code=1', false],
  ['https://accounts.google.com:8443/o/oauth2/v2/auth', false],
  ['https://accounts.google.com/other', false],
  ['https://example.com/o/oauth2/v2/auth', false],
])('opens %s for an authorization: %s', (url, isOpened) => {
  expect(calendarAuthorizationUrl(url)).toBe(isOpened);
});
