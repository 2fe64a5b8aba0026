/*
 * Offers the typing calls together with a live channel that tells when somebody types in a
 * conversation. The scope drawn from a subscriber's options serves both as the request for the
 * channel and as the base of its events. `leaveLast` is shared by all subscriptions of one
 * adapter, which is how a new one ends the one before.
 */
import type { HintOptions, Unsubscribe } from '#backend/hintChannels.records.ts';
import { createRealtimeHintChannel, type HintClient } from '#backend/hintChannels.ts';
import { createOperations } from '#backend/operations.ts';
import type { ConversationScope } from './chat.records.ts';
import { type TypingEvent, typingCalls, typingScope } from './chatCalls.records.ts';

type Listening = HintOptions & ConversationScope;

const topicForm = /^quillorant-typing:[0-9a-f-]{36}:[0-9a-f-]{36}$/;

export function createChatTypingAdapter(client: HintClient) {
  let leaveLast: Unsubscribe | undefined;
  const channel = createRealtimeHintChannel<Listening>(client, {
    resolve(options) {
      const scope = typingScope(options);
      return {
        rpcName: 'get_chat_typing_channel',
        eventName: 'typing_changed',
        codes: 'TYPING',
        rpcPayload: scope,
        eventData: { type: 'typing_changed', ...scope, is_typing: false },
        key: [scope.conversation_id],
        acceptsTopic: (topic) => topicForm.test(topic),
        carriesState: true,
        // A payload without a real boolean gives null, and from others nothing but this one member
        // is taken over.
        projectPayload: ({ is_typing }) => (typeof is_typing === 'boolean' ? { is_typing } : null),
      };
    },
  });

  return Object.freeze({
    ...createOperations(client, typingCalls),
    /** One conversation at a time: another subscription ends this one. */
    subscribeTyping(callback: (event: TypingEvent) => void, options: Listening) {
      // Kept aside before joining. If `subscribe` throws, `leaveLast` is unchanged and the former
      // subscription goes on.
      const last = leaveLast;
      const leave = channel.subscribe((event) => {
        // An 'online' event carries no news of anybody typing, so the callback is not called for
        // it.
        if (event.reason !== 'online') callback(event as unknown as TypingEvent);
      }, options);
      leaveLast = leave;
      // Not before, since the same conversation can go on with its channel.
      last?.();
      return leave;
    },
    stop: channel.stop,
  });
}
