/*
 * Turns live hints about an open conversation into React state: a flag that says the other party
 * is typing, and a counter that tells its reader to look at posts again. Both hooks build a hint
 * subscription inside an effect, join it there and leave it in the cleanup. Where they replace a
 * callback of `watch`, they call the original first, so that the subscription still learns of it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { concernsPost, type RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { actingAs } from '#core/identity/actingScope.ts';
import type { Conversation } from './useConversation.ts';

/**
 * In milliseconds, counted from the latest typing event and not from the first.
 */
const typingLasts = 1400;

/** Whether the other party is typing. */
export function useOtherTyping({ runtime, binding, isWatched, canMessage }: Conversation): boolean {
  const { chatService } = runtime;
  const [isTyping, setTyping] = useState(false);
  const isListening = isWatched && canMessage;
  useEffect(() => {
    if (!isListening) return;
    const { chat, accountId } = binding;
    let timer: ReturnType<typeof setTimeout> | undefined;
    function show(typing: boolean): void {
      // A repeated event restarts the countdown: with events at 0 and 1000 ms the sign goes out at
      // 2400 ms, not at 1400.
      clearTimeout(timer);
      setTyping(typing);
      if (typing) timer = setTimeout(clear, typingLasts);
    }
    const clear = () => show(false);
    const channel = createHintSubscription((_onHint, watch) => {
      const { unsubscribe } = chatService.subscribeTyping(
        chat,
        (event) => event.conversation_id === chat.conversation_id && show(event.is_typing),
        {
          ...watch,
          expectedAccountId: accountId,
          onError: clear,
          onClose(reason) {
            watch.onClose(reason);
            clear();
          },
        },
      );
      return unsubscribe;
    }, clear);
    channel.join();
    return () => {
      // Clearing also cancels a pending timer, which would otherwise fire after this effect run
      // has ended.
      channel.leave();
      clear();
    };
  }, [chatService, binding, isListening]);
  // The state may still be true in the render where listening stops, since the cleanup runs later.
  return isListening && isTyping;
}

/** Rises whenever one of these posts may have changed, for as long as `isWanted`. */
export function usePostActivityCount(
  { runtime, scope }: Conversation,
  postIds: readonly string[],
  isWanted: boolean,
): number {
  const subscribe = runtime.postService?.subscribePostActivityEvents;
  const [count, setCount] = useState(0);
  // Reads the post ids of the latest render, so a longer list needs no new subscription. A hint
  // with a reason counts whatever its domain.
  const concerns = useEffectEvent(
    (hint: RealtimeHintEvent) =>
      hint.reason ||
      (hint.domain === 'post_activity' && postIds.some((id) => concernsPost(hint, { id }))),
  );
  const isListened = isWanted && postIds.length > 0;
  useEffect(() => {
    if (!isListened || !subscribe) return;
    // Keeps a callback that arrives during or after `leave` from raising the count.
    let isListening = true;
    const raise = () => isListening && setCount((before) => before + 1);
    const hear = (hint: RealtimeHintEvent) => concerns(hint) && raise();
    const channel = createHintSubscription(
      (_onHint, watch) =>
        subscribe(hear, {
          ...actingAs(scope),
          onError: raise,
          // Changes may go unheard while the channel is down, so an error, a close and a return
          // each count as a possible change.
          onClose(reason) {
            watch.onClose(reason);
            raise();
          },
          onBack() {
            watch.onBack();
            raise();
          },
        }),
      () => {},
    );
    channel.join();
    return () => {
      isListening = false;
      channel.leave();
    };
  }, [subscribe, scope, isListened]);
  return count;
}
