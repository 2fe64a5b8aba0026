import { createHeldCommand } from '#core/data/heldCommand.ts';
import { type Edits, keptForms } from '#core/data/keptForms.ts';
import { createListeners } from '#core/data/listeners.ts';
import { isRefusedRead, refusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { writeAllNow } from '#core/page/soon.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { draftKeysOf, giveBackText, settleDraft } from '../composer/messageDraft.controller.ts';
import { attachmentKind } from '../sync/attachment.records.ts';
import {
  type ChatMessage,
  type ConversationScope,
  messageClientKey,
} from '../sync/chat.records.ts';
import type { ChatSendCommand } from '../sync/chatCalls.records.ts';
import type { ChatService, ChatSyncService } from '../sync/services.records.ts';
import { outboxKey, ownerOfOutbox, type WaitingMessage } from './outbox.records.ts';

export type MessageSending = Pick<ChatService, 'sendMessage'>;

/** What the shell has, which outlives every screen. */
export interface WaitingServices {
  readonly chatService: MessageSending;
  readonly chatSyncService: Pick<ChatSyncService, 'getContextConversations'>;
}

export interface OutboxState {
  /** On its way for the first time: its text still stands in the composer. */
  readonly first: ChatSendCommand | null;
  /** Why the first attempt of the last one was refused. Its text is the person's again. */
  readonly refusal: unknown;
  /** All others, in their order. */
  readonly waiting: readonly WaitingMessage[];
  /** The last attempt may have arrived, or nobody knows whether the conversation still stands. */
  readonly isInDoubt: boolean;
}

/** Something may have arrived, or goes out only when somebody presses again. */
export const needsPress = ({ isInDoubt, waiting }: OutboxState): boolean =>
  isInDoubt || waiting.some(({ state }) => state !== 'waiting');

interface Kept {
  command: ChatSendCommand;
  pressedAt: string;
}

/** Pressed since this page began. Whatever else is found here waits until somebody presses again. */
const pressed = new Set<string>();
const refused = new Set<string>();
const arrived = new Set<string>();
const outboxes = new Map<string, Outbox>();
const ends = createListeners<string>('outbox');
const changes = createListeners<void>('outboxes');
let shell: WaitingServices | null = null;

const fileKey = (id: string) => `file ${id}`;
const isMessage = (key: string) => !key.startsWith('file ');

function readWaiting(edits: Edits): WaitingMessage[] {
  return Object.entries(edits).flatMap(([id, { typed }]) => {
    if (!isMessage(id)) return [];
    const { command, pressedAt } = typed as Kept;
    const media_file = edits[fileKey(id)]?.typed as Blob | undefined;
    const state = refused.has(id) ? 'refused' : pressed.has(id) ? 'waiting' : 'left';
    return {
      command: media_file ? { ...command, media_file } : command,
      pressedAt,
      state,
      isFileLost: command.media_type !== undefined && !media_file,
    };
  });
}

/**
 * What one conversation has yet to send, one after the other. It belongs to no screen, and what waits in it
 * is a kept form: it outlives the application, and goes with the sign-out.
 */
function createOutbox(key: string) {
  const { accountId, chat } = ownerOfOutbox(key)!;
  const draftKeys = draftKeysOf(accountId, chat);
  const edits = () => keptForms.get(key) ?? {};
  const nextWaiting = () => readWaiting(edits()).find(({ state }) => state === 'waiting');
  const state = createSnapshot<OutboxState>({
    first: null,
    refusal: null,
    waiting: readWaiting(edits()),
    isInDoubt: false,
  });
  let service: MessageSending | null = null;
  let firstId: string | null = null;
  let seen = keptForms.get(key);
  /** Since then, the conversation may have been deleted on another device: nothing goes before that is known. */
  let hasWaited = false;
  let asking: Promise<void> | null = null;

  const flight = createHeldCommand<ChatSendCommand, unknown>({
    async send(message) {
      const by = (shell?.chatService ?? service)!;
      const reply = await by.sendMessage(message, { expectedAccountId: accountId });
      // Also where the conversation was deleted meanwhile, and the answer no longer counts.
      arrived.add(message.client_id);
      return reply;
    },
    // After signing in again the same message can still be sent. A conflict may come because an earlier
    // try of it is still being stored: under a new id it would be there twice.
    isRefusal: refusedWrite({ except: [401, 409] }),
    hasFile: ({ media_file }) => media_file !== undefined,
  });

  function report(refusal = state.getSnapshot().refusal): void {
    const all = readWaiting(edits());
    const isFirst = ({ command }: WaitingMessage) => command.client_id === firstId;
    const { status, held } = flight.getSnapshot();
    state.publish({
      first: all.find(isFirst)?.command ?? null,
      refusal,
      waiting: all.filter((one) => !isFirst(one)),
      isInDoubt:
        (hasWaited && !asking && navigator.onLine && nextWaiting() !== undefined) ||
        (status === 'unknown' && held !== null && held.client_id in edits()),
    });
    changes.tell();
  }

  /** What was written for a conversation that is gone goes out only when somebody presses again. */
  async function findConversation({ chatSyncService }: WaitingServices): Promise<void> {
    const { conversation_id, ...actor } = chat;
    try {
      const { conversations } = await chatSyncService.getContextConversations(
        { ...actor, include_archived: true },
        { expectedAccountId: accountId },
      );
      if (!hasWaited) return;
      hasWaited = false;
      if (conversations.some(({ id }) => id === conversation_id)) return;
      const waiting = readWaiting(edits()).filter(({ state }) => state === 'waiting');
      for (const { command } of waiting) pressed.delete(command.client_id);
      if (waiting.length === 0) return;
      toast.error('Messaggio in sospeso: la conversazione è stata eliminata.');
      report();
    } catch (error) {
      // The message is refused for the same reason, and says so in its place.
      if (isRefusedRead(error)) hasWaited = false;
    }
  }

  function forget(id: string): void {
    const { [id]: _message, [fileKey(id)]: _file, ...rest } = edits();
    if (Object.keys(rest).length > 0) keptForms.set(key, rest);
    else keptForms.close(key);
  }

  /** It stands among the messages from now on, and the composer is free for the next. */
  function leaveComposer(file?: Blob): void {
    firstId = null;
    settleDraft(draftKeys, true, file);
    report();
  }

  /** Sends what may go, until one gets no sure answer. */
  async function sendAll(by: MessageSending | null = service): Promise<void> {
    service = by;
    if (hasWaited && shell && navigator.onLine && nextWaiting()) {
      asking ??= findConversation(shell).finally(() => (asking = null));
      await asking;
      if (hasWaited) return report();
    }
    const next = nextWaiting();
    if (!next || flight.sending) return;
    hasWaited = !navigator.onLine;
    if (hasWaited) return;
    const { client_id: id, media_file: file } = next.command;
    const isFirst = firstId === id;
    if (flight.held && flight.held.client_id !== id) flight.release();
    const sent = flight.held ? flight.repeat() : flight.give(next.command);
    report(null);
    const outcome = await sent;
    if (outcome.end === 'dropped' || !(id in edits())) return report();
    hasWaited = outcome.end === 'unknown';
    if (hasWaited) return isFirst ? leaveComposer(file) : report();

    const isDone = outcome.end === 'done';
    if (isDone || isFirst) forget(id);
    else refused.add(id);
    if (isFirst) {
      firstId = null;
      settleDraft(draftKeys, isDone, file);
    }
    report(isFirst && outcome.end === 'refused' ? outcome.error : null);
    ends.tell(key);
    return sendAll();
  }

  /** It may have arrived, if it was in doubt. */
  function drop(id: string): void {
    if (flight.held?.client_id === id) flight.release();
    forget(id);
    void sendAll();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    /** True once it has arrived; false when it was refused or has to wait. */
    async push(message: ChatSendCommand, by: MessageSending): Promise<boolean> {
      const { media_file: file, ...command } = message;
      const id = command.client_id;
      if (file) command.media_type = attachmentKind(file.type);
      const isFirst = navigator.onLine && Object.keys(edits()).length === 0;
      if (isFirst) {
        firstId = id;
        hasWaited = false;
      }
      pressed.add(id);
      const kept: Kept = { command, pressedAt: new Date().toISOString() };
      keptForms.set(key, {
        ...edits(),
        [id]: { typed: kept, over: null },
        ...(file && { [fileKey(id)]: { typed: file, over: null } }),
      });
      report(null);
      // The composer notes what it has sent as soon as this returns. Both go to the device together.
      await Promise.resolve();
      void writeAllNow();
      // The text of one that is under way stays until its answer, also where something is forwarded behind it.
      if (!state.getSnapshot().first) settleDraft(draftKeys, true, file);
      await sendAll(by);
      return arrived.has(id);
    },
    sendAll,
    /** Somebody still wants all of it sent. What has lost its file is written and attached anew. */
    async retry(by: MessageSending): Promise<'done' | 'file lost'> {
      const lost = state.getSnapshot().waiting.filter((one) => one.isFileLost);
      // Each goes above what is written already.
      for (const { command } of lost.toReversed()) {
        giveBackText(draftKeys, command.content);
        forget(command.client_id);
      }
      for (const { command } of state.getSnapshot().waiting) {
        pressed.add(command.client_id);
        refused.delete(command.client_id);
      }
      hasWaited = false;
      report();
      await sendAll(by);
      return lost.length > 0 ? 'file lost' : 'done';
    },
    drop,
    /**
     * What stands among the messages of the conversation has arrived: only its reply was lost. While somebody
     * has it open, one that was pressed on this page waits for a press, or until it was answered.
     */
    settle(messages: readonly ChatMessage[], isOpen: boolean): void {
      for (const { command, state } of readWaiting(edits())) {
        const { client_id: id } = command;
        const isUnderway = flight.sending && flight.held?.client_id === id;
        const at = messages.findIndex((message) => messageClientKey(message) === id);
        if (at < 0 || isUnderway) continue;
        arrived.add(id);
        const isAnswered = messages.slice(at).some(({ is_mine }) => is_mine === false);
        if (!isOpen || state !== 'waiting' || isAnswered) drop(id);
      }
    },
    /** Its form came back from the device, was sent or thrown away. */
    follow(): void {
      const now = keptForms.get(key);
      if (now === seen) return;
      seen = now;
      if (!now) {
        // What is still on its way must not hold up whatever is written after the next sign-in.
        flight.release();
        firstId = null;
        hasWaited = false;
      }
      report();
    },
  });
}
export type Outbox = ReturnType<typeof createOutbox>;

function open(key: string): Outbox {
  const outbox = outboxes.get(key) ?? createOutbox(key);
  outboxes.set(key, outbox);
  return outbox;
}

export const outboxOf = (accountId: string, chat: ConversationScope): Outbox =>
  open(outboxKey(accountId, chat));

/** Hears the key of an outbox of which a message was sent or refused. */
export const onMessageSettled = ends.subscribe;

/** A message that is gone without it was refused, or thrown away with its conversation. */
export const hasArrived = (id: string): boolean => arrived.has(id);

export const onOutboxesChange = changes.subscribe;

/** By conversation, the last message of this profile that has left the composer and not yet arrived. */
export function lastWaiting(accountId: string, actor: ProfileTarget): Map<string, WaitingMessage> {
  const found = new Map<string, WaitingMessage>();
  for (const [key] of keptForms.entries()) {
    const owner = ownerOfOutbox(key);
    const isOwn =
      owner?.accountId === accountId &&
      owner.chat.context_type === actor.context_type &&
      owner.chat.context_id === actor.context_id;
    const last = isOwn && open(key).getSnapshot().waiting.at(-1);
    if (last) found.set(last.command.conversation_id, last);
  }
  return found;
}

/** Conversations that were deleted send nothing more. */
export const closeOutbox = (accountId: string, chat: ConversationScope): void =>
  keptForms.close(outboxKey(accountId, chat));

/** Sends what the account has waiting, whichever profile pressed it. */
export function sendWaiting(accountId: string, services: WaitingServices): void {
  shell = services;
  for (const [key] of keptForms.entries()) {
    if (ownerOfOutbox(key)?.accountId === accountId) void open(key).sendAll(services.chatService);
  }
}

/** What came back from the device still stands in the composer too, if it was on its way. */
const known = new Set<string>();
function takeUp(): void {
  for (const [key, edits] of keptForms.entries()) {
    const owner = ownerOfOutbox(key);
    if (!owner) continue;
    const isNew = (id: string) => isMessage(id) && !pressed.has(id) && !known.has(id);
    const left = Object.keys(edits).filter(isNew);
    if (left.length === 0) continue;
    for (const id of left) known.add(id);
    const file = edits[fileKey(left[0]!)]?.typed as Blob | undefined;
    settleDraft(draftKeysOf(owner.accountId, owner.chat), true, file);
    changes.tell();
  }
  for (const outbox of outboxes.values()) outbox.follow();
}
keptForms.subscribe(takeUp);
takeUp();
