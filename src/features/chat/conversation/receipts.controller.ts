/*
 * Sends receipts for the last incoming message of an open conversation. `update` brings in what is
 * on screen, and `evaluate` weighs it against what is confirmed, failed or in flight: delivery
 * goes out at once, reading after 500 ms of unbroken attention. A reply leads to another
 * evaluation, so a message that came in meanwhile gets its turn. A failed receipt is not repeated
 * for the same message until `retry` is called.
 */
import { sendSurely } from '#core/data/sendSurely.ts';
import type { ConversationScope, ConversationState } from '../sync/chat.records.ts';
import type { ChatSyncService } from '../sync/services.records.ts';
import { lastIncomingId } from './messageList.records.ts';

type Mode = 'delivered' | 'read';

export interface ReceiptInput {
  snapshot: Pick<ConversationState, 'messages' | 'currentParticipant'> | null;
  ready: boolean;
  visible: boolean;
  focused: boolean;
  /** The end of the last incoming message is on screen. */
  atIncoming: boolean;
}

interface ReceiptOptions {
  service: Pick<ChatSyncService, 'acknowledgeDelivery' | 'markSeen'>;
  chat: ConversationScope;
  accountId: string;
  /** Only when a receipt moved: else two open windows would wake each other for ever. */
  onChanged(): void;
  onError(): void;
  /** What had failed is recorded all the same, or by another window. */
  onRecorded(): void;
}

const readingTime = 500;

/** Tells the backend how far the conversation was received, and how far it was read. */
export function createChatReceiptController(options: ReceiptOptions) {
  const { service, chat, accountId } = options;
  const confirmed = new Map<Mode, string>();
  const failed = new Map<Mode, string>();
  const inFlight = new Set<Mode>();
  let input: ReceiptInput | null = null;
  let waiting: { id: string; timer: ReturnType<typeof setTimeout> } | null = null;
  let isRunning = true;

  // A cursor at or beyond the message covers it: with messages a and b and the cursor on b, a is
  // recorded, as 1 >= 0. An id that has left the list has position -1 and counts as recorded too.
  function isRecorded(mode: Mode, id: string): boolean {
    const { messages = [], currentParticipant } = input?.snapshot ?? {};
    const position = (of: unknown) => messages.findIndex((message) => message.id === of);
    const cursor = currentParticipant?.[`last_${mode}_message_id`];
    return confirmed.get(mode) === id || position(cursor) >= position(id);
  }
  const isDue = (mode: Mode, id: string) =>
    !inFlight.has(mode) && failed.get(mode) !== id && !isRecorded(mode, id);

  async function send(mode: Mode, id: string): Promise<void> {
    inFlight.add(mode);
    // Taken off the service and called on its own, so neither method may depend on `this`.
    const tell = mode === 'read' ? service.markSeen : service.acknowledgeDelivery;
    const command = { ...chat, last_message_id: id, mode };
    const reply = await sendSurely(() => tell(command, { expectedAccountId: accountId })).catch(
      () => null,
    );
    inFlight.delete(mode);
    if (!isRunning) return;
    if (reply) {
      // What was read was also delivered, so a read receipt spares the other one for the same
      // message.
      confirmed.set(mode, id).set('delivered', id);
      if (reply.updatedCount) options.onChanged();
    } else {
      failed.set(mode, id);
      options.onError();
    }
    evaluate();
  }

  function forgiveRecorded(): void {
    if (failed.size === 0) return;
    for (const [mode, id] of failed) if (isRecorded(mode, id)) failed.delete(mode);
    if (failed.size === 0) options.onRecorded();
  }

  function evaluate(): void {
    forgiveRecorded();
    const isShown = isRunning && input?.ready && input.visible;
    const target = isShown ? lastIncomingId(input?.snapshot?.messages) : null;
    if (target && isDue('delivered', target)) void send('delivered', target);

    const reading = target && input?.focused && input.atIncoming && isDue('read', target);
    // The timer for this message goes on. Starting it again at each update would put the receipt
    // off for as long as updates keep coming.
    if (reading && waiting?.id === target) return;
    clearTimeout(waiting?.timer);
    waiting = null;
    if (!reading) return;
    const timer = setTimeout(() => {
      waiting = null;
      // Needs no further check: evaluate clears the timer once attention is lost or the target
      // changes.
      void send('read', target);
    }, readingTime);
    waiting = { id: target, timer };
  }

  return Object.freeze({
    update(next: ReceiptInput) {
      input = next;
      evaluate();
    },
    retry() {
      failed.clear();
      evaluate();
    },
    stop() {
      // With this off, evaluate finds no target and clears the timer, and `send` ignores replies
      // still on their way.
      isRunning = false;
      evaluate();
    },
  });
}
