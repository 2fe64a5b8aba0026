/*
 * Fills the agendas of people and companies with events around today and gives two workers weekly
 * hours. Today's date in Rome is read once on loading, and event days are offsets from it, while
 * the commands themselves run under a clock set four days back. For each name the agenda is read
 * first, since its write version must accompany every change.
 */
import type {
  AgendaSnapshot,
  AvailabilitySlot,
  EventKind,
} from '#features/agenda/adapter/agenda.records.ts';
import { romeDateParts, romeWallTimeToIso } from '#features/agenda/adapter/clock.records.ts';
import { newId } from '../core/tools.ts';
import { defineSeed } from './world.ts';

/**
 * Days count from today and may be negative. Hours may be fractions: 11.5 is half past eleven.
 * Both hours belong to the same day.
 */
type DemoEvent = [
  inDays: number,
  from: number,
  to: number,
  kind: EventKind,
  title: string,
  place?: string,
  notes?: string,
];

/** Marco wrote to Giulia yesterday that the interviews are on Thursday. */
const { year, month, day } = romeDateParts(Date.now());
/**
 * Days until Thursday, from 0 to 6: on a Monday (11 - 1) % 7 = 3, on a Friday (11 - 5) % 7 = 6, on
 * Thursday itself 0, so the interviews are then today. Building the date in UTC keeps the
 * machine's time zone from shifting the weekday.
 */
const thursday = (11 - new Date(Date.UTC(year, month - 1, day)).getUTCDay()) % 7;

/** By login or by a company's alias; the hours are Rome's. */
const events: Record<string, DemoEvent[]> = {
  sara: [
    [-3, 10, 11, 'meeting', 'Incontro con il commercialista', 'Studio Ricci'],
    [
      1,
      15,
      16,
      'interview',
      'Colloquio conoscitivo',
      'Videochiamata',
      'Portare il menu di prova e due referenze.',
    ],
    [2, 9, 13, 'blocked', 'Corso di aggiornamento'],
    [4, 17, 18, 'deadline', 'Invio del preventivo'],
    [12, 9, 18, 'unavailable', 'Trasloco'],
  ],
  giulia: [
    [
      1,
      9,
      11,
      'meeting',
      'Sopralluogo per una libreria',
      'Torino, San Salvario',
      'Portare i campioni di rovere e noce.',
    ],
    [3, 14, 18, 'project', 'Finitura del tavolo in castagno', 'Laboratorio'],
    [9, 9, 18, 'unavailable', 'Fiera del mobile', 'Milano'],
  ],
  luca: [[2, 8, 12, 'blocked', 'Corso sulla sicurezza']],
  marco: [
    [1, 18, 19, 'meeting', 'Prova del coro', 'Torino, Vanchiglia'],
    [3, 9, 13, 'blocked', 'Corso sui contratti di apprendistato'],
  ],
  ahmed: [[2, 9, 12, 'project', 'Collaudo dell’impianto in via Prà', 'Genova']],
  elena: [[2, 14, 22, 'unavailable', 'Turno in reparto']],
  admin: [[1, 10, 11, 'meeting', 'Riunione sulle segnalazioni della settimana', 'Videochiamata']],
  ferrerolegno: [
    [1, 15, 16, 'interview', 'Colloquio per il posto di falegname', 'Sede di Torino'],
    [thursday, 10, 11, 'interview', 'Colloquio per il tirocinio: Irina Popescu', 'Laboratorio'],
    [thursday, 11.5, 12.5, 'interview', 'Colloquio per il tirocinio: Nadia Sanna', 'Laboratorio'],
    [3, 8, 13, 'project', 'Montaggio della cucina Bertola', 'Moncalieri'],
    [8, 16, 17, 'deadline', 'Ordine del legname per il trimestre'],
  ],
  fornovesuvio: [[2, 15, 16, 'meeting', 'Incontro con il mulino', 'Napoli']],
};

/**
 * Gives each listed day one slot with the same hours.
 */
const week = (
  days: number[],
  start_time: string,
  end_time: string,
  work_mode: AvailabilitySlot['work_mode'],
) => days.map((day_of_week) => ({ day_of_week, enabled: true, start_time, end_time, work_mode }));

/**
 * Day 5 stands in both of Sara's lists and so gets two slots. Names here are looked up while going
 * through the events, so one without an entry there would be passed over.
 */
const weeks: Record<string, AvailabilitySlot[]> = {
  sara: [
    ...week([2, 3, 4, 5], '08:00', '14:00', 'onsite'),
    ...week([5, 6], '18:00', '23:00', 'onsite'),
  ],
  luca: week([1, 2, 3, 4, 5], '08:00', '17:00', 'onsite'),
};

export default defineSeed(async ({ daysAgo, through }) => {
  // Four days back, even Sara's meeting of three days ago is still ahead when it is entered.
  daysAgo(4);
  for (const [name, planned] of Object.entries(events)) {
    const { act } = through(name);
    const { write_access } = await act<AgendaSnapshot>('get_context_agenda', {});
    // The fixed fields follow the spread and win over the command's own. Revision 0 fits because
    // each change creates something new; the write version is read once and serves all changes for
    // that name.
    const change = (command: object) =>
      act('manage_context_agenda', {
        ...command,
        mutation_id: newId(),
        expected_revision: 0,
        expected_write_version: write_access.version,
      });

    for (const [inDays, from, to, event_type, title, location = '', description = ''] of planned) {
      // The hour goes in as minutes, 11.5 as 690. The day can run past the end of the month, as 30
      // + 12 = 42, and the conversion has to carry it over.
      const at = (hour: number) => romeWallTimeToIso(year, month, day + inDays, 0, hour * 60);
      // These two kinds show others only that the time is taken.
      const visibility = ['blocked', 'unavailable'].includes(event_type) ? 'busy_only' : 'private';
      const times = { start_date: at(from), end_date: at(to), all_day: false };
      await change({
        action: 'create_event',
        event: { event_type, visibility, title, location, description, ...times },
      });
    }
    if (!weeks[name]) continue;
    await change({
      action: 'save_schedule',
      schedule: {
        timezone: 'Europe/Rome',
        weekly_slots: weeks[name],
        booking_notice_hours: 24,
        minimum_duration_minutes: 60,
        maximum_duration_minutes: 480,
        public_summary_enabled: true,
        status: 'active',
      },
    });
  }
});
