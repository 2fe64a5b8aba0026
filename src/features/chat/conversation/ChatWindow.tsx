/*
 * Builds an open conversation and supplies what its messages need through two contexts.
 * `ChatWindow` derives a key and mounts `OpenWindow` under it; that one calls `useConversation`,
 * whose result feeds the message tools, the view, the feedback and the composer. The surroundings
 * and the reader are memoized, because a new context value renders all their consumers. The kept
 * reply and reference are read here, since both the message tools and the composer change them.
 */
import { useMemo, useState } from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { Button } from '#ui/commands/Button.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { MessagesIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { useForegroundReads } from '../actions/useSharedReference.ts';
import { noContext } from '../composer/messageDraft.controller.ts';
import { type ChatMessage, isSameRecord } from '../sync/chat.records.ts';
import type { ChatWindowProps } from '../sync/chatWindow.records.ts';
import { ChatWindowView } from './ChatWindowView.tsx';
import { ConversationComposer } from './ConversationComposer.tsx';
import { ConversationFeedback } from './ConversationFeedback.tsx';
import { ConversationHeader } from './ConversationHeader.tsx';
import { MessageSurroundingsContext, ReferenceReaderContext } from './MessageSurroundings.tsx';
import { useConversation } from './useConversation.ts';
import { usePostActivityCount } from './useLiveSignals.ts';
import { useMessageTools } from './useMessageTools.tsx';

/** One open conversation. Another person, profile or service starts afresh, but for what was written. */
export function ChatWindow(props: ChatWindowProps) {
  // A changed key makes React discard `OpenWindow` with its state and effects, so nothing of the
  // former conversation leaks into the next. Other changes in `runtime`, such as a new snapshot,
  // are absent from the key and only render it again.
  const { conversationId, actingKey, ...runtime } = props.runtime;
  const { chatService, chatSyncService, messageActionsService, postService } = runtime;
  const key = JSON.stringify([
    conversationId,
    actingKey,
    [chatService, chatSyncService, messageActionsService, postService].map(objectKey),
  ]);
  return <OpenWindow key={key} {...props} />;
}

/** The same object for as long as it says the same. */
function useSameRecord<T>(record: T): T {
  // Keeps the first of several equal records, so that a fresh literal at each render does not
  // count as a change in the memo below. `keep` during render is allowed because the comparison
  // stops it from repeating.
  const [kept, keep] = useState(record);
  if (isSameRecord(kept, record)) return kept;
  keep(record);
  return record;
}

function OpenWindow({ runtime, ...navigation }: ChatWindowProps) {
  const conversation = useConversation(runtime, navigation.onBack);
  const { binding, scope, history, live, isWatched, unavailable } = conversation;
  const { snapshot, chatService, postService, postWorkflow, jobService, isReadOnly } = runtime;
  const context = useKeptForm(conversation.commands.draftKeys.context, noContext);
  const canReply = conversation.canMessage && snapshot?.capabilities?.replies === true;
  // While `held` is not null an earlier message is still being sent. The mark tells
  // `settleContext` to keep this reply when that message is settled, instead of clearing it along
  // with the old context.
  function answer(replyTo: ChatMessage): void {
    const isForNext = conversation.commands.sender.getSnapshot().held !== null;
    context.change({ replyTo, isForNext });
  }
  const tools = useMessageTools(conversation, canReply ? answer : undefined);

  // The identity in the snapshot counts only while the conversation is shown; until then, or when
  // it has none, the summary names the other person.
  const party =
    (conversation.shown ? snapshot?.otherIdentity : null) ??
    runtime.conversationSummary?.otherIdentity;
  const { displayName, imageUrl, avatar_asset_id } = runtime.scope;
  // Online state and story are fixed to false, so that a change in either gives no new record and
  // does not render the messages again.
  const people = useSameRecord({
    me: { ...binding.chat, name: displayName ?? 'Tu', photo: imageUrl, avatar_asset_id },
    other: { ...party, is_online: false, has_active_story: false },
  });
  const calls = useStable({
    onReply: tools.onReply,
    onMenu: tools.onMenu,
    onReport: tools.onReport,
    onRetry: () => void conversation.commands.retrySending(),
    onOpenPost: (post: { id: string }) => runtime.onOpenPost?.(post),
  });
  // Everything used inside must also stand in the dependencies, or messages would go on with an
  // old service or permission.
  const surroundings = useMemo(
    () => ({
      ...people,
      ...calls,
      postService,
      postWorkflow,
      jobService,
      live,
      canReply,
      isReadOnly,
      privateMedia: { ...binding, service: chatService, ready: isWatched },
    }),
    [
      people,
      calls,
      binding,
      chatService,
      postService,
      postWorkflow,
      jobService,
      live,
      canReply,
      isReadOnly,
      isWatched,
    ],
  );

  const isForeground = useForegroundReads() && isWatched;
  // `flatMap` drops messages without a post, since an empty array adds nothing: `a`, null, `b`
  // gives `a`, `b`.
  const posts = history.messages.flatMap(({ shared_post_id }) => shared_post_id ?? []);
  const epoch = usePostActivityCount(conversation, posts, isWatched);
  // A new `epoch` gives the readers of this context a new value even when scope and readiness stay
  // the same.
  const reader = useMemo(
    () => ({ scope, ready: isForeground, epoch }),
    [scope, isForeground, epoch],
  );

  return (
    <MessageSurroundingsContext value={surroundings}>
      <ReferenceReaderContext value={reader}>
        {unavailable && <UnavailableConversation {...navigation} />}
        {/* Mounted also then, so that what was typed is still there when the conversation is back. */}
        <ChatWindowView {...navigation} {...{ conversation, tools, party }}>
          <ConversationFeedback conversation={conversation} actionFailed={tools.hasFailed} />
          <ConversationComposer {...{ conversation, isForeground, context }} />
        </ChatWindowView>
        {tools.overlays}
      </ReferenceReaderContext>
    </MessageSurroundingsContext>
  );
}

/**
 * Stands in for the view, which hides itself by the same `unavailable` flag. It has its own
 * header, so that the way back remains.
 */
function UnavailableConversation({ backLabel, onBack }: Omit<ChatWindowProps, 'runtime'>) {
  return (
    <section className="flex size-full flex-col">
      <ConversationHeader {...{ backLabel, onBack }}>
        <h2 className="text-base font-semibold">Conversazione</h2>
      </ConversationHeader>
      <div role="alert" className="my-auto">
        <Empty
          icon={MessagesIcon}
          title="Conversazione non disponibile"
          text="Questo collegamento non è disponibile nel profilo attivo. La notifica può riferirsi a una conversazione precedente."
          action={<Button onClick={onBack}>{backLabel}</Button>}
        />
      </div>
    </section>
  );
}
