import { useEffect, useEffectEvent, useState } from 'react';
import { useCachedData } from '#core/hooks/useCachedData.ts';
import {
  type CachedConversation,
  type ConversationSummary,
  currentStateOf,
} from '#features/chat/sync/chat.records.ts';
import { chatQueryKeys } from '#features/chat/sync/chatCache.controller.ts';
import { useChatViewSession } from '#features/chat/sync/useChatViewSession.ts';
import type { MessagesPageRuntime } from './messages.records.ts';

const none: readonly ConversationSummary[] = [];

/** The inventory, and the conversation that the address names, as the last read left them. */
export function useShownChat(runtime: MessagesPageRuntime) {
  const { scope, navigation } = runtime;
  const { context_type: type, context_id: id } = scope;
  const requestedId = navigation.request?.conversationId ?? null;
  const view = useChatViewSession(runtime, requestedId);
  const listed = useCachedData<ConversationSummary[]>(chatQueryKeys.conversations(type, id));
  const cached = useCachedData<CachedConversation>(chatQueryKeys.state(requestedId, type, id));
  const conversations = (view.isShown && listed) || none;
  const summary = conversations.find((chat) => chat.id === requestedId);

  // One that was just begun is not in a kept inventory: only a read that asked for it can miss it.
  const isMissing = requestedId !== null && view.missingId === requestedId;
  // Once open it stays so while a hidden page has no inventory, or what was typed would be lost.
  const [openedId, setOpenedId] = useState<string | null>(null);
  const selectedId = !isMissing && (summary || openedId === requestedId) ? requestedId : null;
  // It was open and is in the inventory no more: its own deletion, here or on another device.
  const isDeleted = isMissing && openedId === requestedId;
  if (openedId !== selectedId && !isDeleted) setOpenedId(selectedId);
  const close = useEffectEvent(navigation.onClose);
  useEffect(() => {
    if (isDeleted) close();
  }, [isDeleted]);

  const isRefused = (isMissing && !isDeleted) || navigation.request?.blocked === true;
  // A switch of profile takes the other's conversation out of the address, which asks for none then.
  const isAsked = !navigation.isLeaving();
  const isWorking = ['connecting', 'loading', 'ready'].includes(view.phase) && !view.isReconnecting;
  return {
    view,
    conversations,
    summary,
    selectedId,
    snapshot: view.isShown ? currentStateOf(cached, selectedId, scope) : null,
    isRefused: isRefused && isAsked,
    /** What is not there yet is on its way. */
    isWorking,
    isOpening: requestedId !== null && !selectedId && !isRefused && isWorking,
  };
}
