import { context, passed } from '#backend/commandParts.records.ts';
import {
  always,
  given,
  needed,
  type Operation,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import { contextIdText, distinct, flag, integer, list } from '#core/data/exact.ts';

const refusal = 'INVALID_MESSAGE_ACTION_SCOPE';
const request = (action: string, ...parts: readonly Part[]) =>
  rpc('manage_chat_message_actions', refusal, [
    always({ action }),
    ...context(refusal),
    needed('conversation_id', contextIdText, refusal),
    ...parts,
  ]);

const message = needed('message_id', contextIdText, 'INVALID_MESSAGE_ID');
/** The mark that is wanted, on a message whose marks are as they were read. */
const mark = [
  message,
  needed('value', flag, 'INVALID_MESSAGE_REVISION'),
  needed('expected_revision', integer(0, 999_999_999), 'INVALID_MESSAGE_REVISION'),
];

export const messageActionRequests = {
  getCapabilities: request('capabilities'),
  listMessageActions: request(
    'list',
    needed('message_ids', distinct(list(contextIdText, 100, 1)), 'INVALID_MESSAGE_IDS'),
  ),
  listPinnedMessages: request(
    'list_pinned',
    given('limit', integer(1, 100), 'INVALID_PIN_LIMIT'),
    passed('cursor'),
  ),
  getMessageInfo: request('get_info', message),
  setMessageImportant: request('set_important', ...mark),
  setMessagePinned: request('set_pinned', ...mark),
} satisfies Record<string, Operation>;
