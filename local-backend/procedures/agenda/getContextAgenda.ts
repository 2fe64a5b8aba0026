/*
 * Builds the agenda of the acting worker or company for a range of time. Stored events and the
 * automatic ones that follow from work are brought into one shape, sorted and cut to a maximum,
 * then returned with the schedule, a summary and the caller's rights. The write version in the
 * reply is what manage_context_agenda expects back with a change.
 */
import { exact, optional, timestamp } from '#core/data/exact.ts';
import {
  type AgendaEvent,
  type AgendaSnapshot,
  type AgendaWindow,
  isAgendaWindow,
  mostEvents,
  type Period,
  summarizeSchedule,
  validateAgendaSnapshot,
} from '#features/agenda/adapter/agenda.records.ts';
import { agendaMonthWindow } from '#features/agenda/adapter/clock.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { findSchedule, manualEventsOf, writeVersionOf } from '../../domain/agenda/agenda.ts';
import { automaticEventsOf } from '../../domain/agenda/automaticEvents.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';

const question = exact({
  ...actingMembers,
  range_start: optional(timestamp),
  range_end: optional(timestamp),
});

/**
 * Fills the fields that an automatic event leaves out. It is spread first, so anything an event
 * states itself wins, and an event that says nothing about rights can be neither edited nor
 * deleted.
 */
const usualEvent = {
  status: 'active',
  visibility: 'private',
  description: '',
  all_day: false,
  job_request_id: null,
  work_agreement_id: null,
  application_id: null,
  flash_id: null,
  external_calendar_id: null,
  can_edit: false,
  can_delete: false,
} as const;

/** A whole day ends on the edge of the next month, and does not belong to it. */
const fallsWithin = ({ start_date, end_date }: Period, { start, end }: AgendaWindow) =>
  Date.parse(start_date) < Date.parse(end) && Date.parse(end_date) > Date.parse(start);

export default defineProcedure({
  name: 'get_context_agenda',
  actor: 'context',
  accepts: question,
  check: validateAgendaSnapshot,
  handler(call): AgendaSnapshot {
    const { db, now, context, payload } = call;
    const month = agendaMonthWindow(now)!;
    // Each end falls back to the current month on its own. A caller who gives only one can thus
    // end up with an unusable pair, so the combined range is checked next.
    const range = {
      start: payload.range_start ?? month.start,
      end: payload.range_end ?? month.end,
    };
    if (!isAgendaWindow(range)) refuse(400, 'invalid_agenda_range');
    const { type, id } = context;
    const isWorker = type === 'worker';
    const canManage = mayAct(context);

    // Stored fields are spread over the input, and rights over both, so an event's own content
    // can't grant them.
    const manual = manualEventsOf(db, id, range).map(({ input, ...stored }) => ({
      ...input,
      ...stored,
      source: 'manual' as const,
      can_edit: canManage,
      can_delete: canManage,
    }));
    // Manual events are already limited to the range by their query, while automatic ones are
    // computed without it and filtered here. Sorting compares instants, because the texts may
    // carry different offsets, and the id settles ties so that the order stays stable.
    const all = [
      ...manual,
      ...automaticEventsOf(call, id).filter((event) => fallsWithin(event, range)),
    ]
      .map(
        (event): AgendaEvent => ({
          ...usualEvent,
          ...event,
          owner_context_type: type,
          owner_context_id: id,
        }),
      )
      .sort(
        (a, b) => Date.parse(a.start_date) - Date.parse(b.start_date) || a.id.localeCompare(b.id),
      );
    // The cut comes after sorting, so the earliest events are kept. has_more looks at the full
    // list, while the count in the summary covers only the events returned.
    const events = all.slice(0, mostEvents);
    const stored = findSchedule(db, id);

    // A worker without a schedule gets revision 0, which is also what a first save has to expect.
    // A company gets null.
    return {
      ok: true,
      function_version: 'supabase-agenda-schedule-v1',
      context_type: type,
      context_id: id,
      capabilities: { availability_schedule: isWorker, company_agenda: !isWorker },
      schedule: stored && {
        ...stored.input,
        id,
        worker_context_type: 'worker',
        worker_context_id: id,
        updated_at: stored.updated_at,
        revision: stored.revision,
      },
      schedule_revision: isWorker ? (stored?.revision ?? 0) : null,
      events,
      has_more: all.length > mostEvents,
      summary: {
        ...summarizeSchedule(stored?.input ?? null),
        upcoming_events_count: events.length,
      },
      range,
      write_access: {
        can_manage_events: canManage,
        can_manage_schedule: canManage && isWorker,
        version: writeVersionOf(context),
      },
    };
  },
});
