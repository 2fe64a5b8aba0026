/*
 * Tests the feed as it is read, left, refreshed and cut off. Other people's posts are published
 * straight to the backend while a page is open, and the page has to announce them without moving
 * what is being read. The later tests interrupt this with held or failing reads, expired tokens
 * and closed channels, and expect the posts already shown to stay and the missed ones to be caught
 * up. Where time matters, the test moves the clock instead of waiting.
 */
import {
  content,
  expect,
  holdCall,
  hour,
  navigate,
  type Page,
  press,
  pullDown,
  scrollTop,
  setHidden,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { changeConnection } from '../network/steps.ts';
import { loseFirstJoins } from './steps.ts';

const posts = (page: Page) => page.getByRole('article');
const feedReads = '**/rpc/get_post_feed';

async function leave(page: Page): Promise<void> {
  const tabs = page.getByRole('navigation', { name: 'Navigazione principale' });
  await tabs.getByRole('link', { name: 'Lavoro' }).tap();
  await page.waitForURL('**/Lavoro');
}

test('keeps the room of a card that is not drawn, so that nothing moves when it is', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  await posts(page).first().waitFor();
  // Handles stay with these rows, whereas a locator would look for the class again and could lose
  // a row once its card is drawn.
  const rows = await page.locator('.ql-feed > :has(> .ql-post-far)').elementHandles();
  const heights = () => Promise.all(rows.map(async (row) => (await row.boundingBox())!.height));
  const kept = await heights();
  // With no rows the comparison at the end would pass without having tested anything.
  expect(rows.length).toBeGreaterThan(8);
  for (const row of rows) {
    await row.scrollIntoViewIfNeeded();
    await row.waitForSelector('article');
  }
  const moved = (await heights()).map((height, at) => Math.abs(height - kept[at]!));
  // Up to 2 pixels are allowed: a row that goes from 400 to 402 passes, one that goes to 403 is
  // listed with its 3.
  expect(moved.filter((pixels) => pixels > 2)).toEqual([]);
});

test('reads on, leaves for another page and comes back to the same place and tab', {
  tag: '@sparing',
}, async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await posts(page).first().waitFor();
  const rows = page.locator('.ql-feed .ql-post-card');
  const before = await rows.count();
  await page.getByRole('button', { name: 'Carica altri 20 post' }).tap();
  await expect.poll(() => rows.count()).toBeGreaterThan(before);

  // What is drawn or inserted above may still move the page.
  let left = 0;
  // Compares the position with that of the poll before, half a second earlier. Readings of 2600,
  // 2640 and 2640 end the wait at the third, and left then holds the place to come back to.
  const isAtRest = async () => {
    const before = left;
    left = await scrollTop(page);
    return left === before;
  };
  await expect.poll(isAtRest, { intervals: [500] }).toBe(true);
  // A place near the top would be found again even if nothing had been remembered.
  expect(left).toBeGreaterThan(2000);
  await leave(page);
  await page.goBack();
  await expect.poll(() => scrollTop(page)).toBe(left);

  await content(page).evaluate((main) => main.scrollTo(0, 0));
  await page.getByRole('tab', { name: 'Collegati' }).tap();
  await posts(page).first().waitFor();
  await leave(page);
  await page.goBack();
  await page.getByRole('tab', { name: 'Collegati', selected: true }).waitFor();
});

test('whoever was accepted meanwhile stands among the connections’ posts until they leave', async ({
  world,
}) => {
  // The newest of all would wait behind the button for new posts, and at night his is.
  await publishedPost(world, 'sara', 'Buonanotte a chi impasta.');
  const page = await world.visit({ as: 'giulia' });
  await page.getByRole('tab', { name: 'Collegati' }).click();
  await posts(page).first().waitFor();
  const his = posts(page).filter({ hasText: 'il segreto dell’impasto' });
  await expect(his).toHaveCount(0);
  await navigate(page, '/Network');
  await page.getByText('Ricevute').first().click();
  await page.getByRole('button', { name: /^Accetta/ }).click();
  // The empty list shows that the acceptance is done, so the feed is not reached before it counts.
  await page.getByText('Le nuove richieste ricevute compariranno qui.').waitFor();
  await page.goBack();
  await expect(his).toHaveCount(1);
  await changeConnection(world, 'remove', 'davide', 'giulia');
  // The connection is ended from the other side, and his post goes while the page stays open.
  await expect(his).toHaveCount(0);
});

test('says at once that somebody published, and moves nothing until asked', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  const top = posts(page).first();
  const first = await top.getAttribute('id');
  await publishedPost(world, 'marco', 'Il ponte di via Po riapre domani.');
  const news = page.getByRole('button', { name: '1 nuovo post' });
  await news.waitFor();
  // The new post is announced, but the first card is still the same one.
  expect(await top.getAttribute('id')).toBe(first);
  await news.tap();
  await expect(top).toContainText('Il ponte di via Po riapre domani.');
  await expect(top).toBeInViewport({ ratio: 0.9 });

  await publishedPost(world, 'sara', 'Io ci sarò!');
  await news.waitFor();
  // Pulling down brings the new post as well, without a press on the button.
  await pullDown(page);
  await expect(top).toContainText('Io ci sarò!');
});

test('a read that slept with the laptop, until its token had expired, leaves the posts there', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', clock: true });
  await posts(page).first().waitFor();
  // The hold comes before the post that sets off a read, so that this read is caught with the
  // token it was sent with.
  const wake = await holdCall(page, 'get_post_feed');
  const asked = page.waitForRequest(feedReads);
  // A pull would join a read that is already on its way, and be held by nobody.
  await publishedPost(world, 'sara', 'Io ci sarò!');
  // Time may pass only once the read is on its way, or it would leave with a newer token.
  await asked;
  await world.passTime(2 * hour);
  await publishedPost(world, 'marco', 'Il ponte di via Po riapre domani.');
  // The page may also ask for the new post meanwhile, with its new token.
  const refused = page.waitForResponse(
    (reply) => reply.url().endsWith('get_post_feed') && reply.status() === 401,
  );
  // The held read now reaches the backend with a token two hours old. The wait for its refusal was
  // set up beforehand, so that a quick reply is not missed.
  wake();
  await refused;
  // Both posts are counted, the one whose read was refused and the one published during the sleep.
  await press(page, '2 nuovi post');
  await expect(posts(page).filter({ hasText: 'Il ponte di via Po' })).toBeVisible();
});

test('shows the first posts without live connections, and keeps them when the backend fails or talks nonsense', async ({
  world,
}) => {
  // Without pictures, which come after the words, the first post reads the same throughout.
  await publishedPost(world, 'marco', 'Il ponte di via Po riapre domani.');
  const page = await world.visit({ as: 'sara', blockSockets: true });
  await expect(posts(page).first()).toContainText('Il ponte di via Po riapre domani.');
  // Kept word for word, to compare with after the failures.
  const first = await posts(page).first().innerText();
  const retry = page.getByRole('button', { name: 'Feed non aggiornato. Riprova' });
  await page.route(feedReads, (route) => route.fulfill({ status: 503, json: {} }));
  // A pull joins a read that is already on its way, and that one may succeed.
  await expect(async () => {
    await pullDown(page);
    await expect(retry).toBeVisible({ timeout: 5000 });
  }).toPass();
  const nonsense = page.waitForResponse(feedReads);
  // The route added last is asked first, so this one takes over from the 503. The reply is valid
  // JSON with status 200, but its item is a number and not a post.
  await page.route(feedReads, (route) => route.fulfill({ json: { items: [7] } }));
  await retry.tap();
  await nonsense;
  await retry.waitFor();
  // The text is compared after the button has come back, when the nonsense has been dealt with.
  expect(await posts(page).first().innerText()).toBe(first);
  // Takes away both routes, so the next read reaches the backend.
  await page.unroute(feedReads);
  await retry.tap();
  await retry.waitFor({ state: 'detached' });
});

test('what happened while the live channels could not be joined, or were closed, shows once they stand', async ({
  world,
}) => {
  // With no earlier notifications, the signal at the end has to come from Luca's request.
  world.backend.db.run('DELETE FROM notification');
  const later = await publishedPost(world, 'marco', 'Domani si lavora in quota.');
  const { remove } = await publishedPost(world, 'marco', 'Il ponte di via Po riapre domani.');
  // The joins have to be intercepted before the app starts, so the page is opened without an
  // address first.
  const page = await world.visit({ as: 'sara', path: null, clock: true });
  const { untilLost, closeAll } = await loseFirstJoins(page, ['post-activity']);
  await page.goto('/Home');
  const post = posts(page).filter({ hasText: 'Il ponte di via Po' });
  await post.waitFor();
  await untilLost();
  // Deleted while no channel stands, so no live message can tell the page of it.
  await remove();
  // The join is given up, and tried again a moment later.
  await world.passTime(11_000);
  await world.passTime(3000);
  await expect(post).toHaveCount(0);

  await world.settle();
  // The second half closes channels that were already joined. A deleted post and a new request
  // both happen in the gap, and both have to show afterwards.
  closeAll();
  await later.remove();
  await changeConnection(world, 'request', 'luca', 'sara');
  await world.passTime(6000);
  await expect(posts(page).filter({ hasText: 'Domani si lavora' })).toHaveCount(0);
  await expect(page.getByText('Segnali da leggere')).toBeAttached();
});

test('whoever missed more than 200 posts finds the newest, also behind another page', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  /** Somebody who reads further down leaves the phone, and much is published meanwhile. */
  const missMany = async (shift: string) => {
    // A read that is still under way would meet only some of them.
    await world.settle();
    await setHidden(page);
    // 225 posts are more than the 200 that the title speaks of, so the page cannot catch up post
    // by post.
    for (let left = 225; left > 0; left -= 1) await publishedPost(world, 'marco', shift);
    await setHidden(page, false);
  };
  const readOn = async () => {
    await posts(page).first().waitFor();
    // Away from the top, a later position of 0 shows that the page has moved there itself.
    await content(page).evaluate((main) => main.scrollTo(0, 2500));
    await expect.poll(() => scrollTop(page)).toBeGreaterThan(2000);
  };
  await readOn();
  // A comment that was begun stays where it is until it is closed.
  await page.getByRole('button', { name: 'Apri commenti' }).nth(3).click();
  const comment = page.getByRole('textbox', { name: 'Scrivi un commento' });
  await comment.fill('A metà della frase');
  await missMany('Mattina');
  await world.settle();
  // The new posts are waiting, but putting them in now would take the unfinished comment away.
  await expect(comment).toHaveValue('A metà della frase');
  await press(page, 'Chiudi commenti');
  await page.getByText('Ci sono molti nuovi post').waitFor();
  expect(await scrollTop(page)).toBe(0);
  await expect(posts(page).first()).toContainText('Mattina');

  await readOn();
  await leave(page);
  await missMany('Sera');
  await world.settle();
  // This time the posts were missed while another page stood in front, so going back must show the
  // newest and not the old place.
  await page.goBack();
  await expect(posts(page).first()).toContainText('Sera');
  await expect.poll(() => scrollTop(page)).toBe(0);
});
