/*
 * Covers ways to reach a message that is not on screen: the search inside a chat, the search over
 * the inbox, and a press on a quote. The chats are longer than what is loaded first, so older
 * messages have to be fetched through `manage_chat_messages`, which the tests fail or hold to see
 * what the page says meanwhile. Messages from the other side are written directly, without a
 * second page.
 */
import { desktop, expect, failCall, holdCall, press, test } from '../harness/index.ts';
import { act, conversationOf, log, message, messages, send } from './conversationSteps.ts';

test('a search says how far it has looked, and reads on until it finds more', async ({ world }) => {
  const { path, write } = await conversationOf(world, 'chiara', 'giulia');
  await write('Perché l’affresco dell’Aquila?');
  const page = await world.visit({ as: 'giulia', path });
  await expect(message(page, 'Perché l’affresco')).toBeInViewport();
  // The number of messages loaded at first, which the search must name as the stretch it has
  // covered: with 30 loaded it has to say 30.
  const first = await messages(page).count();

  await press(page, 'Cerca nella conversazione');
  // Capitals, a missing accent and straight apostrophes must not prevent a match. The apostrophe
  // typed after PERCHE stands in for the accent, and the mark still covers exactly "Perché
  // l’affresco".
  await page.keyboard.type("PERCHE' L'AFFRESCO");
  await expect(log(page).locator('mark')).toHaveText('Perché l’affresco');
  await page.getByRole('textbox', { name: 'Cerca nei messaggi' }).fill('laser');
  const search = page.getByRole('search');
  await expect(search).toContainText(`Cercato negli ultimi ${first} messaggi.`);

  const repair = await failCall(page, 'manage_chat_messages');
  await press(page, 'Cerca nei precedenti');
  await expect(search).toContainText('Messaggi precedenti non caricati.');
  // After the repair the same button takes the search up again, and it reads back until the word
  // is found.
  await repair();
  await press(page, 'Cerca nei precedenti');
  await expect(message(page, 'Porta il laser')).toBeInViewport();
  await expect(search).toContainText('1/1');
  await page.getByRole('textbox', { name: 'Cerca nei messaggi' }).fill('zzz');
  // With no match the search runs to the beginning, and then speaks of the whole conversation
  // instead of a number of messages.
  await expect(search).toContainText('Cercato in tutta la conversazione.');

  await page.goto('/Messaggi');
  await press(page, 'Cerca conversazioni e connessioni');
  // The word does occur in a chat, but not in its last message, which is all that the inbox search
  // looks at. The page has to say so, or the empty result would mislead.
  await page.keyboard.type('laser');
  await expect(page.getByText('Nessun risultato')).toBeVisible();
  await expect(page.getByText(/^Dei messaggi è stato cercato l’ultimo/)).toBeVisible();
});

test('a quote leads to its message through all that was said since, or says that it is gone', async ({
  world,
}) => {
  const { path, write } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path, size: desktop });
  await act(page, 'Ti va bene?', 'Rispondi');
  await send(page, 'Certo che mi va');
  await expect(message(page, 'Certo che mi va')).toBeVisible();
  const answer = message(page, 'Certo che mi va');
  // The id is taken from the page so that Marco's side can quote this very message further down.
  const reply_to_id = (await answer.getAttribute('data-message-id'))!;
  // These 120 messages push the quoted answer out of what is loaded after the reload; the count of
  // zero below confirms it.
  for (let count = 1; count <= 120; count += 1) await write(`Messaggio ${count}`);
  await write('Come dicevi', { reply_to_id });
  await page.reload();
  await expect(message(page, 'Come dicevi')).toBeInViewport();
  await expect(message(page, 'Certo che mi va')).toHaveCount(0);

  await message(page, 'Come dicevi')
    .getByRole('button', { name: /Certo che mi va/ })
    .click();
  const original = message(page, 'Certo che mi va');
  await expect(original).toBeInViewport();
  // What is loaded or drawn later does not take the reader back to the end.
  await write('Ci sei?');
  // The new message must be in the log, but it is not expected in view, since the reader stays at
  // the original.
  await expect(message(page, 'Ci sei?')).toHaveCount(1);
  await expect(original).toBeInViewport();

  await original.getByRole('button', { name: /Ti va bene/ }).click();
  await expect(message(page, 'Ti va bene?')).toBeInViewport();
  // The answer keeps its quote after the quoted message is deleted, so a press on it must give a
  // notice instead of a jump.
  await act(page, 'Ti va bene?', 'Elimina per me');
  await expect(message(page, 'Ti va bene?')).toHaveCount(0);
  await original.locator('.ql-chat-quote').click();
  await expect(page.getByText('Il messaggio originale non è più disponibile.')).toBeVisible();
});

test('a press on a quote ends the search through older messages', async ({ world }) => {
  const { path, write } = await conversationOf(world, 'chiara', 'giulia');
  for (let count = 1; count <= 60; count += 1) await write(`Messaggio ${count}`);
  await write('Hai la scala?');
  // The id is selected under the name `reply_to_id`, so the row can be handed to `write` as its
  // options without being rebuilt.
  const last = 'SELECT id AS reply_to_id FROM chat_message ORDER BY position DESC LIMIT 1';
  await write('Quella lunga', world.backend.db.get<{ reply_to_id: string }>(last));
  const page = await world.visit({ as: 'giulia', path });
  await press(page, 'Cerca nella conversazione');
  await page.keyboard.type('laser');
  const further = page.getByRole('button', { name: 'Cerca nei precedenti' });
  // Held so that the search is certain to be still reading when the quote is pressed.
  const release = await holdCall(page, 'manage_chat_messages');
  await further.click();
  await expect(further).toHaveAttribute('aria-busy');
  await message(page, 'Quella lunga')
    .getByRole('button', { name: /Hai la scala/ })
    .click();
  release();
  // Had the search gone on, the button would stay busy or the view would move on to a later find.
  // The press on the quote must end it.
  await expect(further).not.toHaveAttribute('aria-busy');
});
