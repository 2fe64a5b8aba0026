import { profilePath } from '#core/routing/paths.ts';
import { actAs, expect, failCall, navigate, press, test } from '../harness/index.ts';
import { bubble, currentReel, reelCard, storyViewer } from './steps.ts';

const section = { name: 'Storie e Reel del profilo' };

test('a profile opened by its link plays its highlights and its own Reel', async ({ world }) => {
  const giulia = world.as('giulia').acting;
  const page = await world.visit({ as: 'marco', path: profilePath(giulia)! });
  await page.getByRole('tab', { name: 'Attività' }).click();
  const block = page.getByRole('region', section);
  await expect(bubble(page, /Giulia/)).toBeVisible();
  await expect(bubble(page, 'La tua')).toBeHidden();
  await block.getByRole('button', { name: 'Su misura' }).click();
  await expect(storyViewer(page).getByText('Solo incastri, nessuna vite')).toBeVisible();
  await expect(page.getByLabel('Metti like alla story')).toBeHidden();
  await press(page, 'Apri menu story');
  await page.getByRole('menuitem', { name: 'Segnala story' }).click();
  await expect(page.getByText('Segnalazione inviata.')).toBeVisible();
  await press(page, 'Chiudi story');
  await block.getByRole('button', { name: 'Vedi tutti' }).click();
  await expect(currentReel(page)).toContainText('Dalla tavola grezza');
});

test('a post and a chat show that their author has a story', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Home' });
  await page.getByLabel('Apri Stories dell’autore').first().click();
  await expect(storyViewer(page).getByLabel('Metti like alla story')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(storyViewer(page)).toBeHidden();
  await navigate(page, '/Messaggi');
  await expect(page.getByLabel('Giulia Ferrero ha una storia attiva')).toBeVisible();
});

test('a failed read is repeated, and a role that only reads is offered nothing else', async ({
  world,
}) => {
  const page = await world.visit({ as: 'irina', path: null });
  const repair = await failCall(page, 'get_ephemeral_content');
  await page.goto('/Home');
  const failure = page.getByRole('alert').filter({ hasText: 'Impossibile verificare le Stories.' });
  await expect(failure).toBeVisible();
  await repair();
  await failure.getByRole('button', { name: 'Riprova' }).click();
  await expect(bubble(page, 'La tua')).toBeVisible();
  await actAs(page, 'Ferrero Legno');
  await expect(bubble(page, 'La tua')).toHaveCount(1);
  await bubble(page, 'La tua').click();
  await expect(storyViewer(page).getByText('Si parte: consegna ad Alba')).toBeVisible();
  await expect(page.getByLabel('Apri menu story')).toBeHidden();
  await expect(page.getByLabel('Metti like alla story')).toBeHidden();
  await press(page, 'Chiudi story');
  await reelCard(page, /Novanta secondi/).click();
  await expect(currentReel(page).getByLabel('Metti like')).toBeDisabled();
  await press(page, 'Apri commenti');
  await expect(page.getByText('Accesso in sola lettura.')).toBeVisible();
});
