import {
  day,
  expect,
  failCall,
  loseReply,
  minute,
  press,
  setHidden,
  setOffline,
  swipe,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { changeConnection } from '../network/steps.ts';
import { bubble, openPaused, reelCard, ring, storyViewer } from './steps.ts';

test('Marco watches and likes a story, Giulia sees who did, and a day later it is gone', {
  tag: '@sparing',
}, async ({ world }) => {
  const marco = await world.visit({ as: 'marco', path: '/Home', clock: true });
  await expect(ring(marco, /Giulia/)).toHaveAttribute('data-active', 'true');
  await openPaused(marco, /Giulia/);
  await expect(storyViewer(marco).getByText('Noce nazionale, ultima passata')).toBeVisible();
  await expect(marco.locator('[aria-label^=Giulia] .ql-ring')).toHaveAttribute(
    'data-active',
    'false',
  );
  await loseReply(marco, 'manage_ephemeral_interaction');
  await press(marco, 'Metti like alla story');
  await expect(marco.getByLabel('Rimuovi like dalla story')).toHaveAttribute(
    'aria-disabled',
    'false',
  );
  await marco.reload();
  await waitForApplication(marco);
  await expect(ring(marco, /Giulia/)).toHaveAttribute('data-active', 'false');

  const giulia = await world.visit({ as: 'giulia', path: '/Home' });
  await openPaused(giulia, 'La tua');
  await expect(giulia.getByLabel('Apri dettagli story')).toHaveText(/4\s*3/);
  await press(giulia, 'Apri dettagli story');
  for (const name of ['Visualizzazioni', 'Like']) {
    await expect(giulia.getByRole('region', { name, exact: true })).toContainText('Marco');
  }
  await giulia.close();

  // Nothing but her picture's address, which is refused from then on, tells him that they are apart.
  await bubble(marco, /Giulia/).scrollIntoViewIfNeeded();
  await bubble(marco, /Giulia/)
    .locator('[data-post-media-ready=true]')
    .waitFor();
  await changeConnection(world, 'remove', 'giulia', 'marco');
  await world.passTime(2 * minute);
  await expect(bubble(marco, /Giulia/)).toBeHidden();
  await expect(bubble(marco, /Sara/)).toBeVisible();

  await world.passTime(day);
  await expect(marco.getByText('Racconta il tuo lavoro')).toBeVisible();
  await expect(bubble(marco, /Sara/)).toBeHidden();
});

test('stories go on by themselves, by a tap and by keys, and a swipe closes them', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: '/Home' });
  const viewer = storyViewer(page);
  await openPaused(page, /Sara/);
  await expect(viewer.getByText('Il menù lo decide il mercato')).toBeVisible();
  await page.keyboard.press('ArrowRight');
  await expect(viewer.getByText('Ne mancano solo quattrocento')).toBeVisible();
  await swipe(page, [{ x: 40, y: 450 }], 50);
  await expect(viewer.getByText('Il menù lo decide il mercato')).toBeVisible();
  await expect(viewer.getByText('Tutto il sito')).toBeVisible({ timeout: 60_000 });
  await swipe(page, [
    { x: 180, y: 120 },
    { x: 185, y: 180 },
    { x: 190, y: 300 },
  ]);
  await expect(viewer).toBeHidden();
});

test('an author whose stories were seen plays again, also while others have new ones', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: '/Home' });
  const title = storyViewer(page).getByText('Tutto il sito');
  for (const active of ['true', 'false']) {
    await expect(ring(page, /Irina/)).toHaveAttribute('data-active', active);
    await openPaused(page, /Irina/);
    await expect(title).toBeVisible();
    // It counts as seen only after a moment.
    await expect(page.locator('[aria-label^=Irina] .ql-ring')).toHaveAttribute(
      'data-active',
      'false',
    );
    await press(page, 'Chiudi story');
    await expect(storyViewer(page)).toBeHidden();
  }
  await expect(ring(page, /Sara/)).toHaveAttribute('data-active', 'true');
});

test('a story outlasts the background and says so when it cannot be fetched', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Home', clock: true });
  const picture = storyViewer(page).getByAltText('Story');
  await openPaused(page, /Irina/);
  await expect(picture).toBeVisible();
  await setHidden(page);
  await expect(picture).toBeHidden();
  await world.passTime(2 * minute);
  await setHidden(page, false);
  await expect(storyViewer(page).getByText('Tutto il sito')).toBeVisible();

  await setOffline(page);
  await world.passTime(2 * minute);
  await expect(storyViewer(page).getByRole('alert')).toContainText('Sei offline');
  await setOffline(page, false);
  await expect(picture).toBeVisible();

  await world.passTime(day);
  await expect(storyViewer(page).getByRole('alert')).toHaveText(/non è più disponibile\.$/);
});

test('a story is reported, and its author blocked, whose Reels go too', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Home' });
  const choose = async (name: string) => {
    await press(page, 'Apri menu story');
    await page.getByRole('menuitem', { name }).click();
  };
  await openPaused(page, /Sara/);
  await loseReply(page, 'report_ephemeral_content');
  await choose('Segnala story');
  await expect(page.getByText(/^Segnalazione (?:già )?inviata\.$/)).toBeVisible();
  expect(world.backend.db.all('SELECT 1 FROM ephemeral_report')).toHaveLength(1);
  await choose('Blocca autore');
  await expect(page.getByRole('alertdialog')).toContainText('Vale in tutta l’app');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Blocca autore' }).click();
  await expect(storyViewer(page)).toBeHidden();
  await expect(bubble(page, /Irina/)).toBeVisible();
  await expect(bubble(page, /Sara/)).toBeHidden();
  await expect(reelCard(page, /Dalla tavola/)).toBeVisible();
  await expect(reelCard(page, /Tortellini/)).toBeHidden();
});

test('a story that could not be deleted comes back', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const remove = async () => {
    await openPaused(page, 'La tua');
    await press(page, 'Apri menu story');
    await page.getByRole('menuitem', { name: 'Elimina story' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina story' }).click();
    await expect(storyViewer(page)).toBeHidden();
  };
  const repair = await failCall(page, 'ephemeral-media');
  await remove();
  await expect(page.getByText('Impossibile eliminare la story.')).toBeVisible();
  await expect(ring(page, 'La tua')).toHaveAttribute('data-active', 'false');
  await repair();
  await remove();
  // What is left is the bubble that creates one.
  await expect(ring(page, 'La tua')).toHaveAttribute('data-active', 'true');
});
