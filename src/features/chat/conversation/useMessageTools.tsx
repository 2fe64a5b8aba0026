/*
 * Holds what is open for one message of a conversation and builds the overlays for it, along with
 * the callbacks that open them. A bubble calls `onMenu`, the menu takes its commands from
 * `commandsOf`, and those commands report back through the `on` callbacks, which set the state for
 * the info sheet, the forward dialog or the failure. The pinned panel takes another way in, since
 * its message may not be loaded: it is read from the service first. Rights can go while something
 * is open, so each render checks them again.
 */
import { useState } from 'react';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { messageDeletionQuestion } from '../actions/deletion.records.ts';
import { ForwardMessageDialog } from '../actions/ForwardMessageDialog.tsx';
import type { MessageMarks, MessageReceiptTimes } from '../actions/messageActions.records.ts';
import {
  guardOf,
  type MessageCommands,
  type WishedMark,
} from '../actions/messageCommands.controller.ts';
import { MessageInfoView } from '../actions/MessageInfoView.tsx';
import { MessageReportDialog } from '../actions/MessageReportDialog.tsx';
import { PinnedMessagesPanel } from '../actions/PinnedMessagesPanel.tsx';
import { withoutAddress } from '../actions/sharedJob.records.ts';
import { useMessageActionCommands } from '../actions/useMessageActionCommands.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { MessageActionsMenu } from './MessageActionsMenu.tsx';
import { MessageBubble } from './MessageBubble.tsx';
import type { Conversation } from './useConversation.ts';

/**
 * One state serves two ways in: `showInfo` sets the times alone, while a message from the pinned
 * panel also brings its marks and its content, which the sheet shows above the times.
 */
interface Info {
  info: MessageReceiptTimes;
  /** Of a pinned message, which may lie far before those that are loaded. */
  pinned?: MessageMarks & { message: ChatMessage };
}

/** What opens for a single message: its menu, its times, forwarding and reporting it. */
export function useMessageTools(
  conversation: Conversation,
  onReply: ((message: ChatMessage) => void) | undefined,
) {
  const { runtime, binding, commands, history, canAct, canAnswer, live } = conversation;
  const { messageActionsService: service, chatService } = runtime;
  const [menu, setMenu] = useState<ChatMessage | null>(null);
  /** It was opened while a message was on its way. Its entries stay where they are when that ends. */
  const [isShort, setShort] = useState(false);
  const [info, setInfo] = useState<Info | null>(null);
  const [forwarded, setForwarded] = useState<string | null>(null);
  // Closing sets `open` to false and keeps the id, so the dialog stays mounted. A report on
  // another message changes the key and starts a fresh one.
  const [report, setReport] = useState<{ messageId: string; open: boolean } | null>(null);
  // An empty object is a failure without a wish, such as a pinned message that could not be read.
  // It stays until the next command begins.
  const [failure, setFailure] = useState<{ wish?: WishedMark | undefined } | null>(null);
  // Setting state while rendering makes React render again before the children do, so no menu
  // appears with rights that are gone. The condition is false on the next pass, which ends the
  // loop. A short menu needs `canAnswer`, a full one `canAct`.
  if (menu && !(isShort ? canAnswer : canAct)) setMenu(null);
  if (!canAct && info) setInfo(null);

  // A function, because `isInteractive` has to be asked at the moment of the tap and not at the
  // last render.
  const mayAnswer = () => canAnswer && runtime.isInteractive();

  function reply(message: ChatMessage): void {
    if (!mayAnswer()) return;
    setInfo(null);
    onReply?.(message);
  }

  async function hide(messageId: string): Promise<void> {
    if (tellOffline()) return;
    const question = messageDeletionQuestion(runtime.scope);
    // Without a question for this scope the message is hidden at once. Otherwise a refusal ends
    // here and nothing is sent.
    if (!question || (await confirm(question))) await commands.hideMessage(messageId);
  }

  const actions = useMessageActionCommands({
    service,
    binding,
    messages: history.messages,
    ready: canAct,
    isReadOnly: runtime.isReadOnly,
    on: {
      reply: onReply && reply,
      hide,
      copy: (text) => navigator.clipboard.writeText(text),
      forward: setForwarded,
      // Replaces the whole state, so the marks of a pinned message opened earlier do not linger
      // beside the times of another.
      showInfo: (times) => setInfo({ info: times }),
      begun: () => setFailure(null),
      failed: (wish) => setFailure({ wish }),
    },
  });
  const { wish } = failure ?? {};
  // A failed mark may still arrive, by a retry or a reload. Once the marks show the wished value,
  // the failure is withdrawn: a wish of true for message m1 ends when that mark of m1 reads true.
  if (wish && actions.marks?.get(wish.messageId)?.[wish.name]?.value === wish.value) {
    setFailure(null);
  }
  // Another device may have marked a message: its hint brings a re-read, which has no marks.
  useOnChange(runtime.snapshot, actions.reload);

  /** It has no place in the backend yet. */
  const unsentCommands = ({ id, content }: ChatMessage): MessageCommands => ({
    copy: { label: 'Copia', run: () => navigator.clipboard.writeText(content) },
    delete: { label: 'Non inviare', run: async () => commands.sender.drop(id) },
  });

  /** Read again after a change of its marks, it stays closed if it was closed meanwhile. */
  async function openPinnedMessage({ id }: ChatMessage, isReread = false): Promise<void> {
    // A rejected read and an absent service both leave `pinned` empty and end as a failure without
    // a wish.
    const command = { ...binding.chat, message_id: id };
    const pinned = await service
      ?.getMessageInfo(command, guardOf(binding, 'RETIRED'))
      .catch(() => null);
    // The binding may have changed during the read, and its answer must not open over what
    // replaced it.
    if (!binding.isCurrent()) return;
    // The updater sees the state as it is now: a re-read that finds the sheet closed leaves it
    // closed, while a first read opens it.
    if (pinned) setInfo((open) => (isReread && !open ? open : { info: pinned.info, pinned }));
    else setFailure({});
  }

  // The marks that came with the pinned message apply only if the menu is for that same message.
  // With the sheet on p1 and the menu on m7 this is undefined, and the commands for m7 get no
  // marks from here.
  const known = info?.pinned?.message_id === menu?.id ? info?.pinned : undefined;
  // The order matters: an optimistic message gets its two own commands even in a short menu, since
  // the others need a message that the backend knows.
  function commandsOf(message: ChatMessage): MessageCommands {
    if (message.optimistic) return unsentCommands(message);
    if (isShort) return actions.getLocalCommands(message, mayAnswer);
    // Only a message from the pinned sheet is read again after a change, because its marks are a
    // copy held in `info`.
    const readAgain = () => known && void openPinnedMessage(message, true);
    return actions.getMessageCommands(message, known, readAgain);
  }
  const overlays = (
    <>
      {info && (
        <Sheet title="Info messaggio" onClose={() => setInfo(null)}>
          {info.pinned && (
            <div className="mb-3">
              <MessageBubble message={info.pinned.message} />
            </div>
          )}
          <MessageInfoView receipts={info.info} />
        </Sheet>
      )}
      {menu && (
        <MessageActionsMenu
          commands={commandsOf(menu)}
          quote={withoutAddress(menu.content)}
          onClose={() => setMenu(null)}
        />
      )}
      {forwarded && service && (
        <ForwardMessageDialog
          key={forwarded}
          messageId={forwarded}
          conversations={runtime.conversations}
          sourceActions={service}
          sourceChat={chatService}
          targetSync={runtime.chatSyncService}
          binding={binding}
          hidden={!canAct}
          onClose={() => setForwarded(null)}
        />
      )}
      {report && (
        <MessageReportDialog
          key={report.messageId}
          {...report}
          service={chatService}
          binding={binding}
          ready={live}
          onClose={() => setReport({ ...report, open: false })}
        />
      )}
    </>
  );

  return {
    overlays,
    marks: actions.marks,
    hasFailed: failure !== null || actions.error,
    pinnedMessages: service && canAct && (
      <PinnedMessagesPanel
        {...{ service, binding }}
        onOpenMessage={(message) => void openPinnedMessage(message)}
      />
    ),
    onReply: reply,
    // The kind of menu is settled here and kept in state. If `canAct` turns true while a short
    // menu is open, its entries do not shift under the finger.
    onMenu(message: ChatMessage) {
      if (!mayAnswer()) return;
      setMenu(message);
      setShort(!canAct);
    },
    onReport(messageId: string) {
      if (binding.isCurrent()) setReport({ messageId, open: true });
    },
  };
}
export type MessageTools = ReturnType<typeof useMessageTools>;
