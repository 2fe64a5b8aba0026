/*
 * Covers what a person can do around a page that was first shown from its saved copy: go
 * elsewhere, return, and use the live page. Both tests wait until the copy is stored, make calls
 * fail or wait, and then reload, so that the copy is on screen before live answers come.
 */
import { everyCall, expect, failCall, holdCall, tabBar, test } from '../harness/index.ts';
import { saved, untilSaved } from './steps.ts';

test.use({ waitsForLivePage: false });

test('from a saved page whose live one does not come, one can go elsewhere', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  await untilSaved(page, 'messages');
  const repair = await failCall(page, 'manage_chat_conversations');
  await page.reload();
  const retry = page.getByRole('button', { name: 'Pagina non aggiornata. Riprova' });
  await expect(retry).toBeVisible();
  await expect(saved(page).getByText('Chiara Lombardi')).toBeVisible();

  await tabBar(page).getByRole('link', { name: 'Lavoro' }).click();
  await expect(page.getByRole('heading', { name: 'Hub Lavoro' })).toBeVisible();
  // The copy belongs to Messaggi and must go with it.
  await expect(saved(page)).toHaveCount(0);
  await tabBar(page).getByRole('link', { name: 'Messaggi' }).click();
  // The call is mended only after the return to Messaggi, so the page has to recover by itself.
  // The conversation id in the address then proves that a live page took the click.
  await repair();
  await page
    .getByRole('button', { name: /Chiara Lombardi/ })
    .first()
    .click();
  await expect(page).toHaveURL(/conversationId=/);
});

test('one’s profile as visitors see it can be used again after a second visit', async ({
  world,
}) => {
  const path = `/ProfiloLavoratore?workerId=${world.as('giulia').workerId}`;
  const page = await world.visit({ as: 'giulia', path });
  await untilSaved(page, 'profile-preview-owner');
  const answer = await holdCall(page, everyCall);
  await page.reload();
  await expect(saved(page).getByText('Anteprima profilo')).toBeVisible();
  answer();
  await saved(page).waitFor({ state: 'detached' });
  // A click waits until its target can receive it, so a live page that stayed covered would time
  // out here.
  await page.getByRole('tab', { name: 'Esperienza' }).click();
});
