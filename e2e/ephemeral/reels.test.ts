import {
  desktop,
  expect,
  failCall,
  holdCall,
  loseReply,
  minute,
  nextReply,
  openPhoneShell,
  press,
  pullDown,
  setHidden,
  swipe,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { currentReel, reelCard, reelViewer, videoState, waitForRest } from './steps.ts';

const giulias = /Dalla tavola grezza/;

test('Reels move by touch, are silent until asked, and stop while the page is hidden', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: '/Home', clock: true });
  await reelCard(page, giulias).click();
  await expect(currentReel(page)).toContainText(giulias);
  await expect.poll(() => videoState(page)).toBe('muted');
  await swipe(
    page,
    [600, 500, 350, 200, 100].map((y) => ({ x: 150, y })),
  );
  await expect(currentReel(page)).toContainText('Tortellini');
  await waitForRest(page);
  await press(page, 'Attiva audio');
  await expect.poll(() => videoState(page)).toBe('aloud');
  const cover = currentReel(page).locator('> img');
  await expect(cover).toBeVisible();
  await setHidden(page);
  await expect.poll(() => videoState(page)).toBe('still');
  await world.passTime(2 * minute);
  const addresses = await holdCall(page, 'ephemeral-media');
  await setHidden(page, false);
  // Until there are others, the cover stands where it was, and the page is not black.
  await expect(currentReel(page).getByRole('status')).toBeVisible();
  await expect(cover).toBeVisible();
  addresses();
  await expect.poll(() => videoState(page)).toBe('aloud');
  await world.passTime(2 * minute);
  await expect.poll(() => videoState(page)).toBe('aloud');
});

test('a Reel goes on after the phone’s notifications were pulled down over it', async ({
  world,
}) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'marco', path: '/Home', shell });
  await reelCard(page, giulias).click();
  await expect.poll(() => videoState(page)).toBe('muted');
  const video = reelViewer(page).locator('video');
  const position = () => video.evaluate((player: HTMLVideoElement) => player.currentTime);
  await shell.emit('App', 'appStateChange', { isActive: false });
  await expect.poll(() => videoState(page)).toBe('still');
  await shell.emit('App', 'appStateChange', { isActive: true });
  await expect.poll(() => videoState(page)).toBe('muted');

  // Whoever was in another application sees the rest of it, not its beginning.
  await video.evaluate(async (player: HTMLVideoElement) => {
    const isThere = new Promise((end) => player.addEventListener('seeked', end, { once: true }));
    player.currentTime = 3;
    await isThere;
  });
  await shell.toBackground();
  await expect(video).toHaveCount(0);
  await shell.toForeground();
  await expect.poll(() => videoState(page)).toBe('muted');
  expect(await position()).toBeGreaterThanOrEqual(3);
});

test('Reels move by wheel and keyboard, and their author can be contacted', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/Home', size: desktop });
  await press(page, 'Vedi tutti i Reel');
  await expect(currentReel(page)).toContainText('Novanta secondi');
  await press(page, 'Contatta');
  await expect(reelViewer(page).getByRole('button', { name: 'Richiesta inviata' })).toBeDisabled();
  // One notch, beside the picture.
  await page.mouse.move(100, 300);
  await page.mouse.wheel(0, 100);
  await expect(currentReel(page)).toContainText(giulias);
  await page.keyboard.press('ArrowDown');
  await expect(currentReel(page)).toContainText('Tortellini');
  await page.keyboard.press('Escape');
  await expect(reelViewer(page)).toBeHidden();
});

test('a like, a comment and an archive on one side are right on the other', {
  tag: '@sparing',
}, async ({ world }) => {
  const marco = await world.visit({ as: 'marco', path: '/Home' });
  // The view is counted by the same procedure as the like.
  const viewed = nextReply(marco, 'manage_ephemeral_interaction');
  await reelCard(marco, giulias).click();
  await viewed;
  await failCall(marco, 'manage_ephemeral_interaction', { times: 2 });
  const failed = marco.waitForEvent('console', (line) => line.text().includes('Like toggle'));
  await currentReel(marco).getByLabel('Metti like').click();
  await failed;
  // Of one that only lost its reply nobody hears.
  await loseReply(marco, 'manage_ephemeral_interaction');
  await currentReel(marco).getByLabel('Metti like').press('Enter');
  await expect(currentReel(marco).getByLabel('Rimuovi like')).toHaveAttribute(
    'aria-disabled',
    'false',
  );

  await press(marco, 'Apri commenti');
  await expect(marco.getByText('Precisione da orologiaio')).toBeVisible();
  const field = marco.getByPlaceholder('Scrivi un commento...');
  await loseReply(marco, 'manage_ephemeral_comment', { only: '"create"' });
  await field.fill('Che pialla usi?');
  await field.press('Enter');
  await field.fill('E che legno?');
  const comment = { hasText: 'Che pialla usi?' };
  await expect(
    marco.getByRole('listitem').filter(comment).getByLabel('Azioni commento'),
  ).toBeVisible();
  await expect(field).toHaveValue('E che legno?');

  const giulia = await world.visit({ as: 'giulia', path: '/Home' });
  await reelCard(giulia, giulias).click();
  await expect(currentReel(giulia)).toContainText(/3\s*7$/);
  await press(giulia, 'Apri commenti');
  await expect(giulia.getByRole('listitem').filter(comment)).toHaveCount(1);
  await giulia.getByRole('listitem').filter(comment).getByLabel('Azioni commento').click();
  await giulia.getByRole('menuitem', { name: 'Blocca autore' }).click();
  await expect(giulia.getByRole('alertdialog')).toContainText('Vale in tutta l’app');
  await press(giulia, 'Annulla');
  await expect(giulia.getByRole('alertdialog')).toBeHidden();
  await giulia.keyboard.press('Escape');
  await press(giulia, 'Azioni Reel');
  await giulia.getByRole('menuitem', { name: 'Archivia Reel' }).click();
  await loseReply(giulia, 'manage_ephemeral_content');
  await press(giulia, 'Archivia');
  await expect(currentReel(giulia)).toContainText('Tortellini');
  await press(giulia, 'Chiudi');
  await expect(reelCard(giulia, /Tortellini/)).toBeVisible();
  await expect(reelCard(giulia, giulias)).toBeHidden();

  await marco.reload();
  await waitForApplication(marco);
  await expect(reelCard(marco, /Tortellini/)).toBeEnabled();
  await expect(reelCard(marco, giulias)).toBeHidden();
});

test('two tabs that like the same Reel both end with the one like', async ({ world }) => {
  const first = await world.visit({ as: 'marco', path: '/Home' });
  const second = await first.context().newPage();
  await second.goto(first.url());
  for (const page of [first, second]) await reelCard(page, giulias).click();
  for (const page of [first, second]) await currentReel(page).getByLabel('Metti like').click();
  for (const page of [first, second]) {
    await expect(currentReel(page).getByLabel('Rimuovi like')).toHaveAttribute(
      'aria-disabled',
      'false',
    );
    await expect(currentReel(page)).toContainText(/7$/);
  }
});

test('the author makes a new cover from the video, also after one that was refused', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await reelCard(page, giulias).click();
  const preview = page.getByAltText('Anteprima della nuova copertina del Reel');
  // It has only some seconds, which a busy machine can exceed.
  const expired = page.getByText('Preparazione scaduta.');
  const makeCover = async () => {
    do {
      if (await expired.isVisible()) await page.keyboard.press('Escape');
      await press(page, 'Azioni Reel');
      await page.getByRole('menuitem', { name: 'Rigenera copertina' }).click();
      await expect(preview.or(expired)).toBeVisible();
    } while (await expired.isVisible());
    await press(page, 'Salva copertina');
  };
  await failCall(page, 'manage_ephemeral_content', {
    only: '"replace_thumbnail"',
    status: 422,
    times: 1,
  });
  await makeCover();
  await expect(page.getByText('Non è possibile aggiornare questa copertina.')).toBeVisible();
  await page.keyboard.press('Escape');
  await makeCover();
  await expect(page.getByText('Copertina aggiornata.')).toBeVisible();
  await expect(currentReel(page)).toContainText(giulias);
});

test('a pull brings what is new to the Reels at the top of Home', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const cards = page.getByRole('region', { name: 'Flash Reel' }).getByRole('button');
  await expect(cards.nth(3)).toBeVisible();
  const before = await cards.allTextContents();
  const now = new Date().toISOString();
  const oldest = `SELECT id FROM ephemeral_content WHERE kind = 'reel' AND state = 'published'
    AND privacy = 'public' ORDER BY published_at LIMIT 1`;
  world.backend.db.run(
    `UPDATE ephemeral_content SET published_at = ?1, updated_at = ?1 WHERE id = (${oldest})`,
    now,
  );
  await pullDown(page);
  await expect.poll(() => cards.allTextContents()).not.toEqual(before);
});
