/*
 * Ties each agenda request to the check of its reply. A reply must have the right shape, repeat
 * the context it was asked for and, for a change, report a revision that fits the command's
 * expected_revision. Reads must also return the range that was requested.
 */
import { call, echoes } from '#backend/call.records.ts';
import {
  also,
  type Checked,
  contextType,
  either,
  exact,
  flag,
  integer,
  oneOf,
  text,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  type AgendaEventInput,
  validateAgendaSnapshot,
  type WeeklyAvailability,
} from './agenda.records.ts';
import { agendaRequests } from './agendaRequests.records.ts';

export type AgendaChange =
  | { action: 'create_event'; event: AgendaEventInput }
  | { action: 'update_event'; event_id: string; event: AgendaEventInput }
  | { action: 'delete_event'; event_id: string }
  | { action: 'save_schedule'; schedule: WeeklyAvailability };

/** What was read when the person began to edit. */
export interface Expectation {
  expected_revision: number;
  expected_write_version: string;
}

export type AgendaCommand = Acting & AgendaChange & Expectation & { mutation_id: string };

const outcome = {
  ok: oneOf(true),
  context_type: contextType,
  context_id: text(1),
  mutation_id: text(1),
  changed: flag,
  replayed: flag,
};

/**
 * Events and schedules have receipts of their own, told apart by their action and
 * function_version. Neither may be changed and replayed at once.
 */
export const agendaReceipt = also(
  either(
    exact({
      ...outcome,
      function_version: oneOf('supabase-agenda-mutation-v1'),
      action: oneOf('create_event', 'update_event', 'delete_event'),
      event_id: text(1),
      event_revision: integer(1),
    }),
    exact({
      ...outcome,
      context_type: oneOf('worker'),
      function_version: oneOf('supabase-agenda-schedule-mutation-v1'),
      action: oneOf('save_schedule'),
      schedule_revision: integer(1),
    }),
  ),
  ({ changed, replayed }) => !(changed && replayed),
);
export type AgendaReceipt = Checked<typeof agendaReceipt>;

function confirms(receipt: AgendaReceipt, command: AgendaCommand): boolean {
  const { changed, replayed, action } = receipt;
  const revision = 'event_id' in receipt ? receipt.event_revision : receipt.schedule_revision;
  // How far the revision moved since the person began to edit.
  const step = revision - command.expected_revision;
  // A create command names no event, so the new id in its receipt is accepted without a
  // comparison.
  if ('event_id' in command && 'event_id' in receipt && receipt.event_id !== command.event_id)
    return false;
  // Creating and deleting always move the revision by one: a create that expects 0 must report 1.
  // A receipt that is neither changed nor replayed confirms nothing.
  if (action === 'create_event' || action === 'delete_event')
    return step === 1 && (changed || replayed);
  // A replay doesn't tell whether the first attempt changed anything, so both steps fit. Otherwise
  // an edit from revision 3 must report 4 when changed and 3 when not.
  return replayed ? step === 0 || step === 1 : step === Number(changed);
}

const changing = (request: typeof agendaRequests.manageAgenda, fixed = {}) =>
  call<AgendaCommand>(request, fixed)
    .replies(agendaReceipt, 'INVALID_AGENDA_MUTATION_RECEIPT')
    .where(echoes('context_type', 'context_id', 'action', 'mutation_id'))
    .where(confirms);

/**
 * The spread comes first so that the checked calls replace the plain requests of the same name.
 * Ranges are compared as instants, because one moment can be written in several ways.
 */
export const agendaCalls = {
  ...agendaRequests,
  getAgenda: call<Acting & { range_start: string; range_end: string }>(agendaRequests.getAgenda)
    .replies(validateAgendaSnapshot, 'INVALID_AGENDA_RECEIPT')
    .where(echoes('context_type', 'context_id'))
    .where(
      ({ range }, { range_start, range_end }) =>
        Date.parse(range.start) === Date.parse(range_start) &&
        Date.parse(range.end) === Date.parse(range_end),
    ),
  manageAgenda: changing(agendaRequests.manageAgenda),
  createEvent: changing(agendaRequests.createEvent, { action: 'create_event' }),
};
