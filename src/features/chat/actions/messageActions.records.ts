/*
 * Describes the message action calls as data, in both directions. The request half turns a command
 * into checked parameters of one backend function, told apart by `action`. The reply half first
 * brings an answer into shape and checks it, then compares it with the command that asked, so an
 * answer about another conversation does not reach the caller. The two setters are the exception:
 * their reply is not read at all.
 */
import { call, echoes, type Operations } from '#backend/call.records.ts';
import { context, passed } from '#backend/commandParts.records.ts';
import {
  always,
  given,
  needed,
  type Operation,
  type Part,
  rpc,
} from '#backend/operation.records.ts';
import {
  also,
  anything,
  arranged,
  type Checked,
  contextIdText,
  contextType,
  distinct,
  exact,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import {
  actorEcho,
  chatMessage,
  type ConversationScope,
  echoesActor,
  personalMark,
} from '../sync/chat.records.ts';

const refusal = 'INVALID_MESSAGE_ACTION_SCOPE';
/**
 * `refusal` is the code for whatever is wrong with the scope, and also for a field that no part
 * names: a `limit` given to `listMessageActions` is refused with it. The other parts bring codes
 * of their own.
 */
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

/**
 * A listing takes 1 to 100 different ids, so an empty list, a repeated id or 101 ids is refused
 * before anything is sent. Callers have to cut their list and skip an empty one, as
 * `useMessageActionCommands` does.
 */
export const messageActionRequests = {
  getCapabilities: request('capabilities'),
  listMessageActions: request(
    'list',
    needed('message_ids', distinct(wholeList(contextIdText, 100, 1)), 'INVALID_MESSAGE_IDS'),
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

const yes = oneOf(true);
/**
 * Spread into every reply shape that is checked here. The literals make it strict: a reply with
 * another version, or without one of the three capabilities, does not count as an answer.
 */
const receipt = {
  success: yes,
  ...actorEcho,
  conversation_id: text(1),
  capabilities: having({
    version: oneOf(1),
    personal_important: yes,
    pinned_messages: yes,
    receipt_timestamps: yes,
  }),
};
/** Without one of the two, only its command is missing. */
const messageMarks = having({
  message_id: text(1),
  pin: maybe(personalMark),
  important: maybe(personalMark),
});
export type MessageMarks = Checked<typeof messageMarks>;

const time = maybe(text());
const receiptTimes = having({ sent_at: time, delivered_at: time, read_at: time });
export type MessageReceiptTimes = Checked<typeof receiptTimes>;

/** The message of a record need not repeat what the record says of it. */
const messageIn = (record: Record<string, unknown>, conversation_id: unknown) => ({
  id: record.message_id,
  conversation_id,
  ...(isRecord(record.message) && record.message),
});
/**
 * The reply is rearranged before it is checked. The message's own `id` and `conversation_id` win
 * over those filled in from the record, so a reply that carries a different message keeps the
 * difference, and the last check of `getMessageInfo` finds it.
 */
const messageInfo = arranged(
  having({
    ...receipt,
    message_id: text(1),
    pin: personalMark,
    important: personalMark,
    info: receiptTimes,
    message: chatMessage,
  }),
  (reply) => ({
    ...reply,
    info: isRecord(reply.info) ? reply.info : {},
    message: messageIn(reply, reply.conversation_id),
  }),
);
/**
 * An item's message may leave out its id and conversation, which then come from the item and the
 * page. Items that are no list, or no records, pass through untouched, so that the check judges
 * them and the rearranging does not throw.
 */
const pinnedPage = arranged(
  having({
    ...receipt,
    items: list(having({ message_id: text(1), message: chatMessage })),
    has_more: maybe(flag),
    next_cursor: optional(anything),
  }),
  ({ items, ...reply }) => ({
    ...reply,
    items: Array.isArray(items)
      ? items.map((item: unknown) =>
          isRecord(item) ? { ...item, message: messageIn(item, reply.conversation_id) } : item,
        )
      : items,
  }),
);

/**
 * The position is compared as a BigInt because a number is exact only up to 2^53. It runs from 1
 * to 2^63 - 1: 9223372036854775807 passes and 9223372036854775808 does not, though both have 19
 * digits. The digit pattern matters because BigInt throws on text that is no number.
 */
const pinnedCursor = exact({
  account_id: text(1),
  context_type: contextType,
  context_id: text(1),
  conversation_id: text(1),
  position: also(text(1, 19, /^\d+$/), (at) => BigInt(at) >= 1n && BigInt(at) < 2n ** 63n),
});

/** Whether a cursor continues the pinned messages of this conversation, for this reader. */
export const isPinnedCursorOf = (cursor: unknown, chat: ConversationScope, accountId: string) =>
  pinnedCursor(cursor) &&
  cursor.account_id === accountId &&
  echoes('context_type', 'context_id', 'conversation_id')(cursor, chat);

/**
 * The actor alone is not enough, since one actor has many conversations.
 */
const isForConversation = (
  reply: Parameters<typeof echoesActor>[0] & { conversation_id: string },
  command: ConversationScope,
) => echoesActor(reply, command) && reply.conversation_id === command.conversation_id;

type OfMessage = ConversationScope & { message_id: string };
const requests = messageActionRequests;
const broken = 'INVALID_MESSAGE_ACTION_RESPONSE';
/**
 * Resolves to undefined whatever the backend answered. `expected_revision` is the revision the
 * mark had when it was read, from 0 to 999,999,999.
 */
const setMark = (operation: Operation) =>
  call<OfMessage & { value: boolean; expected_revision: number }>(operation).readsWith(
    () => undefined,
  );

/**
 * Conditions that need both the reply and its command stand in `where`, since a shape cannot know
 * what was asked. A pinned page may hold no more items than were asked for: with `limit` 20 a page
 * of 21 fails, and without a limit 100 is the most.
 */
export const messageActionCalls = {
  getCapabilities: call<ConversationScope>(requests.getCapabilities)
    .replies(having(receipt), broken)
    .where(isForConversation),
  listMessageActions: call<ConversationScope & { message_ids: string[] }>(
    requests.listMessageActions,
  )
    .replies(having({ ...receipt, items: list(messageMarks) }), 'INVALID_MESSAGE_ACTIONS')
    .where(isForConversation, broken),
  listPinnedMessages: call<ConversationScope & { limit?: number; cursor?: unknown }>(
    requests.listPinnedMessages,
  )
    .replies(pinnedPage, 'INVALID_PINNED_PAGE')
    .where(isForConversation)
    .where(({ items }, { limit = 100 }) => items.length <= limit),
  getMessageInfo: call<OfMessage>(requests.getMessageInfo)
    .replies(messageInfo, broken)
    .where(isForConversation)
    .where(echoes('message_id'))
    .where(
      ({ message }, { message_id, conversation_id }) =>
        message.id === message_id && message.conversation_id === conversation_id,
    ),
  // What these did shows through the next listing.
  setMessageImportant: setMark(requests.setMessageImportant),
  setMessagePinned: setMark(requests.setMessagePinned),
};
export type MessageActions = Operations<typeof messageActionCalls>;
