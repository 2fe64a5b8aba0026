/*
 * Works out what may be done in an open conversation and runs its commands: sending, preferences,
 * hiding a message and receipts. They share one snapshot state: the sender and the preference
 * command report into it, receipts set a failure flag there, and conditionsOf reads it together
 * with the latest surroundings to allow or lock the next action. Once a command has gone through,
 * the runtime is asked to read the record again, and the screen changes with what that brings.
 * After dispose, replies that still arrive start no further re-read here.
 */
import { isRefusedRead } from '#core/data/refusals.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { draftKeysOf, forgetReplyTo } from '../composer/messageDraft.controller.ts';
import type { ConversationScope, ConversationState } from '../sync/chat.records.ts';
import type { ChatWindowRuntime } from '../sync/chatWindow.records.ts';
import {
  createConversationPreferenceCommand,
  type PreferenceState,
} from '../sync/preference.controller.ts';
import { type ChatSendState, createChatMessageSender } from '../sync/sender.controller.ts';
import { createChatReceiptController } from './receipts.controller.ts';

export interface CommandState {
  send: ChatSendState;
  preference: PreferenceState;
  hide: 'idle' | 'running' | 'failed';
  /** Which message that speaks of: once it is gone, nobody complains that it stayed. */
  hiddenId: string | null;
  /** The conversation is unavailable for as long as this is its latest record. */
  deniedAt: ConversationState | null;
  receiptsFailed: boolean;
}

export interface Surroundings {
  runtime: ChatWindowRuntime;
  isHistoryDenied: boolean;
}

/**
 * Free of side effects, so the hook and the commands reach the same answer from the same input.
 * `shown` accepts presentationReady in place of ready: a conversation can be on display before it
 * is live and may be acted on.
 */
export function conditionsOf({ runtime, isHistoryDenied }: Surroundings, state: CommandState) {
  const { snapshot, scope, ready, presentationReady } = runtime;
  const { send, preference, hide, deniedAt } = state;
  const matches = snapshot !== null && scope.isReady;
  // deniedAt is compared by identity, so a refusal ends as soon as another snapshot object
  // arrives. Without the null check, the starting state, where both can be null, would count as
  // denied.
  const unavailable =
    runtime.unavailable ||
    isHistoryDenied ||
    (preference.phase === 'error' && preference.denied) ||
    (snapshot !== null && snapshot === deniedAt);
  const verified = ready && matches;
  const live = verified && !unavailable;
  return {
    unavailable,
    verified,
    live,
    shown: (ready || presentationReady) && matches && !unavailable,
    canMessage: live && snapshot.can_message === true,
    /** Sending, filing and hiding go one at a time. */
    locked: send.held !== null || preference.phase !== 'idle' || hide === 'running',
  };
}

interface Options {
  chat: ConversationScope;
  /** As of the latest render. */
  current(): Surroundings;
  onHidden(messageId: string): void;
  onBack(): void;
}

/** Marked as unread by hand: there is no message left to read. */
export function isReminder({ isReadOnly, conversationSummary, snapshot }: ChatWindowRuntime) {
  if (isReadOnly || !conversationSummary?.hasUnread) return false;
  // The loaded messages must reach as far as the summary does. If they lag behind, the unread flag
  // may stand for a message that is still to load, and a count of 0 proves nothing.
  const isCurrent =
    snapshot?.messages.at(-1)?.created_date === conversationSummary.last_message_date;
  return isCurrent && snapshot?.currentParticipant?.unread_count === 0;
}

/** Everything that an open conversation writes. Nothing is optimistic: each ends with a re-read. */
export function createConversationCommands(first: ChatWindowRuntime, options: Options) {
  const { chat, current } = options;
  // Fixed for the life of these commands. What changes while the conversation is open has to be
  // read through current().
  const { accountId, conversationId, chatService: service } = first;
  const binding = { service, accountId, conversationId, scope: { ...chat, isReady: true } };
  const draftKeys = draftKeysOf(accountId, chat);
  const sender = createChatMessageSender({
    ...binding,
    // `now` and `preference` are declared further down, so this may run only once the setup below
    // is complete.
    canSend: (): boolean => now().canMessage && !preference.locked && !isHiding(),
    // The reason of a refusal may be one that the screen does not know yet, such as a removed connection.
    onSettled: () => reread(),
  });
  const state = createSnapshot<CommandState>({
    send: sender.getSnapshot(),
    preference: { phase: 'idle' },
    hide: 'idle',
    hiddenId: null,
    deniedAt: null,
    receiptsFailed: false,
  });
  const now = () => conditionsOf(current(), state.getSnapshot());
  const isHiding = () => state.getSnapshot().hide === 'running';
  const reread = () => current().runtime.onChanged();
  let isAlive = true;

  sender.subscribe(() => state.patch({ send: sender.getSnapshot() }));

  const preference = createConversationPreferenceCommand({
    ...binding,
    inbox: first.chatSyncService,
    // Rests on verified, not on live: after a denied preference or in an unavailable conversation
    // a preference command is still possible, unless the history itself was denied.
    canAct: () =>
      now().verified && !current().isHistoryDenied && !sender.getSnapshot().held && !isHiding(),
    getSnapshot: () => current().runtime.snapshot,
    onState(next) {
      state.patch({ preference: next });
      // The record may tell at once what became of it.
      if (next.phase === 'error') reread();
    },
    onConfirmed(action) {
      if (action === 'delete_for_me') options.onBack();
      reread();
    },
    onNews: reread,
  });

  const receipts = createChatReceiptController({
    service: first.chatSyncService,
    chat,
    accountId,
    onError: () => state.patch({ receiptsFailed: true }),
    onRecorded: () => state.patch({ receiptsFailed: false }),
    onChanged() {
      state.patch({ receiptsFailed: false });
      reread();
    },
  });

  // Does nothing unless the conversation is live and nothing else is locked. `hide` goes to
  // running, then to idle or failed; failed does not lock, so the same message can be tried again.
  async function hideMessage(message_id: string): Promise<void> {
    if (!now().live || now().locked) return;
    state.patch({ hide: 'running', hiddenId: message_id });
    try {
      // The time limit encloses sendSurely, so it covers the repeated attempts together and not
      // each one anew.
      await withWriteTimeout(() =>
        sendSurely(() =>
          service.deleteMessage({ ...chat, message_id }, { expectedAccountId: accountId }),
        ),
      );
      // Comes before the isAlive check: the message is gone even if the conversation was closed
      // meanwhile, and a kept draft must not go on answering it.
      forgetReplyTo(draftKeys, message_id);
      if (!isAlive) return;
      state.patch({ hide: 'idle' });
      options.onHidden(message_id);
      reread();
    } catch (error) {
      // A refusal marks the current snapshot, which makes the conversation unavailable, and a
      // re-read is left out. After other errors the deletion may have gone through all the same,
      // so the record is read again.
      const deniedAt = isRefusedRead(error) ? current().runtime.snapshot : null;
      state.patch({ hide: 'failed', deniedAt });
      if (!deniedAt && isAlive) reread();
    }
  }

  /** No receipt moves for it, so nothing else would take the mark away. */
  async function forgetReminder(): Promise<void> {
    const command = { ...chat, action: 'mark_read' as const };
    // A failure turns into null and goes no further: the mark stays, and nothing is reported.
    const sent = service.updatePreferences(command, { expectedAccountId: accountId });
    if ((await sent.catch(() => null)) && isAlive) reread();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    draftKeys,
    sender,
    preference,
    receipts,
    hideMessage,
    forgetReminder,
    async retrySending(): Promise<void> {
      if (tellOffline()) return;
      if ((await sender.retry()) === 'file lost') {
        toast.error('L’allegato non è rimasto su questo dispositivo: aggiungilo di nuovo.');
      }
    },
    retryReceipts() {
      // receipts.retry empties its list of failures, after which onRecorded has nothing to report.
      // The flag therefore has to be taken down here.
      if (state.getSnapshot().receiptsFailed) state.patch({ receiptsFailed: false });
      receipts.retry();
    },
    dispose() {
      // Set before the parts stop, so that a hide or a reminder still under way ends without
      // calling back into a closed conversation.
      isAlive = false;
      for (const part of [sender, preference, receipts]) part.stop();
    },
  });
}
export type ConversationCommands = ReturnType<typeof createConversationCommands>;
