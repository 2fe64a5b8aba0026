/*
 * Browser tests of the draft of a new post: when the editor asks before closing, where the text
 * comes back, and how two tabs deal with one saved draft. The tabs are two pages of the same
 * browser context and therefore share its storage. The order in which they save or send decides
 * which of them meets the conflict, so the steps of the two-tab tests cannot be swapped.
 */
import type { Page } from '@playwright/test';
import { expect, loseReply, press, tabBar, test } from '../harness/index.ts';
import { chooseAudience, feedPost, fullEditor, postText } from './steps.ts';

const question = (page: Page) => page.getByRole('dialog', { name: 'Vuoi conservare la bozza?' });

test('a tab, going back and another profile each ask before a draft closes', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Aiuto' });
  const tab = (name: string) => tabBar(page).getByRole('link', { name }).click();
  // Together with the first page this builds the history /Aiuto, /Messaggi, /Home. One step back
  // therefore leads to /Messaggi and two lead to /Aiuto.
  await tab('Messaggi');
  await tab('Home');
  await postText(page).fill('Ancora da finire');
  // Runs inside the browser, so it cannot use variables of the test. Both steps are requested at
  // once, before the question about the first can be answered.
  const pressBackTwice = () => {
    history.back();
    history.back();
  };
  const waysOut = [
    () => tab('Messaggi'),
    () => page.evaluate(() => history.back()),
    () => page.evaluate(pressBackTwice),
    () => page.getByLabel('Profilo attivo').selectOption({ label: 'Ferrero Legno' }),
  ];
  // Staying must leave address and text as they were, because the next way out starts from the
  // same state.
  for (const leave of waysOut) {
    await leave();
    await press(page, 'Continua a scrivere');
    await expect(page).toHaveURL('/Home');
    await expect(postText(page)).toHaveValue('Ancora da finire');
  }

  // Arriving at /Messaggi also shows that the refused attempts have not disturbed the history: it
  // is still the entry before /Home.
  await page.evaluate(() => history.back());
  await press(page, 'Salva bozza');
  await expect(page).toHaveURL('/Messaggi');
  // A full load, so the text can come back from what was saved but not from the memory of the
  // page.
  await page.goto('/CreaPost');
  await press(page, 'Bozza salvata: apri menu');
  await press(page, 'Riprendi bozza');
  await expect(postText(page)).toHaveValue('Ancora da finire');
  await press(page, 'Chiudi editor');
  await press(page, 'Elimina');
  await expect(page).toHaveURL('/Home');
  await expect(page.getByRole('button', { name: 'Nessuna bozza salvata' })).toBeVisible();
});

test('an empty editor closes with its page and leaves no poll behind', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await press(page, 'Editor avanzato');
  await press(page, 'Aggiungi o modifica sondaggio');
  // A poll was opened but nothing was written, so the page must go back at once, without the
  // question.
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL('/Aiuto');
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await postText(page).fill('Senza sondaggio');
  await expect(fullEditor(page)).toBeHidden();
  await press(page, 'Pubblica');
  await expect(feedPost(page, 'Senza sondaggio')).toBeVisible();
});

test('Home and the page share one draft', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(page).fill('Iniziato in Home');
  await tabBar(page).getByRole('button').click();
  // `exact` is needed because "Post" is also part of longer labels.
  await page.getByText('Post', { exact: true }).click();
  await expect(page).toHaveURL('/CreaPost');
  await expect(postText(page)).toHaveValue('Iniziato in Home');
});

test('a draft saved in one tab is neither overwritten by another, nor in its way', async ({
  world,
}) => {
  const first = await world.visit({ as: 'giulia', path: '/Home' });
  const second = await first.context().newPage();
  await second.goto('/Home');
  await postText(first).fill('Dalla prima scheda');
  await postText(second).fill('Dalla seconda scheda');
  // The first tab saves and its question closes. The second then finds a draft that is not its
  // own, and its question stays open with the alert checked below.
  for (const page of [first, second]) {
    await press(page, 'Editor avanzato');
    await press(page, 'Chiudi editor');
    await press(page, 'Salva bozza');
    if (page === first) await expect(question(page)).toBeHidden();
  }
  await expect(question(second).getByRole('alert')).toContainText('Un’altra scheda ha già salvato');

  // A new post goes out beside it.
  await press(second, 'Continua a scrivere');
  await chooseAudience(second, 'Tutti');
  await fullEditor(second).getByRole('button', { name: 'Pubblica', exact: true }).click();
  await expect(feedPost(second, 'Dalla seconda scheda')).toBeVisible();
  // After the reload the saved draft must still be the first tab's: publishing from the second has
  // neither replaced nor removed it.
  await second.reload();
  await press(second, 'Bozza salvata: apri menu');
  await press(second, 'Riprendi bozza');
  await expect(fullEditor(second).getByRole('textbox')).toHaveValue('Dalla prima scheda');
});

test('a post that another tab has brought to its end can be left', async ({ world }) => {
  const first = await world.visit({ as: 'giulia', path: '/Home' });
  await postText(first).fill('Una volta sola');
  await chooseAudience(first, 'Tutti');
  // The post reaches the backend but this tab does not learn of it, and goes on offering
  // "Riprova".
  await loseReply(first, 'manage_post');
  await press(first, 'Pubblica');
  await expect(first.getByRole('button', { name: 'Riprova' }).first()).toBeVisible();

  const second = await first.context().newPage();
  await second.goto('/Home');
  await press(second, 'Invio da verificare: apri bozza');
  await press(second, 'Riprendi bozza');
  // The second tab repeats the same sending and brings it to its end, while the first still
  // believes that it is open.
  await second.getByRole('dialog').getByRole('button', { name: 'Riprova' }).click();
  await expect(fullEditor(second)).toBeHidden();

  await first.bringToFront();
  await tabBar(first).getByRole('link', { name: 'Messaggi' }).click();
  await press(first, 'Salva bozza');
  await expect(first.getByText('L’invio si è già concluso')).toBeVisible();
  await expect(first).toHaveURL('/Messaggi');
  // Sent from two tabs, stored once.
  expect(world.backend.db.all("SELECT 1 FROM post WHERE content = 'Una volta sola'")).toHaveLength(
    1,
  );
});
