import { assertWhile, type IsCurrent } from '#core/data/currency.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { ChatMessage, ConversationScope } from '../sync/chat.records.ts';
import type {
  MessageActions,
  MessageMarks,
  MessageReceiptTimes,
} from './messageActions.records.ts';

/** In the order of the menu. */
export const messageActionLabels = {
  reply: 'Rispondi',
  forward: 'Inoltra',
  copy: 'Copia',
  delete: 'Elimina per me',
  pin: 'Fissa',
  info: 'Info',
  important: 'Importante',
};
export type MessageActionName = keyof typeof messageActionLabels;
export type MessageCommands = {
  [name in MessageActionName]?: { label: string; run(): Promise<void> };
};

/** The open conversation, and whether somebody may act in it right now. */
export interface ActionBinding {
  chat: ConversationScope;
  accountId: string;
  isCurrent: IsCurrent;
}

export const guardOf = ({ accountId, isCurrent }: ActionBinding, code: string) => ({
  expectedAccountId: accountId,
  assertCurrent: assertWhile(isCurrent, code),
});

/** A mark that somebody wished for. After a lost reply only the next listing tells whether it is set. */
export interface WishedMark {
  messageId: string;
  name: 'pin' | 'important';
  value: boolean;
}

export interface CommandHandlers {
  reply?: ((message: ChatMessage) => void) | undefined;
  hide(messageId: string): unknown;
  copy(text: string): unknown;
  forward(messageId: string): void;
  showInfo(info: MessageReceiptTimes): void;
  /** A mark may have changed, also when its command failed. */
  changed(): void;
  /** Something else is tried: what was said of the last failure goes. */
  begun(): void;
  failed(wish?: WishedMark): void;
}

interface CommandSources {
  binding: ActionBinding;
  /** Null until a listing has confirmed what the backend offers. */
  service: MessageActions | null;
  marks: MessageMarks | undefined;
  isReadOnly: boolean;
  on: CommandHandlers;
}

/** What can be done with a message. No command rejects: a failure goes to `failed`. */
export function buildMessageCommands(
  message: ChatMessage,
  { binding, service, marks, isReadOnly, on }: CommandSources,
): MessageCommands {
  const base = { ...binding.chat, message_id: message.id };
  const guard = guardOf(binding, 'MESSAGE_AUTHORITY_RETIRED');
  const commands: MessageCommands = {};

  function offer(
    name: MessageActionName,
    act: () => unknown,
    label = messageActionLabels[name],
    wish?: WishedMark,
  ) {
    async function run() {
      on.begun();
      try {
        guard.assertCurrent();
        await act();
      } catch {
        if (binding.isCurrent()) on.failed(wish);
      }
    }
    commands[name] = { label, run };
  }

  const { reply } = on;
  if (reply) offer('reply', () => reply(message));
  if (message.content) offer('copy', () => on.copy(message.content));
  if (!isReadOnly) offer('delete', () => on.hide(message.id));
  if (!service) return commands;

  offer('info', async () => {
    if (tellOffline()) return;
    const { info } = await service.getMessageInfo(base, guard);
    guard.assertCurrent();
    on.showInfo(info);
  });
  if (isReadOnly) return commands;

  offer('forward', () => on.forward(message.id));
  const toggles = [
    ['pin', service.setMessagePinned, 'Rimuovi dai fissati'],
    ['important', service.setMessageImportant, 'Rimuovi da importanti'],
  ] as const;
  for (const [name, set, undoLabel] of toggles) {
    const mark = marks?.[name];
    if (!mark) continue;
    const { value, revision } = mark;
    const command = { ...base, value: !value, expected_revision: revision };
    const toggle = () => tellOffline() || sendSurely(() => set(command, guard)).finally(on.changed);
    const wish = { messageId: message.id, name, value: !value };
    offer(name, toggle, value ? undoLabel : undefined, wish);
  }
  return commands;
}
