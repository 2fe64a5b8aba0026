/*
 * Tests a post with two people who have it open at the same time, then the pictures of a post with
 * the keyboard. Both tests share the world opened below, so the second one starts from what the
 * first has left, without the deleted post. In the first, neither page is reloaded after the post
 * is open: comments and deletions have to arrive by themselves.
 */
import { expect, it } from 'vitest';
import { openWorld } from './harness.ts';

const world = openWorld();

it('two people talk about a post, and its author takes it back', async () => {
  const [sara, giulia] = await Promise.all([
    world.visit({ as: 'sara' }),
    world.visit({ as: 'giulia' }),
  ]);
  const own = giulia.getByRole('article', { name: 'Post di Giulia Ferrero' }).first();
  await own.scrollIntoViewIfNeeded();
  await own.getByRole('button', { name: 'Apri post di Giulia Ferrero' }).click();
  await giulia.waitForURL('**/Post?id=*');
  // Sara opens the very post that Giulia chose, by the path and id in Giulia's address.
  const { pathname, search } = new URL(giulia.url());
  await sara.goto(pathname + search);

  const say = async (page: typeof sara, text: string) => {
    await page.getByRole('textbox', { name: 'Scrivi un commento' }).fill(text);
    await page.getByRole('button', { name: 'Invia commento' }).click();
  };
  await say(sara, 'Passo domani mattina');
  // Five seconds bound how long a comment may take to reach the other page.
  await giulia.getByText('Passo domani mattina', { exact: true }).waitFor({ timeout: 5000 });
  await say(giulia, 'Ti aspetto alle nove');
  await sara.getByText('Ti aspetto alle nove', { exact: true }).waitFor({ timeout: 5000 });

  // A click fails when several buttons match, so Sara must not be offered to delete Giulia's
  // comment. The second click confirms in the dialog.
  await sara.getByRole('button', { name: 'Elimina' }).click();
  await sara.getByRole('alertdialog').getByRole('button', { name: 'Elimina' }).click();
  await sara.getByText('Passo domani mattina', { exact: true }).waitFor({ state: 'detached' });

  const post = giulia.getByRole('article');
  await post.getByRole('button', { name: 'Altre azioni del post' }).click();
  await post.getByRole('button', { name: 'Azioni post' }).click();
  await giulia.getByRole('menuitem', { name: 'Elimina' }).click();
  await post.getByRole('button', { name: 'Sì' }).click();
  await giulia.waitForURL('**/Home');
  // Sara still has the post open when its author deletes it, and gets a notice in its place.
  await sara.getByText('Post non disponibile').waitFor();
  expect(await sara.getByRole('article').count()).toBe(0);
});

it('pictures of a post open over the page and give the focus back', async () => {
  const page = await world.visit({ as: 'sara' });
  const picture = page.getByRole('button', { name: 'Apri immagine del post' }).first();
  await picture.scrollIntoViewIfNeeded();
  await picture.focus();
  await page.keyboard.press('Enter');
  const viewer = page.getByRole('dialog', { name: 'Visualizzazione immagini' });
  await viewer.getByRole('img', { name: 'Immagine del post' }).waitFor();
  await page.keyboard.press('Escape');
  // The focus is read once below, so the viewer has to be gone by then.
  await viewer.waitFor({ state: 'detached' });
  expect(await picture.evaluate((button) => button === document.activeElement)).toBe(true);
});
