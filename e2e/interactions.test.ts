/*
 * Plays out likes, votes, reposts and news in a browser against one `world` that all tests here
 * share. Posts are found by what they contain and then held by their id, because the first match
 * changes as soon as a like is given or the feed moves. As the tests share a backend, like counts
 * are compared with a value read beforehand and not with fixed numbers. Changes that arrive from
 * elsewhere or after a reply are polled for.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { desktop, openWorld } from './harness.ts';

const world = openWorld();
/** Slow enough for cards to be drawn: none are while the page flies by. */
const reading = { interval: 150, timeout: 15_000 };

/** A post that stays the same one while others come and go. */
async function pin(post: Locator): Promise<Locator> {
  // A locator is looked up anew at each use. One that asks for a `Metti like` button would jump to
  // the next post once this one is liked, so the id is read once and used from then on.
  await post.scrollIntoViewIfNeeded();
  return post.page().locator(`#${await post.getAttribute('id')}`);
}

/** The first post of the feed with a poll. */
async function postWithPoll(page: Page): Promise<Locator> {
  const post = page
    .getByRole('article')
    .filter({ has: page.getByLabel('Sondaggio') })
    .first();
  // Without a first post there is nothing to scroll through, and the rounds below would be spent
  // on an empty feed.
  await page.getByRole('article').first().waitFor();
  await expect
    .poll(async () => {
      // Each round looks first and scrolls 400 px only if nothing was found. At 150 ms a round, 15
      // seconds allow about 100 rounds, or some 40,000 px.
      if (await post.count()) return true;
      await page.locator('#quillorant-content').evaluate((main) => main.scrollBy(0, 400));
      return false;
    }, reading)
    .toBe(true);
  return pin(post);
}

/** Not the number that rolls away. */
const likesOf = async (post: Locator) =>
  Number(
    await post.getByLabel('Mostra persone a cui piace').locator('[data-count-current]').innerText(),
  );

it('likes, votes and reposts reach the other person, and are still there after a reload', async () => {
  const [sara, marco] = await Promise.all([
    world.visit({ as: 'sara' }),
    world.visit({ as: 'marco' }),
  ]);
  // Both searches must end at the same post, since Marco's count is expected to follow Sara's
  // click.
  const hers = await postWithPoll(sara);
  const his = await postWithPoll(marco);
  const before = await likesOf(his);

  await hers.getByRole('button', { name: 'Metti like' }).click();
  await hers.getByRole('button', { name: 'Rimuovi like' }).waitFor();
  // Marco's page is neither reloaded nor touched: the new count has to reach it by itself.
  await expect.poll(() => likesOf(his)).toBe(before + 1);

  const poll = hers.getByLabel('Sondaggio');
  await poll.getByRole('button').first().click();
  await poll.getByText('Puoi cambiare scelta').waitFor();
  await hers.getByRole('button', { name: 'Riposta' }).click();
  await sara.getByText('Post ripostato').waitFor();

  const id = await hers.getAttribute('id');
  // An element id such as `post-42` becomes `/Post?id=42`. `hers` goes on working after the load
  // because it looks for that same element id.
  await sara.goto(`/Post?id=${id!.replace('post-', '')}`);
  await hers.getByRole('button', { name: 'Rimuovi like' }).waitFor();
  await hers.getByRole('button', { name: 'Rimuovi repost' }).waitFor();
  await hers.getByText('Puoi cambiare scelta').waitFor();
  await hers.getByRole('button', { name: 'Mostra persone a cui piace' }).click();
  await sara.getByRole('dialog').getByRole('link', { name: 'Sara Conti' }).click();
  await sara.waitForURL('**/ProfiloLavoratore?workerId=*');
});

it('a like whose reply is lost can be sent again, by keyboard too', async () => {
  const page = await world.visit({ as: 'giulia', size: desktop });
  // Only the first request is cut off, so the retry below gets through to the backend.
  await page.route('**/rpc/manage_post_like', (route) => route.abort(), { times: 1 });
  const heart = page.getByRole('button', { name: 'Metti like' });
  const post = await pin(page.getByRole('article').filter({ has: heart }).first());
  const before = await likesOf(post);
  await post.getByRole('button', { name: 'Metti like' }).press('Enter');
  await page.getByText("Errore nell'aggiornare il like").waitFor();
  // The count has to be back at its old value here. Otherwise the `before + 1` at the end could
  // come from the failed attempt and not from the retry.
  expect(await likesOf(post)).toBe(before);
  await page.getByRole('button', { name: 'Riprova' }).press('Enter');
  await expect.poll(() => likesOf(post)).toBe(before + 1);
});

it('the editorial team publishes news, and everybody reads them', async () => {
  const editor = await world.visit({ as: 'admin', path: '/News' });
  await editor.getByRole('button', { name: 'Pubblica una notizia' }).click();
  const field = (name: string) => editor.getByRole('textbox', { name });
  await field('Titolo').fill('Stagionali, firmato il nuovo accordo');
  await field('Link HTTPS alla fonte').fill('https://www.example.org/stagionali');
  await field('Nome della fonte').fill('Il Corriere dei Campi');
  await field('Riassunto').fill('Paga minima più alta e alloggi controllati.');
  await editor.getByLabel('Data e ora della notizia').fill('2026-03-01T10:00');
  await editor.getByRole('combobox', { name: 'Argomento' }).selectOption('Sindacati');
  await editor.getByRole('checkbox').check();
  await editor.getByRole('button', { name: 'Pubblica per tutti gli utenti' }).click();
  await editor.getByRole('button', { name: 'Rimuovi dall’elenco' }).first().waitFor();

  const reader = await world.visit({ as: 'sara', path: '/News?cats=sindacati' });
  await reader.getByRole('heading', { name: 'Stagionali, firmato il nuovo accordo' }).waitFor();
  // `count()` does not wait, so this means something only after the heading has shown that the
  // list is there.
  expect(await reader.getByRole('button', { name: 'Rimuovi dall’elenco' }).count()).toBe(0);
  // One topic line for each article: three articles with only two such lines would mean that the
  // filter let another topic through.
  expect(await reader.getByText(/^Sindacati · /).count()).toBe(
    await reader.getByRole('article').count(),
  );
});
