/*
 * Describes the chat's backend calls as data: how a command becomes a request, and which reply
 * counts as its confirmation. Small parts read the command, bring alternative member names down to
 * one, refuse what is incomplete and add a fixed action; `procedure` and `media` join them into a
 * request. `requireChatScope` works in both directions: the parts build the scope with it, and the
 * reply tests read the same scope from the command again to compare. Receipts and typing have
 * tables of their own, apart from the general calls and the single steps.
 */
import { call, echoes } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import {
  always,
  edge,
  needed,
  notMigrated,
  type Part,
  part,
  rpc,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { characters, integer, oneOf, text, uuidString } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ChatMediaKind } from './attachment.records.ts';
import {
  chatMessagePage,
  type ConversationScope,
  conversationBootstrap,
  conversationPage,
  echoesActor,
  historyPageSize,
} from './chat.records.ts';
import * as replies from './replies.records.ts';

export const maxMessageLength = 5000;

/** Made once for what a person wants to send, and sent again unchanged until it is confirmed. */
export interface ChatSendCommand extends ConversationScope {
  content: string;
  /**
   * `postMessage` accepts a confirmation only if the message carries this same value, so it must
   * not change between attempts.
   */
  client_id: string;
  media_file?: Blob;
  /**
   * Not among the members that `postMessage` passes on. It serves the check of the answer: the
   * confirmed message must have this kind and an asset id.
   */
  media_type?: ChatMediaKind;
  media_asset_id?: string;
  /**
   * The confirmation is held only to `has_reply`, not to this id, while a shared post must come
   * back with its own id.
   */
  reply_to_id?: string;
  shared_post_id?: string;
}

export interface ReceiptCommand extends ConversationScope {
  last_message_id: string;
  mode?: 'read' | 'delivered';
}

interface ReportCommand extends ProfileTarget {
  conversation_id?: string;
  content_type: 'message';
  content_id: string;
  reason?: replies.ChatReportReason;
  details?: string;
}

type History = ConversationScope & { limit?: number; before?: string };
/**
 * If both are there, `id` wins and `request_id` is left out of the request.
 */
type Asset = ConversationScope & ({ id: string } | { request_id: string });
type Opening = ProfileTarget & { target_context_type: ContextType; target_context_id: string };

/** Callers may have several names for the same member: the first that is given counts. */
const firstOf = (command: PlainRecord, ...names: string[]) =>
  names.map((name) => command[name]).find((value) => value !== undefined && value !== null);
/**
 * Blank text does not count as a name, but the value itself is passed on untrimmed.
 */
const isNamed = (value: unknown): value is string => typeof value === 'string' && !!value.trim();

/**
 * Finds who acts, and in which conversation, or throws a 400 with `code`. The order of `owners` is
 * the order of precedence: by default `context_type` comes before `actor_context_type`, and that
 * before `author_context_type`. An empty string counts as given, so `context_id: ''` ends the
 * search and is refused even if `actor_context_id` is filled.
 */
export function requireChatScope(
  command: object,
  needsConversation = true,
  { code = 'CHAT_CONTEXT_REQUIRED', owners = ['', 'actor_', 'author_'] } = {},
): ProfileTarget & { conversation_id?: string } {
  const given = (...names: string[]) => firstOf(command as PlainRecord, ...names);
  const context_type = given(...owners.map((owner) => `${owner}context_type`));
  const context_id = given(...owners.map((owner) => `${owner}context_id`));
  if (!isContextType(context_type) || !isNamed(context_id)) throw createBackendError(400, code);
  // Leaves out a conversation that the command does name, so parts built on this carry the acting
  // context alone.
  if (!needsConversation) return { context_type, context_id };
  const conversation_id = given('conversation_id', 'conversationId');
  if (!isNamed(conversation_id)) throw createBackendError(400, code);
  return { context_type, context_id, conversation_id };
}

const reads = (read: (command: PlainRecord) => object) => part([], read);
const inScope = reads((command) => requireChatScope(command, false));
const inConversation = reads((command) => requireChatScope(command));
/**
 * Sends a member under one name, whichever the caller used: `renamed('before', 'before_date')`
 * turns `{ before_date: x }` into `{ before: x }`. If neither is given the value is undefined;
 * nothing is refused here.
 */
const renamed = (name: string, ...others: string[]) =>
  reads((command) => ({ [name]: firstOf(command, name, ...others) }));
/**
 * The return type `never` lets it stand as a branch of an expression, as in `publishTyping`,
 * without widening the type of the result.
 */
const refuse = (status: number, code: string): never => {
  throw createBackendError(status, code);
};

const lenient = { members: 'any' } as const;
const procedure = (name: string, ...parts: Part[]) =>
  rpc(name, 'CHAT_CONTEXT_REQUIRED', parts, lenient);
const media = (action: string, ...parts: Part[]) =>
  edge('chat-media', 'CHAT_CONTEXT_REQUIRED', [...parts, always({ action })], lenient);

/**
 * Only a missing or null limit gets the default; 0 stays 0. `isAskedWindow` falls back to the same
 * number, so both must change together.
 */
const pageSize = reads(({ limit }) => ({ limit: limit ?? historyPageSize }));
const history = (action: string) =>
  procedure(
    'manage_chat_messages',
    inConversation,
    always({ action }),
    pageSize,
    renamed('before', 'before_date'),
  );
const asset = reads(({ id, request_id }) => (id ? { id } : { request_id }));
const reports = (action: string, ...parts: Part[]) =>
  procedure('manage_chat_reports', always({ action }), ...parts);
/**
 * The member's name is a parameter because the media call has the id in `report_id`, the other
 * report calls in `id`.
 */
const reportId = (name: string) => needed(name, uuidString, 'INVALID_REPORT_ID');

/**
 * Used to build a report and again to test its confirmation, so both sides pick the same id when a
 * command has several names for it.
 */
const namedMessage = (command: object) =>
  firstOf(command as PlainRecord, 'content_id', 'message_id', 'messageId');

/**
 * Checks a whole report before it is sent. The conversation is optional, so the scope is read
 * without one. A missing reason becomes 'other' and missing details become an empty text, which
 * passes because their lower bound is 0; a content id needs 1 to 120 characters.
 */
const report = reads((command) => {
  // Comes before the scope check: another content type gets the 501 even if the context is missing
  // too.
  if (command.content_type !== 'message') refuse(501, 'CHAT_REPORT_TYPE_NOT_SUPPORTED');
  const scope = requireChatScope(command, false, { owners: ['', 'reporter_', 'actor_'] });
  const content_id = namedMessage(command);
  const [reason, details] = [command.reason ?? 'other', command.details ?? ''];
  const isValid =
    text(1, 120)(content_id) &&
    characters(0, 1000)(details) &&
    oneOf(...replies.chatReportReasons)(reason);
  if (!isValid) refuse(400, 'INVALID_CHAT_REPORT');
  // An empty id is treated like a missing one.
  const conversation_id = command.conversation_id || undefined;
  return { ...scope, content_type: 'message', content_id, reason, details, conversation_id };
});

/**
 * A receipt needs an explicit message to reach up to; none is assumed. A missing scope, a blank
 * message id and an unknown mode all end in the same code, so callers have one refusal to handle.
 */
const receipt = reads((command) => {
  const code = 'EXPLICIT_RECEIPT_CURSOR_REQUIRED';
  const scope = requireChatScope(command, true, { code, owners: ['', 'actor_'] });
  const message_id = firstOf(command, 'last_message_id', 'lastMessageId', 'message_id');
  const mode = firstOf(command, 'mode', 'action') ?? 'read';
  if (!isNamed(message_id) || !replies.receiptMode(mode)) refuse(400, code);
  return { ...scope, message_id, mode };
});

/**
 * A page may be shorter than asked for, but not longer: with a limit of 20, 21 messages fail. One
 * message of another conversation spoils the whole page; an empty page passes.
 */
function isAskedWindow(page: { messages: { conversation_id: string }[] }, command: History) {
  const { conversation_id } = requireChatScope(command);
  return (
    page.messages.length <= (command.limit ?? historyPageSize) &&
    page.messages.every((message) => message.conversation_id === conversation_id)
  );
}
/**
 * Goes through `requireChatScope` first, so a command that says `actor_context_id` is compared as
 * well as one that says `context_id`.
 */
const isForActor = (reply: Parameters<typeof echoesActor>[0], command: object) =>
  echoesActor(reply, requireChatScope(command, false));
const isAboutConversation = (reply: { conversation_id: string }, command: object) =>
  reply.conversation_id === requireChatScope(command).conversation_id;

/**
 * In each entry the shape of the reply is named first, then the `where` tests tie it to the
 * command, so that a well-formed answer about another actor, conversation or message does not
 * count. Opening a conversation tests the actor only if the reply names one. Hiding a message
 * compares context, conversation and message id.
 */
export const chatCalls = {
  getMessages: call<History>(history('list'))
    .replies(chatMessagePage, 'INVALID_HISTORY_PAGE')
    .where(isForActor)
    .where(isAskedWindow),
  getConversationBootstrap: call<History>(history('bootstrap'))
    .replies(conversationBootstrap, 'INVALID_CHAT_SNAPSHOT')
    .where(isForActor)
    .where(isAskedWindow),
  getMediaUrl: call<Asset>(media('get_url', inConversation, asset)).replies(
    replies.mediaAddress,
    'INVALID_CHAT_MEDIA_RESPONSE',
  ),
  discardMediaDraft: call<Asset>(media('delete', inConversation, asset)).replies(
    replies.doneReply,
    'INVALID_CHAT_MEDIA_RESPONSE',
  ),
  updatePreferences: call<ConversationScope & { action: replies.PreferenceAction }>(
    procedure('manage_chat_preferences', inConversation, passed('action')),
  )
    .replies(replies.preferenceReply, 'INVALID_PREFERENCE_CONFIRMATION')
    .where(isForActor)
    .where(isAboutConversation)
    .where(echoes('action')),
  deleteChatMessage: call<ConversationScope & { message_id: string }>(
    procedure(
      'manage_chat_preferences',
      inConversation,
      always({ action: 'hide_message' }),
      renamed('message_id', 'messageId'),
    ),
  )
    .replies(replies.hiddenReply, 'INVALID_HIDE_CONFIRMATION')
    .where(isAboutConversation)
    .where((reply, command) =>
      echoes('context_type', 'context_id')(reply, requireChatScope(command)),
    )
    .where((reply, command) => reply.hidden_message_id === namedMessage(command)),
  openContextConversation: call<Opening>(
    procedure(
      'manage_chat_conversations',
      inScope,
      always({ action: 'open' }),
      renamed('target_context_type', 'receiver_context_type'),
      renamed('target_context_id', 'receiver_context_id'),
    ),
  )
    .replies(replies.openedReply, 'INVALID_CHAT_OPEN_CONFIRMATION')
    .where((reply, command) => !reply.actor_context_id || isForActor(reply, command)),
  reportContent: call<ReportCommand>(procedure('report_chat_message', report))
    .replies(replies.reportedReply, 'INVALID_REPORT_CONFIRMATION')
    .where((reply, command) => reply.content_id === namedMessage(command)),
  listReports: call<{ limit?: number; cursor?: object | null }>(
    reports('list', pageSize, passed('cursor')),
  ).replies(replies.reportsPage, 'INVALID_CHAT_REPORTS'),
  getReport: call<{ id: string }>(reports('get', reportId('id'))).replies(
    replies.reportReply,
    'INVALID_CHAT_REPORTS',
  ),
  reviewReport: call<{ id: string; status: 'reviewed' | 'dismissed'; expected_revision: number }>(
    reports(
      'review',
      reportId('id'),
      needed('status', oneOf('reviewed', 'dismissed'), 'INVALID_REPORT_REVIEW'),
      needed('expected_revision', integer(1, 999_999_999), 'INVALID_REPORT_REVIEW'),
    ),
  ).replies(replies.reportReply, 'INVALID_CHAT_REPORTS'),
  getReportMediaUrl: call<{ report_id: string }>(
    media('get_report_url', reportId('report_id')),
  ).replies(replies.mediaAddress, 'INVALID_CHAT_MEDIA_RESPONSE'),
  ...notMigrated(['startConversation', 'repairChatDataV1'], () => 'CHAT_CAPABILITY_NOT_MIGRATED'),
};

/** Single steps of operations that take several. */
export const chatSteps = {
  postMessage: call<Omit<ChatSendCommand, 'media_file'>>(
    procedure(
      'manage_chat_messages',
      inConversation,
      always({ action: 'send' }),
      passed('content', 'client_id', 'media_asset_id', 'reply_to_id', 'shared_post_id'),
    ),
  )
    .replies(replies.sentReply, 'INVALID_CHAT_CONFIRMATION')
    .where(
      ({ message }, sent) =>
        echoes('conversation_id', 'client_id', 'content')(message, sent) &&
        (!sent.reply_to_id || message.has_reply === true) &&
        (!sent.shared_post_id || message.shared_post_id === sent.shared_post_id) &&
        (!sent.media_type || (message.media_type === sent.media_type && !!message.media_asset_id)),
    ),
  listConversations: call<ProfileTarget & { before?: string; include_archived: boolean }>(
    procedure(
      'manage_chat_conversations',
      inScope,
      always({ action: 'list', limit: 100 }),
      passed('before', 'include_archived'),
    ),
  )
    .replies(conversationPage, 'INVALID_CONVERSATION_PAGE')
    .where(echoesActor, 'INVALID_CHAT_SNAPSHOT'),
};

/**
 * The mode is compared after the same default that `receipt` applies: a command without `mode` or
 * `action` was sent as 'read', and an answer of 'delivered' does not confirm it.
 */
export const receiptCalls = {
  markConversationSeen: call<ReceiptCommand>(procedure('advance_chat_receipt', receipt))
    .replies(replies.receiptReply, 'INVALID_RECEIPT_CONFIRMATION')
    .where(isAboutConversation)
    .where(
      (reply, command) => reply.mode === (firstOf({ ...command }, 'mode', 'action') ?? 'read'),
    ),
};

/**
 * Only a real boolean goes out; 0, 'false' or a missing value is refused with a 400. The content
 * of the reply is not used.
 */
export const typingCalls = {
  publishTyping: call<ConversationScope & { is_typing: boolean }>(
    procedure(
      'publish_chat_typing',
      reads(({ is_typing }) =>
        typeof is_typing === 'boolean' ? { is_typing } : refuse(400, 'TYPING_STATE_REQUIRED'),
      ),
      reads(typingScope),
    ),
  ).readsWith(() => undefined),
};

/**
 * Must stay a function declaration: `typingCalls` uses it above while the module loads, where a
 * `const` would not be initialised yet. Both ids are trimmed, so ' 42 ' and '42' give the same
 * scope.
 */
export function typingScope(command: object): ConversationScope {
  const { context_type, context_id, conversation_id } = requireChatScope(command);
  // The assertion holds because `requireChatScope` throws without a conversation unless told
  // otherwise.
  return { context_type, context_id: context_id.trim(), conversation_id: conversation_id!.trim() };
}

export interface TypingEvent extends ConversationScope {
  type: 'typing_changed';
  is_typing: boolean;
  /** The channel joined again after a loss: whatever was shown is out of date. */
  reason?: 'reconnected';
}

export interface TypingOptions {
  signal?: AbortSignal;
  expectedAccountId?: string;
  onError?(error: unknown): void;
  onClose?(reason?: unknown): void;
  onBack?(): void;
}

export interface TypingSubscription {
  ready: Promise<unknown>;
  unsubscribe(): void;
}
