/*
 * Browser tests of how a track being listened to reaches the screen. The first has two people side
 * by side: Sara links, consents and shares in her settings, while Marco watches her post and
 * profile. The second follows the owner's own cards from page to page. The pages open with `clock:
 * true`, and `world.passTime` moves time on, so expiry and rereading are tested without a real
 * wait.
 */
import { expect, navigate, press, recordCalls, setHidden, test } from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import {
  chips,
  consent,
  link,
  liveCard,
  panel,
  profileMusic,
  settingsPath,
  shareTrack,
} from './steps.ts';

test('Marco sees the track that Sara shares, for a minute or until she disconnects', async ({
  world,
}) => {
  const sara = await world.visit({ as: 'sara', path: settingsPath, clock: true });
  const author = world.as('sara');
  await publishedPost(world, 'sara', 'Oggi si lavora con la musica.');
  const marco = await world.visit({ as: 'marco', path: '/Home', clock: true });
  const post = marco.getByRole('article').filter({ hasText: 'Oggi si lavora con la musica.' });
  await post.scrollIntoViewIfNeeded();
  await link(sara);
  // Measured before the consent and the sharing, so the later comparison shows that a chip
  // appearing in the post does not push the feed about.
  const { height } = (await post.boundingBox())!;
  await consent(sara).click();
  await shareTrack(sara);
  await expect(chips(marco).first()).toHaveText('Luci sul Naviglio - Marea Bassa');
  expect((await post.boundingBox())!.height).toBe(height);

  // Recorded from here on, after the chip has been shown, so that reads made for the first showing
  // are not counted.
  const reads = recordCalls(marco, 'get_spotify_author_activity');
  // One second over the minute that the panel announces, so the shared track has to be gone.
  await world.passTime(61_000);
  await expect(chips(marco)).toHaveCount(0);
  // Authors whose posts have only now come near may be asked about.
  expect(JSON.stringify(reads)).not.toContain(author.workerId);

  // The first sharing has run out, so without a second one the opened post and the profile would
  // have nothing to show.
  await shareTrack(sara);
  await post.getByRole('button', { name: /^Apri post di/ }).click();
  const opened = marco.locator('.ql-post-detail');
  await expect(chips(opened)).toBeVisible();
  await opened.getByRole('button', { name: /^Apri profilo di/ }).click();
  await expect(profileMusic(marco)).toContainText('Luci sul Naviglio');
  await press(sara, 'Scollega Spotify da tutto questo account');
  await expect(panel(sara)).toContainText('Spotify non collegato');
  // No `passTime` stands between the sharing and this, so it is the disconnection that hides the
  // track, not the end of the minute.
  await expect(profileMusic(marco)).toBeHidden();
});

test('the owner’s cards follow the player, and rest while the page is hidden', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Home', clock: true });
  const invitation = page.getByRole('region', { name: 'Spotify', exact: true });
  const words = invitation.getByText('Condividi il brano che stai ascoltando');
  // A text that is cut off has a scroll size larger than its client size, in width or in height.
  const isWhole = (text: Element) =>
    text.scrollWidth <= text.clientWidth && text.scrollHeight <= text.clientHeight;
  expect(await words.evaluate(isWhole)).toBe(true);
  await invitation.getByRole('link', { name: /Gestisci collegamento/ }).click();
  await link(page);
  await navigate(page, '/Home');
  await expect(liveCard(page)).toContainText('In ascolto');

  // The waiting starts before the click and is awaited after it; a page that opened quickly could
  // otherwise be missed.
  const opened = page.context().waitForEvent('page');
  await liveCard(page).getByRole('link', { name: 'Luci sul Naviglio' }).click();
  const player = await opened;
  await press(player, 'Metti in pausa');
  await expect(player.getByRole('status')).toContainText('In pausa');
  await player.close();
  // The pause was made in another page, so this one is given ten seconds to find out.
  await world.passTime(10_000);
  await expect(liveCard(page)).toContainText('In pausa');

  await setHidden(page);
  // Recorded only once the page is hidden. Seventy seconds is far longer than the ten in which the
  // visible card noticed the pause, so an empty list means that it rests.
  const reads = recordCalls(page, 'spotify-account');
  await world.passTime(70_000);
  expect(reads).toEqual([]);
  await setHidden(page, false);
  await expect(liveCard(page)).toContainText('In pausa');

  await navigate(page, '/ProfiloLavoratore');
  await page.getByRole('tab', { name: 'Attività' }).click();
  await expect(profileMusic(page)).toContainText('Ascolto personale');
  await expect(profileMusic(page)).toContainText('Luci sul Naviglio');

  // As a visitor she sees only what she shares.
  const { context_id } = world.as('sara').acting;
  await navigate(page, `/ProfiloLavoratore?workerId=${context_id}`);
  await expect(page.getByRole('article', { name: 'Profilo pubblico lavoratore' })).toBeVisible();
  // This test links the account but does not call `shareTrack`, so the public view of her own
  // profile has nothing to show.
  await expect(profileMusic(page)).toBeHidden();
});
