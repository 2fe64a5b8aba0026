/*
 * Feeds small made-up replies to the readers of the chat calls and checks three things: which
 * members a reply must have, how looser values are converted, and which replies are refused. The
 * replies are spread together from shared pieces that fit worker w1 and conversation c1, so each
 * row shows just what it adds or changes. The first table hands the row of a call to `demandedOf`,
 * while the later tests go through `read`, which gives the call's own reader the reply and the
 * command it answers.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { messageActionCalls } from '../actions/messageActions.records.ts';
import { chatCalls, chatSteps, receiptCalls } from './chatCalls.records.ts';

/**
 * One lookup by name for all four tables. If two of them had the same name, the one spread later
 * would win and the other would go untested.
 */
const calls = { ...chatCalls, ...chatSteps, ...receiptCalls, ...messageActionCalls };
const scope = { context_type: 'worker', context_id: 'w1', conversation_id: 'c1' };
const actor = { actor_context_type: 'worker', actor_context_id: 'w1' };
const echo = { success: true, ...actor, conversation_id: 'c1' };
const message = { id: 'm1', conversation_id: 'c1' };
const page = { success: true, ...actor, messages: [message], hasMore: false };
const capabilities = {
  version: 1,
  personal_important: true,
  pinned_messages: true,
  receipt_timestamps: true,
};
const mark = { value: true, revision: 1 };
const item = { message_id: 'm1', pin: mark, important: mark, message };

/**
 * The cast is needed because each call has its own command and reply types, which one helper
 * cannot express. The command counts too: a reply is held against the conversation and the actor
 * that were asked for.
 */
const read = (name: keyof typeof calls, reply: object, command: object = scope) =>
  (calls[name] as Call<object, unknown>).read(reply, command);

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

const who = 'actor_context_type actor_context_id';
/**
 * Shared by the two calls that return a page. The bootstrap row also carries `participants` and
 * `can_message`, and their absence here states that a reply may lack them.
 */
const pageDemands = `success ${who} messages messages.0 messages.0.id messages.0.conversation_id hasMore`;
const marks = `capabilities capabilities.version capabilities.personal_important
  capabilities.pinned_messages capabilities.receipt_timestamps`;

// Each row holds the call, what its command adds to `scope`, a full reply, and the paths that must
// be present. A path such as `messages.0.id` speaks of the first element. The row of
// `listMessageActions` stops at `items`, although its reply has an item with members of its own.
it.each<[keyof typeof calls, object, object, string]>([
  ['getMessages', {}, page, pageDemands],
  ['getConversationBootstrap', {}, { ...page, participants: [{}], can_message: true }, pageDemands],
  [
    'listConversations',
    {},
    { ...actor, conversations: [{ id: 'c1', otherUser: { name: 'Sara' }, unreadCount: 1 }] },
    `${who} conversations conversations.0 conversations.0.id`,
  ],
  [
    'postMessage',
    { client_id: 'k1', content: 'Ciao' },
    { success: true, message: { ...message, client_id: 'k1', content: 'Ciao', status: 'sent' } },
    'success message message.id message.conversation_id message.client_id message.content',
  ],
  [
    'openContextConversation',
    {},
    { success: true, canChat: true, conversation_id: 'c1' },
    'success canChat conversation_id',
  ],
  [
    'markConversationSeen',
    { mode: 'read' },
    { success: true, conversation_id: 'c1', mode: 'read', updatedCount: 1 },
    'success conversation_id mode',
  ],
  [
    'listMessageActions',
    {},
    { ...echo, capabilities, items: [item] },
    `success ${who} conversation_id ${marks} items`,
  ],
  [
    'getMessageInfo',
    { message_id: 'm1' },
    { ...echo, capabilities, ...item, message: {}, info: { read_at: '2026-03-01T10:00:00' } },
    `success ${who} conversation_id ${marks} message_id
      pin pin.value pin.revision important important.value important.revision`,
  ],
])('%s: says what cannot be missing', (name, command, reply, members) => {
  const row = calls[name] as Call<object, unknown>;
  // Both sides are sorted, so the order of the paths means nothing, but one too many fails just
  // like one too few. Splitting at any run of whitespace lets the lists above wrap over several
  // lines.
  expect(demandedOf(row, { ...scope, ...command }, reply).toSorted()).toEqual(
    members.split(/\s+/).toSorted(),
  );
});

it('shows what older or sparing replies say of the other party and of a message', () => {
  const otherUser = { type: 'company', name: 'Edilnord' };
  const chat = {
    id: 'c1',
    otherUser,
    other_context_id: 'e1',
    last_message_status: 'seen',
    unreadCount: '2',
    last_message_date: '2026-03-03 10:00:00',
  };
  // The identity is put together from two places: type and name from `otherUser`, the id from
  // `other_context_id`. The count '2' becomes the number 2, and a date without a zone is taken as
  // UTC.
  expect(read('listConversations', { ...actor, conversations: [chat] })).toMatchObject({
    conversations: [
      {
        otherIdentity: { context_type: 'company', context_id: 'e1', name: 'Edilnord' },
        unreadCount: 2,
        last_message_date: '2026-03-03T10:00:00Z',
      },
    ],
  });
  const odd = { ...message, status: 'seen', created_date: null, content: 7 };
  const [shown] = (read('getMessages', { ...page, messages: [odd] }) as typeof page).messages;
  // The number 7 is no text and null is no date, so both become empty strings. The status 'seen'
  // is left out, and the message itself still stands.
  expect(shown).toEqual({ ...message, content: '', created_date: '' });
});

it.each<[string, keyof typeof calls, object]>([
  [
    'a message of another conversation',
    'getMessages',
    { messages: [{ id: 'm2', conversation_id: 'c2' }] },
  ],
  ['a message twice', 'getMessages', { messages: [message, message] }],
  ['more messages, but no way to them', 'getConversationBootstrap', { hasMore: true }],
  ['somebody else’s messages', 'getMessages', { actor_context_id: 'w2' }],
])('refuses %s', (_fault, name, change) => {
  // The unchanged page has to pass first. Otherwise a row could be refused for some other reason
  // than the change it names.
  expect(() => read(name, page)).not.toThrow();
  expect(() => read(name, { ...page, ...change })).toThrow(
    expect.objectContaining({ status: 503 }),
  );
});
