/*
 * Checks that a draft, an upload and an unconfirmed message belong to their conversation and not
 * to the page that happens to show them. The first test goes back and forth between two chats
 * through the inbox while an upload is held or a reply is lost. The second leaves a chat by
 * changing profile and by deleting it, and expects the inbox rather than a refusal.
 */
import { readFileSync } from 'node:fs';
import { actAs, expect, holdCall, loseReply, press, test } from '../harness/index.ts';
import {
  attachFile,
  conversationOf,
  field,
  message,
  send,
  sendButton,
} from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

/**
 * Resolved against this module's own URL, so the picture is found from whatever directory the
 * tests are started.
 */
const buffer = readFileSync(
  new URL('../../local-backend/seed/pictures/affresco.webp', import.meta.url),
);
const picture = { name: 'affresco.webp', mimeType: 'image/webp', buffer };

test('what is written, uploading or unconfirmed stays with its conversation', async ({ world }) => {
  const withMarco = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path: withMarco.path });
  // The name matches as part of a longer one, so several buttons may fit; the first is taken.
  const row = (name: string) => page.getByRole('button', { name }).first();
  const back = page.getByRole('button', { name: 'Torna alle conversazioni' });

  // A photo goes on while somebody else is written to.
  const release = await holdCall(page, 'chat-media');
  await attachFile(page, 'Scegli immagine', picture);
  await expect(page.getByText('Pronto', { exact: true })).toBeVisible();
  await send(page, 'La volta');
  await expect(page.getByText('Invio in corso…')).toBeVisible();
  await back.click();
  await row('Chiara').click();
  // The text for Marco is still waiting to go out, yet it must not turn up in the field for
  // Chiara.
  await expect(field(page)).toHaveValue('');
  await field(page).fill('Per Chiara');
  await back.click();
  await row('Marco').click();
  await expect(page.getByText('Invio in corso…')).toBeVisible();
  await expect(field(page)).toHaveValue('La volta');
  await back.click();
  // The upload is let go while the inbox is on screen, so sending has to finish without its chat
  // being open.
  release();
  await row('Marco').click();
  await expect(message(page, 'La volta')).toHaveCount(1);
  await expect(field(page)).toHaveValue('');
  await expect(page.getByAltText('Anteprima allegato')).toHaveCount(0);

  // One whose reply was lost is found among the messages.
  await loseReply(page, 'manage_chat_messages', { only: '"send"' });
  await send(page, 'Due volte no');
  await expect(page.getByText('Invio non confermato.')).toBeVisible();
  await back.click();
  // The inbox already quotes the message, which shows that the backend has it although the page
  // was never told.
  await expect(rowOf(page, 'Marco Bellandi')).toContainText('Tu: Due volte no');
  await row('Chiara').click();
  await expect(field(page)).toHaveValue('Per Chiara');
  await sendButton(page).click();
  await expect(message(page, 'Per Chiara')).toHaveCount(1);
  await back.click();
  await row('Marco').click();
  // Once found among the messages, it must neither stand there twice nor be offered in the field
  // for another try.
  await expect(message(page, 'Due volte no')).toHaveCount(1);
  await expect(field(page)).toHaveValue('');
  await expect(page.getByText('Invio non confermato.')).toHaveCount(0);
});

test('neither another profile nor a deletion leaves a conversation that is unavailable', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  const refusal = page.getByText('Conversazione non disponibile');
  const inbox = page.getByRole('heading', { name: 'Messaggi' });
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  // The company has no part in Giulia's own conversation, so the open path no longer fits the
  // active profile. The page should go to the inbox instead of calling the chat unavailable.
  await actAs(page, 'Ferrero Legno');
  await expect(inbox).toBeVisible();
  // Checked after the inbox has appeared. A count of zero would pass at once on a page that had
  // not yet reacted.
  await expect(refusal).toHaveCount(0);
  await actAs(page, 'Giulia Ferrero');
  await page.getByRole('button', { name: 'Marco' }).first().click();
  await expect(message(page, 'Ti va bene?')).toBeVisible();

  // The deletion is carried out but its answer is lost, so the page has to leave the chat without
  // a confirmation.
  await loseReply(page, 'manage_chat_preferences', { only: '"delete_for_me"' });
  await press(page, 'Opzioni conversazione');
  await page.getByRole('button', { name: 'Elimina chat' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina chat' }).click();
  await expect(inbox).toBeVisible();
  await expect(refusal).toHaveCount(0);
});
