/*
 * Turns what a screen hands in into the arguments of two remote procedures, one to read the agenda
 * and one for all its changes. Every request starts with the context and ends with the account
 * pin; a change puts the revision check and its own parts between them. The action decides which
 * parts apply.
 */
import { passed, pick, requireText, unchanged } from '#backend/commandParts.records.ts';
import {
  byAction,
  given,
  notMigrated,
  type OperationChoice,
  type Part,
  part,
  rpc,
  unsent,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { contextIdText, contextType, integer } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';

const contextFault = 'INVALID_AGENDA_CONTEXT';

/** A caller may name only the worker whose agenda it is. */
const agendaContext = part(['context_type', 'context_id', 'worker_profile_id'], (command) => {
  // A worker's id alone is enough: it stands in for the context id and makes the type 'worker'. An
  // explicit context_type or context_id wins. With neither a type nor a worker the type stays
  // undefined and the request fails with 400.
  const { worker_profile_id: worker } = command;
  const { context_type = worker && 'worker', context_id = worker } = command;
  if (!contextType(context_type)) throw createBackendError(400, contextFault);
  return { context_type, context_id: requireText(context_id, contextFault, 120) };
});
const agendaAccountPin = unsent(
  given('expected_account_id', contextIdText, 'INVALID_AGENDA_ACCOUNT_PIN'),
);

export const agendaEventFields = [
  'event_type',
  'visibility',
  'title',
  'description',
  'start_date',
  'end_date',
  'all_day',
  'location',
] as const;
/**
 * Takes the fields from a nested event or from the command itself, and leaves out others such as
 * id.
 */
const event = part(['event', ...agendaEventFields], (command) => ({
  event: pick(isRecord(command.event) ? command.event : command, agendaEventFields),
}));
/**
 * event_id wins when both spellings are given.
 */
const eventId = part(['event_id', 'eventId'], ({ eventId, event_id = eventId }) => ({ event_id }));

/** Screens may hand in more than is sent. */
const request = (name: string, ...parts: readonly Part[]) =>
  rpc(name, contextFault, [agendaContext, ...parts, agendaAccountPin], { members: 'any' });
const change = (revision: ReturnType<typeof integer>, ...parts: readonly Part[]) =>
  request('manage_context_agenda', ...unchanged('AGENDA_CAS_REQUIRED', revision), ...parts);

/**
 * A new event must expect revision 0, an existing one at least 1. A schedule may expect 0.
 */
const manageAgenda = byAction(
  {
    create_event: change(integer(0, 0), event),
    update_event: change(integer(1), event, eventId),
    delete_event: change(integer(1), eventId),
    save_schedule: change(integer(0), passed('schedule')),
  },
  'INVALID_AGENDA_ACTION',
);

/** Events and schedules themselves are checked where they are edited. */
export const agendaRequests = {
  getAgenda: request('get_context_agenda', passed('range_start', 'range_end')),
  manageAgenda,
  createEvent: () => manageAgenda({ action: 'create_event' }),
  // The link with an outside calendar has an adapter of its own.
  ...notMigrated(
    ['syncGoogleCalendar', 'connectGoogleCalendar', 'disconnectGoogleCalendar'],
    (name) => `AGENDA_NOT_MIGRATED:${name}`,
  ),
} satisfies Record<string, OperationChoice>;
