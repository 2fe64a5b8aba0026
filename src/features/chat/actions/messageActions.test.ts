/*
 * Checks what each message action request sends, or the code it is refused with, without a
 * backend. A row names a request, gives a command and states the outcome: the parameters under the
 * name of the backend function, or a text with status and code. The limits are tried from both
 * sides where that matters, such as 100 and 101 ids.
 */
import { expect, it } from 'vitest';
import { outcomeOf } from '#backend/operation.fixtures.ts';
import { messageActionRequests } from './messageActions.records.ts';

const chat = { context_type: 'worker', context_id: 'w1', conversation_id: 'v1' };
/**
 * The ids differ from each other, `ids(3)` being m0, m1 and m2, so a refusal of 101 is due to the
 * count and not to a repeated id.
 */
const ids = (count: number) => Array.from({ length: count }, (_, n) => `m${n}`);
/**
 * Context and conversation lie flat beside `action`, not nested in it.
 */
const sent = (action: string, rest: object) => ({
  manage_chat_message_actions: { action, ...chat, ...rest },
});

// The last row is one above the highest revision, 999,999,999. The id 'v1 ' fails for its trailing
// space, which is not trimmed away.
it.each<[keyof typeof messageActionRequests, object, unknown]>([
  ['getCapabilities', chat, sent('capabilities', {})],
  ['getCapabilities', { ...chat, conversation_id: 'v1 ' }, '400 INVALID_MESSAGE_ACTION_SCOPE'],
  [
    'listMessageActions',
    { ...chat, message_ids: ids(100) },
    sent('list', { message_ids: ids(100) }),
  ],
  ['listMessageActions', { ...chat, message_ids: ids(101) }, '400 INVALID_MESSAGE_IDS'],
  ['listMessageActions', { ...chat, message_ids: ['m1', 'm1'] }, '400 INVALID_MESSAGE_IDS'],
  ['listMessageActions', { ...chat, message_ids: [] }, '400 INVALID_MESSAGE_IDS'],
  [
    'listMessageActions',
    { ...chat, message_ids: ids(1), limit: 5 },
    '400 INVALID_MESSAGE_ACTION_SCOPE',
  ],
  ['listPinnedMessages', { ...chat, limit: 0 }, '400 INVALID_PIN_LIMIT'],
  [
    'listPinnedMessages',
    { ...chat, cursor: { position: '1' } },
    sent('list_pinned', { cursor: { position: '1' } }),
  ],
  ['getMessageInfo', { ...chat, message_id: 'm'.repeat(121) }, '400 INVALID_MESSAGE_ID'],
  [
    'setMessagePinned',
    { ...chat, message_id: 'm1', value: true, expected_revision: 0 },
    sent('set_pinned', { message_id: 'm1', value: true, expected_revision: 0 }),
  ],
  [
    'setMessageImportant',
    { ...chat, message_id: 'm1', value: true, expected_revision: 1_000_000_000 },
    '400 INVALID_MESSAGE_REVISION',
  ],
])('%s %j', (name, command, outcome) => {
  expect(outcomeOf(messageActionRequests[name], command)).toEqual(outcome);
});
