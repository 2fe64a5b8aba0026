/*
 * Holds the shapes and limits of agenda events, weekly schedules and the snapshot that carries
 * both. Small checks for texts, times and spans build the field lists, which edited input and
 * stored records share, so a changed limit applies to both. A snapshot passes its shape first and
 * then three rules that compare its parts: owner and rights, the events, and the summary
 * recomputed from the schedule.
 */
import {
  also,
  type Checked,
  contextType,
  count,
  distinct,
  exact,
  flag,
  hash,
  integer,
  nullable,
  oneOf,
  text,
  wholeList,
  zonedTimestamp,
} from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';

export const agendaVocabulary = {
  job: 'Lavoro',
  unavailable: 'Non disponibile',
  blocked: 'Occupato',
  interview: 'Colloquio',
  deadline: 'Scadenza',
  meeting: 'Incontro',
  flash: 'Flash',
  application: 'Candidatura',
  project: 'Progetto',
} as const;
export type EventKind = keyof typeof agendaVocabulary;

export const workModes = { onsite: 'In presenza', remote: 'Da remoto', hybrid: 'Ibrido' } as const;
export const dayNames = [
  'Domenica',
  'Lunedì',
  'Martedì',
  'Mercoledì',
  'Giovedì',
  'Venerdì',
  'Sabato',
];

export const mostEvents = 500;
export const mostSlots = 21;

/**
 * The pattern asks for one character that is no white space, so a title of blanks fails although
 * its length fits.
 */
const words = (max: number) => text(1, max, /\S/);
/**
 * Runs from 00:00 to 23:59. The fixed width with leading zeros is what lets slots compare times as
 * plain strings.
 */
const wallTime = text(5, 5, /^(?:[01]\d|2[0-3]):[0-5]\d$/);

export function spansAtMost(days: number, start: string, end: string): boolean {
  // A date that cannot be parsed gives NaN, which fails both comparisons. Equal start and end fail
  // too, while a span of exactly the given days passes.
  const length = Date.parse(end) - Date.parse(start);
  return length > 0 && length <= days * dayMs;
}

export const isAgendaWindow = also(
  exact({ start: zonedTimestamp, end: zonedTimestamp }),
  ({ start, end }) => spansAtMost(400, start, end),
);
export type AgendaWindow = Checked<typeof isAgendaWindow>;

export interface Period {
  start_date: string;
  end_date: string;
}

/** Touching an edge counts. */
export const overlaps = (event: Period, { start, end }: AgendaWindow) =>
  Date.parse(event.start_date) <= Date.parse(end) &&
  Date.parse(event.end_date) >= Date.parse(start);

const eventFields = {
  event_type: oneOf(...(Object.keys(agendaVocabulary) as EventKind[])),
  visibility: oneOf('private', 'busy_only'),
  title: words(180),
  description: text(0, 3000),
  location: text(0, 240),
  start_date: zonedTimestamp,
  end_date: zonedTimestamp,
  all_day: flag,
};
/**
 * 366 days let an event cover a whole leap year.
 */
const lastsAYearAtMost = (event: Period) => spansAtMost(366, event.start_date, event.end_date);

/**
 * Refuses a title with blanks around it instead of trimming it, so the caller has to trim first.
 * Stored events are not held to this.
 */
export const validateAgendaEventInput = also(
  exact(eventFields),
  (event) => lastsAYearAtMost(event) && event.title === event.title.trim(),
);
export type AgendaEventInput = Checked<typeof validateAgendaEventInput>;

const link = nullable(text());
const eventShape = exact({
  ...eventFields,
  id: text(1),
  owner_context_type: contextType,
  owner_context_id: text(1),
  source: oneOf('manual', 'agreement', 'external', 'application', 'flash', 'system'),
  status: oneOf('active'),
  job_request_id: link,
  work_agreement_id: link,
  application_id: link,
  flash_id: link,
  external_calendar_id: link,
  can_edit: flag,
  can_delete: flag,
  revision: integer(1),
});
export type AgendaEvent = Checked<typeof eventShape>;
const agendaEvent = also<AgendaEvent>(eventShape, lastsAYearAtMost);

/**
 * String order equals time order here: '12:30' > '09:00'. A slot from 22:00 to 06:00 fails, so a
 * night has to be split over two days, and 23:59 is the latest end.
 */
const slot = also(
  exact({
    day_of_week: integer(0, 6),
    enabled: flag,
    start_time: wallTime,
    end_time: wallTime,
    work_mode: oneOf('onsite', 'remote', 'hybrid'),
  }),
  ({ start_time, end_time }) => end_time > start_time,
);
export type AvailabilitySlot = Checked<typeof slot>;

/**
 * Two slots are duplicates when day, start and end agree, even if work_mode or enabled differ.
 * Slots that merely overlap, such as 09:00–12:00 and 10:00–13:00, have different keys and pass.
 */
const scheduleFields = {
  timezone: words(80),
  weekly_slots: distinct(wholeList(slot, mostSlots, 1), (one) =>
    [one.day_of_week, one.start_time, one.end_time].join(),
  ),
  booking_notice_hours: integer(0, 8760),
  minimum_duration_minutes: integer(15, 1440),
  maximum_duration_minutes: integer(15, 10_080),
  public_summary_enabled: flag,
  status: oneOf('active', 'paused'),
};
const scheduleShape = exact(scheduleFields);
export type WeeklyAvailability = Checked<typeof scheduleShape>;

/**
 * Kept apart from the shape because a stored schedule has more fields than an edited one, and both
 * need this rule. Equal durations pass.
 */
const hasOrderedDurations = (schedule: WeeklyAvailability) =>
  schedule.maximum_duration_minutes >= schedule.minimum_duration_minutes;
export const validateWeeklySchedule = also(scheduleShape, hasOrderedDurations);

export function summarizeSchedule(schedule: WeeklyAvailability | null) {
  // Disabled slots count for nothing, and a missing schedule gives an empty list. Two enabled
  // slots on Monday and a disabled one on Tuesday give active_days [1] and a count of 2.
  const enabled = schedule?.weekly_slots.filter((one) => one.enabled) ?? [];
  return {
    active_days: [...new Set(enabled.map((one) => one.day_of_week))].sort((a, b) => a - b),
    weekly_slots_count: enabled.length,
    booking_notice_hours: schedule?.booking_notice_hours ?? null,
    public_summary_enabled: schedule?.public_summary_enabled ?? false,
    status: schedule?.status ?? 'active',
  };
}

const snapshotShape = exact({
  ok: oneOf(true),
  function_version: oneOf('supabase-agenda-schedule-v1'),
  context_type: contextType,
  context_id: text(1),
  capabilities: exact({ availability_schedule: flag, company_agenda: flag }),
  schedule: nullable(
    exact({
      ...scheduleFields,
      id: text(1),
      worker_context_type: oneOf('worker'),
      worker_context_id: text(1),
      updated_at: zonedTimestamp,
      revision: integer(1),
    }),
  ),
  events: distinct(wholeList(agendaEvent, mostEvents), ({ id }) => id),
  has_more: flag,
  summary: exact({
    active_days: distinct(wholeList(integer(0, 6), 7)),
    weekly_slots_count: count,
    upcoming_events_count: count,
    booking_notice_hours: nullable(count),
    public_summary_enabled: flag,
    status: scheduleFields.status,
  }),
  range: isAgendaWindow,
  write_access: exact({ can_manage_events: flag, can_manage_schedule: flag, version: hash }),
  schedule_revision: nullable(count),
});
export type AgendaSnapshot = Checked<typeof snapshotShape>;

/**
 * A worker has a schedule capability and a schedule revision, any other context has the company
 * agenda and a null revision. A stored schedule has a revision of at least 1, which can never
 * equal that null, so only a worker's snapshot can carry one. A worker without a schedule still
 * needs a revision, and 0 is allowed.
 */
function fitsItsOwner(agenda: AgendaSnapshot): boolean {
  const { capabilities, write_access: access, schedule, schedule_revision, context_id } = agenda;
  const isWorker = agenda.context_type === 'worker';
  return (
    capabilities.availability_schedule === isWorker &&
    capabilities.company_agenda === !isWorker &&
    access.can_manage_schedule === (isWorker && access.can_manage_events) &&
    (schedule_revision !== null) === isWorker &&
    (!schedule ||
      (schedule.revision === schedule_revision &&
        schedule.id === context_id &&
        schedule.worker_context_id === context_id &&
        hasOrderedDurations(schedule)))
  );
}

function holdsItsEvents(agenda: AgendaSnapshot): boolean {
  const { events, write_access, range } = agenda;
  // More events may be announced only when the list is full at 500. A full list without has_more
  // is fine too.
  if (agenda.has_more && events.length !== mostEvents) return false;
  return events.every((event) => {
    // Editing and deleting go together: both flags must be true for a manual event when the
    // context may manage events, and false in every other case.
    const isEditable = event.source === 'manual' && write_access.can_manage_events;
    return (
      event.owner_context_type === agenda.context_type &&
      event.owner_context_id === agenda.context_id &&
      event.can_edit === isEditable &&
      event.can_delete === isEditable &&
      overlaps(event, range)
    );
  });
}

function agreesWithSummary({ summary, schedule, events }: AgendaSnapshot): boolean {
  // Sorted first, since the order of days in the received summary carries no meaning.
  const told = { ...summary, active_days: [...summary.active_days].sort((a, b) => a - b) };
  const expected = { ...summarizeSchedule(schedule), upcoming_events_count: events.length };
  // Comparing as strings covers arrays and null in one go: [1, 3] becomes '1,3', and a null notice
  // becomes 'null', which differs from '0'. The event count is that of the list in hand, so it
  // stops at 500 even when has_more is set.
  return Object.entries(expected).every(
    ([name, value]) => String(told[name as keyof typeof told]) === String(value),
  );
}

export const validateAgendaSnapshot = also(
  snapshotShape,
  (agenda) => fitsItsOwner(agenda) && holdsItsEvents(agenda) && agreesWithSummary(agenda),
);
