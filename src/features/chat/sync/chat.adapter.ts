import type { CallGuard } from '#backend/call.records.ts';
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import type { HintClient } from '#backend/hintChannels.ts';
import { createOperations } from '#backend/operations.ts';
import { findSession } from '#backend/session.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, text } from '#core/data/exact.ts';
import { isUuidString } from '#core/data/guards.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { attachmentKind, isChatAttachment } from './attachment.records.ts';
import {
  compareConversations,
  type ConversationPage,
  type ConversationScope,
  type ConversationSummary,
} from './chat.records.ts';
import {
  type ChatSendCommand,
  chatCalls,
  chatSteps,
  requireChatScope,
} from './chatCalls.records.ts';
import { uploadReply } from './replies.records.ts';
import { createChatTypingAdapter } from './typing.adapter.ts';

interface OlderSend {
  client_key?: string;
  media_url?: string;
  media_private_uri?: string;
}
type Inventory = ProfileTarget & { include_archived?: boolean; includeArchived?: boolean };

/** The signed-in account, which must be the expected one where there is one. */
export async function requireAccount(client: CallableClient, expected?: string): Promise<string> {
  const accountId = (await findSession(client.auth))?.user.id;
  if (!accountId) throw createBackendError(401, 'SESSION_REQUIRED');
  if (expected && expected !== accountId) throw createBackendError(409, 'ACCOUNT_CHANGED');
  return accountId;
}

function checkSendable(command: ChatSendCommand & OlderSend): void {
  const { media_url, media_private_uri, media_type, reply_to_id, shared_post_id } = command;
  const isOlder =
    command instanceof FormData ||
    Boolean(media_url || media_private_uri) ||
    (media_type && !['image', 'audio'].includes(media_type));
  if (isOlder) throw createBackendError(501, 'CHAT_CAPABILITY_NOT_MIGRATED');
  const isBroken =
    (reply_to_id && !text(1, 120)(reply_to_id)) ||
    (shared_post_id && !isUuidString(shared_post_id));
  if (isBroken) throw createBackendError(400, 'INVALID_CHAT_REFERENCE');
}

export function createChatAdapter(client: HintClient) {
  const caller = createBackendCaller(client);
  const steps = createOperations(client, chatSteps);
  const typing = createChatTypingAdapter(client);

  /** The upload has the message's id, so a retry finds the file that is already stored. */
  async function upload(
    scope: ConversationScope,
    requestId: string,
    file: Blob,
    guard?: CallGuard,
  ) {
    const form = new FormData();
    const fields = { ...scope, action: 'save', request_id: requestId };
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    form.append('file', file, attachmentKind(file.type));
    const { data } = await caller.edge('chat-media', form, guard);
    return checkReply(uploadReply, data, 'CHAT_UPLOAD_UNCERTAIN').item.id;
  }

  /** Resolves only when the reply echoes the command. */
  async function sendMessage(command: ChatSendCommand & OlderSend, guard?: CallGuard) {
    checkSendable(command);
    const scope = requireChatScope(command) as ConversationScope;
    const { content, media_file: file } = command;
    const client_id = command.client_id ?? command.client_key;
    let { media_type, media_asset_id } = command;
    if (file) {
      const kind = attachmentKind(file.type);
      const fits = isChatAttachment(file) && (media_type ?? kind) === kind;
      if (!fits || !isUuidString(client_id) || media_asset_id) {
        throw createBackendError(400, 'INVALID_CHAT_ATTACHMENT');
      }
      media_type = kind;
      media_asset_id = await upload(scope, client_id, file, guard);
    } else if (media_type && !media_asset_id) {
      throw createBackendError(400, 'CHAT_ATTACHMENT_REQUIRED');
    }
    const references = {
      media_asset_id: media_asset_id || undefined,
      reply_to_id: command.reply_to_id || undefined,
      shared_post_id: command.shared_post_id || undefined,
    };
    return steps.postMessage({ ...scope, content, client_id, media_type, ...references }, guard);
  }

  /** Every page, under one account: pages of two accounts are never merged. */
  async function getContextConversations(
    command: Inventory,
    guard: CallGuard = {},
  ): Promise<ConversationPage> {
    guard.assertCurrent?.();
    const scope = requireChatScope(command, false);
    const include_archived = command.include_archived ?? command.includeArchived ?? false;
    const expectedAccountId = await requireAccount(client, guard.expectedAccountId);
    const found = new Map<string, ConversationSummary>();
    const cursors = new Set<string>();
    for (let before: string | undefined; ; ) {
      const page = await steps.listConversations(
        { ...scope, before, include_archived },
        { ...guard, expectedAccountId },
      );
      for (const chat of page.conversations) found.set(chat.id, chat);
      if (!page.hasMore) {
        const conversations = [...found.values()].sort(compareConversations);
        return { ...page, conversations, hasMore: false, nextCursor: null };
      }
      if (!page.nextCursor || cursors.has(page.nextCursor)) {
        throw createBackendError(503, 'INVALID_CONVERSATION_CURSOR');
      }
      before = page.nextCursor;
      cursors.add(before);
    }
  }

  return Object.freeze({
    ...createOperations(client, chatCalls),
    sendMessage,
    sendChatMessage: sendMessage,
    getContextConversations,
    publishTyping: typing.publishTyping,
    subscribeTyping: typing.subscribeTyping,
    stopTyping: typing.stop,
  });
}
