/*
 * Works through the inbox as its users do: row menus, a swipe, a deletion that is asked first, a
 * hidden tab, failed or lost commands, and the keyboard alone. Rows are found by the name of the
 * other person, and their actions are chosen from the row's menu. Where somebody must write in the
 * meantime, a handle from `conversationOf` does so beside the page, which then has to notice it.
 */
import type { Page } from '@playwright/test';
import {
  actAs,
  dropCall,
  expect,
  failCall,
  loseReply,
  press,
  setHidden,
  swipe,
  test,
} from '../harness/index.ts';
import { conversationOf, message } from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

/**
 * Opens the menu of one row and takes an action from it. The name must match exactly, as
 * Playwright otherwise accepts an item whose name merely contains the text.
 */
async function choose(page: Page, name: string, action: string) {
  await rowOf(page, name).getByRole('button', { name: 'Azioni conversazione' }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
}

test('keeps the inbox in order: read, pinned, archived, deleted', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  const rows = page.getByRole('button', { name: /^Apri conversazione con/ });
  await expect(rows.first()).toHaveAccessibleName(/Chiara Lombardi/);
  await expect(rowOf(page, 'Luca Gattuso')).toContainText('Scollegato');

  await page.getByRole('tab', { name: 'Non lette' }).click();
  // One unread row is left here, so marking it as read must empty the tab and bring up the text
  // for an empty list.
  await expect(rows).toHaveCount(1);
  await choose(page, 'Marco Bellandi', 'Segna come letta');
  await expect(page.getByText('Nessun messaggio da leggere')).toBeVisible();

  await page.getByRole('tab', { name: 'Tutte' }).click();
  await choose(page, 'Marco Bellandi', 'Metti in evidenza');
  await expect(rows.first()).toHaveAccessibleName(/Marco Bellandi/);

  // `boundingBox` gives null for a row that is not visible, so the row has to be on screen by now.
  // The swipe goes 140 pixels to the left, from 300 to 160, at half the row's height: a row at y
  // 200 that is 80 high is swiped at 240.
  const { y, height } = (await rowOf(page, 'Sara Conti').boundingBox())!;
  await swipe(
    page,
    [300, 240, 160].map((x) => ({ x, y: y + height / 2 })),
  );
  await rowOf(page, 'Sara Conti').getByRole('button', { name: 'Archivia' }).click();
  await expect(rowOf(page, 'Sara Conti')).toHaveCount(0);
  await press(page, 'Conversazioni archiviate');
  // The archive holds Sara's conversation, put there just now, and Ahmed's. Deleting his leaves
  // one.
  await expect(rows).toHaveCount(2);

  await choose(page, 'Ahmed El Idrissi', 'Elimina per me');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina per me' }).click();
  await expect(rows).toHaveCount(1);

  // The company has its own side of a conversation with Sara, so what Giulia archived for herself
  // must not hide it here.
  await actAs(page, 'Ferrero Legno');
  await page.goto('/Messaggi');
  await expect(rowOf(page, 'Sara Conti')).toContainText('Tre metri e venti');
});

test('a message that comes while somebody is asked whether to delete the conversation is not deleted unread', async ({
  world,
}) => {
  const chat = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  const question = page.getByRole('alertdialog');
  const kept = page.getByText('La conversazione non è stata eliminata.');
  await choose(page, 'Marco Bellandi', 'Elimina per me');
  await expect(question).toBeVisible();
  // Written while the question is open, so the answer given below rests on a state that is no
  // longer true.
  await chat.write('Aspetta, ho trovato le chiavi');
  // The second click does not wait for an outcome of the first, so an impatient double press must
  // not get the deletion through either.
  await question.getByRole('button', { name: 'Elimina per me' }).dblclick();
  await expect(kept).toBeVisible();
  await expect(rowOf(page, 'Marco Bellandi')).toContainText('ho trovato le chiavi');

  // The same again from inside the chat, which has its own menu and its own button.
  await page.goto(chat.path);
  await press(page, 'Opzioni conversazione');
  await press(page, 'Elimina chat');
  await expect(question).toBeVisible();
  await chat.write('Sono nel cassetto');
  await question.getByRole('button', { name: 'Elimina chat' }).click();
  await expect(kept).toBeVisible();
  await expect(message(page, 'Sono nel cassetto')).toBeVisible();
  // Nothing has been written since the refusal, so asking once more does delete.
  await press(page, 'Opzioni conversazione');
  await press(page, 'Elimina chat');
  await question.getByRole('button', { name: 'Elimina chat' }).click();
  await expect(rowOf(page, 'Marco Bellandi')).toHaveCount(0);
  // An empty list would also satisfy the count of zero above. Another row on screen shows that the
  // list is really there.
  await expect(rowOf(page, 'Sara Conti')).toBeVisible();
});

test('the inbox is still scrolled after an absence', async ({ world }) => {
  // The window is low so that the list does not fit. Were the first row still fully in view,
  // coming back to the last one would prove nothing.
  const size = { width: 390, height: 500 };
  const page = await world.visit({ as: 'giulia', path: '/Messaggi', size });
  const rows = page.getByRole('button', { name: /^Apri conversazione con/ });
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows.first()).not.toBeInViewport({ ratio: 1 });
  await setHidden(page);
  // The rows are taken away while the tab is hidden, so the scroll position has to outlive them.
  await expect(rows).toHaveCount(0);
  await setHidden(page, false);
  await expect(rows.last()).toBeInViewport({ ratio: 1 });
});

test('a command whose reply was lost is settled by reading again', async ({ world }) => {
  // Without sockets no live notice can bring the change, so the row has to learn of it by reading.
  const page = await world.visit({ as: 'giulia', path: '/Messaggi', blockSockets: true });
  await dropCall(page, 'manage_chat_preferences', { times: 1 });
  await choose(page, 'Sara Conti', 'Silenzia');
  await expect(page.getByText('La modifica non è stata salvata.')).toBeVisible();
  // Unlike the dropped call above, this command is carried out and only its answer goes missing.
  // The row must show the new state, and no alert may remain.
  await loseReply(page, 'manage_chat_preferences');
  await choose(page, 'Sara Conti', 'Silenzia');
  await expect(rowOf(page, 'Sara Conti').getByLabel('Silenziata')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveCount(0);
});

test('finds a connection and begins a conversation, by keyboard alone', {
  tag: '@sparing',
}, async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Messaggi' });
  await rowOf(page, 'Sara Conti')
    .getByRole('button', { name: 'Azioni conversazione' })
    .press('Enter');
  // Focus must move into the menu when it opens and return to its button on Escape, or a keyboard
  // user loses their place in the list.
  await expect(page.getByRole('menuitem').first()).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(rowOf(page, 'Sara Conti').getByLabel('Azioni conversazione')).toBeFocused();

  await page.getByRole('button', { name: 'Cerca conversazioni e connessioni' }).press('Enter');
  // The keys go to whatever has the focus, so this works only if opening the search puts the focus
  // in its field.
  await page.keyboard.type('zzz');
  await expect(page.getByText('Nessun risultato')).toBeVisible();
  await page.getByRole('searchbox').fill('elena');
  // The same backend call serves several actions. The filter fails the one that opens a chat, and
  // a single time, so that the second press can succeed.
  await failCall(page, 'manage_chat_conversations', { times: 1, only: '"open"' });
  await page.getByRole('button', { name: /Inizia conversazione/ }).press('Enter');
  await expect(page.getByText('Impossibile aprire la chat. Riprova.')).toBeVisible();
  await page.getByRole('button', { name: /Inizia conversazione/ }).press('Enter');
  await page.getByRole('button', { name: 'Torna alle conversazioni' }).press('Enter');
  // A conversation that was begun is listed even though nothing has been written in it.
  await expect(rowOf(page, 'Elena Marchetti')).toContainText('Nessun messaggio');
});
