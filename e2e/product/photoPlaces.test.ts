/*
 * Uploads the same photo as a profile picture and in a comment, and a film as a story, then reads
 * back what the backend stored and looks for a position in it. Each upload is seen through on the
 * page before the next step. That order matters because filesSince looks only once, at the end,
 * and a file that came later would go unchecked.
 */
import { positionIn, samples } from '#core/files/samples.fixtures.ts';
import { publishedPost } from '../composer/steps.ts';
import { expect, press, test, type World } from '../harness/index.ts';
import { profileOf } from '../worker-profile/visit.ts';

const photo = { name: 'io.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(samples.jpeg(6)) };
const film = { name: 'qui.mp4', mimeType: 'video/mp4', buffer: Buffer.from(samples.film()) };

/** The files that were stored after that moment, as the backend gives them out. */
async function filesSince({ backend }: World, moment: string) {
  const sql = 'SELECT id FROM media_asset WHERE created_at > ?';
  const addresses = backend.command(
    ({ db, media }) =>
      db.all<{ id: string }>(sql, moment).map(({ id }) => media.address(media.find(id)!, 60)),
    'http://127.0.0.1',
  );
  const read = async (url: string) => (await backend.handle(new Request(url)))!.bytes();
  return Promise.all(addresses.map(({ signed_url }) => read(signed_url)));
}

test('a portrait, a photo in a comment and a filmed story do not tell where they were taken', async ({
  world,
}) => {
  // Taken before anything is uploaded. The query asks for files strictly later than this moment,
  // so one stored at the very same instant would not be found.
  const start = world.backend.clock.now();
  // Gives Marco something to comment on in Giulia's profile.
  await publishedPost(world, 'giulia', 'Si comincia');
  const page = await world.visit({ as: 'giulia', path: '/ProfiloLavoratore' });
  await page.locator('input[name=profile_image]').setInputFiles(photo);
  await page.getByRole('dialog').getByRole('button', { name: 'Salva' }).click();
  await expect(page.getByText('Immagine aggiornata')).toBeVisible();

  const marco = await world.visit({ as: 'marco', path: profileOf(world, 'giulia') });
  await marco.getByRole('tab', { name: 'Attività' }).click();
  const posts = marco.getByRole('region', { name: 'Post del profilo' });
  await posts.getByRole('button', { name: 'Apri commenti' }).first().click();
  await marco.getByRole('dialog').locator('input[type=file]').setInputFiles(photo);
  await press(marco, 'Invia commento');
  await expect(marco.getByRole('img', { name: 'Immagine allegata al commento' })).toBeVisible();

  await page.goto('/CreaStory?returnTo=Home');
  await page.locator('.ql-creator-shell input[type=file]').setInputFiles(film);
  for (const name of ['Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);

  const files = await filesSince(world, start);
  // An empty list would pass the next check, so the three uploads must have left at least three
  // files. Further ones are welcome and are examined too.
  expect(files.length).toBeGreaterThanOrEqual(3);
  expect(files.map(positionIn)).toEqual(files.map(() => null));
});
