/*
 * Runs each agenda request against a command and compares the outcome with either the procedure
 * and its arguments or a status with an error code. The table covers the context, the account pin,
 * the expected revisions and the operations that are not migrated.
 */
import { expect, it } from 'vitest';
import { asWorker as me, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { agendaRequests } from './agendaRequests.records.ts';

const context = { context_type: 'worker', context_id: 'w1' };
const attempt = (expected_revision: number) => ({
  mutation_id: idOf(1),
  expected_write_version: version,
  expected_revision,
});
/**
 * The null description is expected to arrive as it is.
 */
const event = { title: 'Colloquio', description: null };
const written = (action: string, rest: object) => ({
  manage_context_agenda: { action, ...context, ...rest },
});

// An unknown member such as view or the event's id must not appear in the arguments. The 120
// letters with a trailing blank show that length is measured before trimming. Creating with
// revision 1 and deleting with 0 both fail, since only an event that exists has a revision above
// 0. The update gives its fields flat and its id as eventId, yet must send a nested event and
// event_id.
it.each<[keyof typeof agendaRequests, object, unknown]>([
  ['getAgenda', { worker_profile_id: ' w1 ' }, { get_context_agenda: context }],
  [
    'getAgenda',
    { ...me, range_start: 'a', range_end: 'b', view: 'month' },
    { get_context_agenda: { ...context, range_start: 'a', range_end: 'b' } },
  ],
  ['getAgenda', { ...me, context_id: `${'w'.repeat(120)} ` }, '400 INVALID_AGENDA_CONTEXT'],
  ['getAgenda', { context_id: 'w1' }, '400 INVALID_AGENDA_CONTEXT'],
  ['getAgenda', { ...me, expected_account_id: ' a1' }, '400 INVALID_AGENDA_ACCOUNT_PIN'],
  [
    'createEvent',
    { ...me, ...attempt(0), event: { ...event, id: 'e1' } },
    written('create_event', { ...attempt(0), event }),
  ],
  ['createEvent', { ...me, ...attempt(1), event }, '400 AGENDA_CAS_REQUIRED'],
  [
    'manageAgenda',
    { ...me, ...attempt(1), action: 'update_event', ...event, eventId: 'e1' },
    written('update_event', { ...attempt(1), event, event_id: 'e1' }),
  ],
  [
    'manageAgenda',
    { ...me, ...attempt(0), action: 'save_schedule', schedule: {} },
    written('save_schedule', { ...attempt(0), schedule: {} }),
  ],
  ['manageAgenda', { ...me, ...attempt(0), action: 'delete_event' }, '400 AGENDA_CAS_REQUIRED'],
  [
    'manageAgenda',
    { ...me, ...attempt(1), action: 'delete_event', mutation_id: idOf(1).replace('8', 'A') },
    '400 AGENDA_CAS_REQUIRED',
  ],
  ['manageAgenda', { ...me, action: 'create' }, '400 INVALID_AGENDA_ACTION'],
  ['syncGoogleCalendar', me, '501 AGENDA_NOT_MIGRATED:syncGoogleCalendar'],
])('%s %j', (name, command, outcome) => {
  expect(outcomeOf(agendaRequests[name], command)).toEqual(outcome);
});
