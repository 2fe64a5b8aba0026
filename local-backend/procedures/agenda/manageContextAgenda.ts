/*
 * Carries out every write to an agenda: creating, updating and deleting events, and saving a
 * worker's weekly schedule. The payload is checked against one exact shape for each action, then
 * the handler compares the write version and passes the command to changeEvent or saveSchedule.
 * Both compare the expected revision with the stored one before they write, and report whether
 * anything changed. Only a real change is announced to open agendas, and a repeated mutation id
 * gets the first receipt again.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  also,
  type Checked,
  count,
  either,
  exact,
  hash,
  integer,
  oneOf,
  text,
  uuid,
} from '#core/data/exact.ts';
import {
  type AgendaEventInput,
  validateAgendaEventInput,
  validateWeeklySchedule as schedule,
} from '#features/agenda/adapter/agenda.records.ts';
import { type AgendaReceipt, agendaReceipt } from '#features/agenda/adapter/agendaCalls.records.ts';
import { isTimeZone } from '#features/agenda/adapter/clock.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { findEvent, findSchedule, writeVersionOf } from '../../domain/agenda/agenda.ts';
import { isAvailabilityPaused } from '../../domain/agenda/availability.ts';
import { announceInAgendas } from '../../domain/agenda/hints.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { announceConsentChange } from '../../domain/radar/talents.ts';
import { visibleText } from '../../domain/texts.ts';
import { announceProfileChange } from '../../domain/workers/profiles.ts';

const isTitle = visibleText(1, 180);
/**
 * Adds the stricter title rule to the shared event check: 1 to 180 characters of visible text.
 */
const event = also(validateAgendaEventInput, ({ title }) => isTitle(title));
const shared = { ...actingMembers, mutation_id: uuid, expected_write_version: hash };
/**
 * An existing event has at least revision 1, so 0 is refused here already and stays reserved for
 * creation.
 */
const existing = { ...shared, event_id: text(1, 160), expected_revision: integer(1) };
/**
 * Each action has its own exact shape: a deletion that carries an event is refused, as is a
 * creation that expects a revision other than 0.
 */
const eventCommand = either(
  exact({ ...shared, action: oneOf('create_event'), expected_revision: oneOf(0), event }),
  either(
    exact({ ...existing, action: oneOf('update_event'), event }),
    exact({ ...existing, action: oneOf('delete_event') }),
  ),
);
/**
 * Only a worker has a schedule. The expected revision may be 0 here, which stands for none saved
 * yet.
 */
const scheduleCommand = exact({
  ...shared,
  context_type: oneOf('worker'),
  action: oneOf('save_schedule'),
  expected_revision: count,
  schedule,
});
const command = either(eventCommand, scheduleCommand);

/**
 * Keeps the event as it was written and adds both times as epoch milliseconds. Two texts with
 * different offsets can then be compared as instants, while the reader still gets the original
 * text.
 */
const columnsOf = (details: AgendaEventInput) => ({
  details,
  starts_at: Date.parse(details.start_date),
  ends_at: Date.parse(details.end_date),
});

/**
 * Creates, updates or deletes one event and returns its new revision. A deletion also reports
 * revision + 1, although no row is left to carry it.
 */
function changeEvent({ db }: Tools, asked: Checked<typeof eventCommand>) {
  const { context_id } = asked;
  if (asked.action === 'create_event') {
    const id = newId();
    db.insert('agenda_event', { id, context_id, ...columnsOf(asked.event) });
    return { event_id: id, event_revision: 1, changed: true };
  }
  // The search includes the context, so an event of another agenda looks the same as one that
  // doesn't exist.
  const { id, revision, input } =
    findEvent(db, context_id, asked.event_id) ?? refuse(404, 'event_not_found');
  if (revision !== asked.expected_revision) refuse(409, 'event_changed');
  // An update with equal content returns early and keeps the revision, so other screens holding
  // that revision stay valid.
  if (asked.action === 'delete_event') db.run('DELETE FROM agenda_event WHERE id = ?', id);
  else if (isDeepStrictEqual(input, asked.event))
    return { event_id: id, event_revision: revision, changed: false };
  else db.update('agenda_event', id, { ...columnsOf(asked.event), revision: revision + 1 });
  return { event_id: id, event_revision: revision + 1, changed: true };
}

/**
 * Stores the whole schedule in place of the old one. The time zone is checked here because the
 * shape of the payload does not settle whether the zone exists.
 */
function saveSchedule(tools: Tools, asked: Checked<typeof scheduleCommand>) {
  const { db, now } = tools;
  if (!isTimeZone(asked.schedule.timezone)) refuse(400, 'invalid_timezone');
  // Without a stored schedule the revision is 0 and the input undefined. The comparison below then
  // fails and the first save is written as revision 1.
  const { revision = 0, input } = findSchedule(db, asked.context_id) ?? {};
  if (revision !== asked.expected_revision) refuse(409, 'schedule_changed');
  if (isDeepStrictEqual(input, asked.schedule))
    return { schedule_revision: revision, changed: false };
  // Has to be read before the row is replaced, since the comparison afterwards needs the old
  // state.
  const wasPaused = isAvailabilityPaused(db, asked.context_id);
  db.run(
    'REPLACE INTO agenda_schedule VALUES (?, ?, ?, ?)',
    asked.context_id,
    revision + 1,
    asked.schedule,
    now,
  );
  // Whether a pause counts depends on more than the status, so the effect is compared and not the
  // field. Only when it flips do the profile and the talent radar need to hear of it.
  if (isAvailabilityPaused(db, asked.context_id) !== wasPaused) {
    announceProfileChange(tools, asked.context_id);
    announceConsentChange(tools, { type: 'worker', id: asked.context_id });
  }
  return { schedule_revision: revision + 1, changed: true };
}

export default defineProcedure({
  name: 'manage_context_agenda',
  actor: 'context',
  accepts: command,
  // The client's mutation id identifies the change, so a retry after a lost reply does not write
  // twice.
  idempotency: (payload) => payload.mutation_id,
  check: agendaReceipt,
  handler(call): AgendaReceipt {
    const { context, payload } = call;
    // Checked before anything is written: if the caller's rights have changed since the agenda was
    // read, the client has to read it again.
    if (payload.expected_write_version !== writeVersionOf(context)) refuse(409, 'rights_changed');
    const { context_type, context_id, mutation_id } = payload;
    const echo = { ok: true, context_type, context_id, mutation_id, replayed: false } as const;
    const receipt: AgendaReceipt =
      payload.action === 'save_schedule'
        ? {
            ...echo,
            ...saveSchedule(call, payload),
            context_type: 'worker',
            action: payload.action,
            function_version: 'supabase-agenda-schedule-mutation-v1',
          }
        : {
            ...echo,
            ...changeEvent(call, payload),
            action: payload.action,
            function_version: 'supabase-agenda-mutation-v1',
          };
    // A save without effect stays silent, which spares open agendas a needless reload.
    if (receipt.changed) announceInAgendas(call, context.id);
    return receipt;
  },
  // A replay returns the first result but reports no change, as this call wrote nothing.
  again: ({ first }) => ({ ...first, changed: false, replayed: true }),
});
