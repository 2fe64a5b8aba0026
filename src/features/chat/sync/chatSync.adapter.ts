/*
 * Joins the reading of inbox and open conversation, the receipts and the change hints into one
 * frozen service. `syncChatState` settles the account first, reads both sides under it, asks for
 * the account again and only then builds the snapshot. The hints go through a channel created once
 * per adapter.
 */
import { contextHints, hintChannels } from '#backend/hintChannels.records.ts';
import { createRealtimeHintChannel, type HintClient } from '#backend/hintChannels.ts';
import { createOperations } from '#backend/operations.ts';
import { hasStatus } from '#core/data/refusals.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { createChatAdapter, requireAccount } from './chat.adapter.ts';
import type { ChatSnapshot, ConversationState } from './chat.records.ts';
import { receiptCalls } from './chatCalls.records.ts';

interface SyncRequest extends ProfileTarget {
  open_conversation_id?: string | null;
  expected_account_id?: string;
}

/**
 * Tests the shape only: the prefix and exactly 36 lowercase hex digits or hyphens, wherever the
 * hyphens stand.
 */
const topicForm = /^quillorant-chat:[0-9a-f-]{36}$/;

export const createChatHintChannel = (client: HintClient) =>
  createRealtimeHintChannel(client, {
    resolve: (options) => ({
      ...contextHints(hintChannels.chat, options),
      namesTopicOnly: true,
      acceptsTopic: (topic) => topicForm.test(topic),
    }),
  });

export function createChatSyncAdapter(client: HintClient) {
  const { getContextConversations, getConversationBootstrap } = createChatAdapter(client);
  const hints = createChatHintChannel(client);

  /** The whole inventory and the open conversation, read side by side. */
  async function syncChatState(request: SyncRequest): Promise<ChatSnapshot> {
    const { context_type, context_id, open_conversation_id: id } = request;
    const scope = { context_type, context_id };
    const guard = { expectedAccountId: await requireAccount(client, request.expected_account_id) };
    // Not awaited here, so that the open conversation is read at the same time; `readOpen` awaits
    // this same promise instead of asking twice.
    const listing = getContextConversations({ ...scope, include_archived: true }, guard);

    // A 403 for a conversation missing from the inventory gives null; for one that is listed it is
    // thrown, as is a 500 in either case.
    async function readOpen(id: string): Promise<ConversationState | null> {
      try {
        const state = await getConversationBootstrap({ ...scope, conversation_id: id }, guard);
        return { ...state, id, messages_window: 'latest' };
      } catch (error) {
        // An address that names somebody else's conversation must not close one's own inbox.
        const isForeign =
          hasStatus(400, 403, 404)(error) &&
          !(await listing).conversations.some((chat) => chat.id === id);
        if (isForeign) return null;
        throw error;
      }
    }

    // A missing, null or empty id reads no conversation. Any other failure of either read fails
    // the whole snapshot.
    const [inventory, open_conversation] = await Promise.all([listing, id ? readOpen(id) : null]);
    await requireAccount(client, guard.expectedAccountId);
    return {
      ...inventory,
      inventory_complete: true,
      open_conversation,
      server_time: null,
      fallback: false,
    };
  }

  return Object.freeze({
    ...createOperations(client, receiptCalls),
    getContextConversations,
    getConversationBootstrap,
    syncChatState,
    subscribeChatEvents: hints.subscribe,
    stopChatEvents: hints.stop,
  });
}
