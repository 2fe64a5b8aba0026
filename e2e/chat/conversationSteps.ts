/*
 * Provides the steps that chat tests have in common: one half works directly on the backend, the
 * other on an open page. `conversationOf` opens a conversation by call and hands back its path
 * together with ways to write or type from outside the browser. The page helpers build on
 * `message`, which finds a message by its text, and on `field` and `log`.
 */
import type { Page } from '@playwright/test';
import type { World } from '../harness/index.ts';

/** The conversation of two workers; `write` sends as the first. */
export async function conversationOf(world: World, login: string, other: string) {
  const { call, acting } = world.as(login);
  const { conversation_id } = await call<{ conversation_id: string }>('manage_chat_conversations', {
    ...acting,
    action: 'open',
    target_context_type: 'worker',
    target_context_id: world.as(other).workerId,
  });
  const sending = { ...acting, conversation_id, action: 'send' };
  return {
    id: conversation_id,
    path: `/Messaggi?conversationId=${conversation_id}`,
    // Each call draws a new `client_id`, so writing the same text twice makes two requests and not
    // a retry of one.
    write: (content: string, attached?: { shared_post_id: string } | { reply_to_id: string }) =>
      call('manage_chat_messages', {
        ...{ ...sending, ...attached },
        content,
        client_id: crypto.randomUUID(),
      }),
    /** As if the first were typing. */
    type: () => call('publish_chat_typing', { ...acting, conversation_id, is_typing: true }),
  };
}

export const field = (page: Page) => page.getByRole('textbox', { name: 'Messaggio' });
export const log = (page: Page) => page.getByRole('log', { name: 'Messaggi' });
export const messages = (page: Page) => log(page).locator('[data-message-id]');
/**
 * Only the element with the text is searched, and a part of the text is enough, in any case. Where
 * it fits several messages, steps that need a single element fail.
 */
export const message = (page: Page, text: string) =>
  messages(page).filter({ has: page.locator('.ql-chat-text', { hasText: text }) });
export const sendButton = (page: Page) => page.getByRole('button', { name: 'Invia messaggio' });

export async function send(page: Page, text: string) {
  // `fill` replaces whatever was in the field, a draft included.
  await field(page).fill(text);
  await sendButton(page).click();
}

export async function attach(page: Page, entry: string) {
  await page.getByRole('button', { name: 'Aggiungi allegato' }).click();
  await page.getByRole('menuitem', { name: entry }).click();
}

type Upload = string | { name: string; mimeType: string; buffer: Buffer };
export async function attachFile(page: Page, entry: string, file: Upload) {
  // Listening starts before the click that opens the chooser, or the event could be missed.
  const chooser = page.waitForEvent('filechooser');
  await attach(page, entry);
  await (await chooser).setFiles(file);
}

export async function act(page: Page, text: string, command: string) {
  // Shift+F10 is the keyboard's way to a context menu, so no pointer has to be placed.
  await message(page, text).press('Shift+F10');
  const menu = page.getByRole('dialog', { name: 'Azioni messaggio' });
  await menu.getByRole('button', { name: command, exact: true }).press('Enter');
}

/** Silence, at 8 bits and 8 kHz. */
export function wave(seconds: number) {
  const size = seconds * 8000;
  // In unsigned samples of 8 bits silence is the middle, 128, not 0. The 44 bytes in front are the
  // header, which the writes below cover completely.
  const buffer = Buffer.alloc(44 + size, 128);
  buffer.write('RIFF....WAVEfmt ');
  buffer.write('data', 36);
  // Keys are positions, values 32-bit numbers. Two of them pack a pair of 16-bit fields: 0x10001
  // is format 1 with 1 channel, 0x80001 is 1 byte per frame with 8 bits. For 200 seconds, `size`
  // is 1,600,000 and the length at 4 is 1,600,036.
  const numbers = { 4: 36 + size, 16: 16, 20: 0x10001, 24: 8000, 28: 8000, 32: 0x80001, 40: size };
  for (const [at, value] of Object.entries(numbers)) buffer.writeUInt32LE(value, Number(at));
  return { name: 'nota.wav', mimeType: 'audio/wav', buffer };
}
