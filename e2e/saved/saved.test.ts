import {
  dropCall,
  everyCall,
  expect,
  holdCall,
  kept,
  type Page,
  recordCalls,
  signOut,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { saved, untilSaved } from './steps.ts';

async function seeHome(page: Page): Promise<string> {
  const text = await page.locator('.ql-post-text').first().textContent();
  await untilSaved(page, 'home');
  return text!;
}

/** Found and measured in one go: a card may be drawn in between. */
const places = (page: Page, within: string) =>
  page.locator(within).evaluate((root) =>
    [...root.querySelectorAll('h1, [role=tab], .ql-post-text, .ql-post-media, .ql-post-dock')]
      .map((part) => part.getBoundingClientRect())
      .filter(({ top }) => top < innerHeight)
      .map(({ x, y, width, height }) => [x, y, width, height].map(Math.round)),
  );

test('paints the last Home before the backend says a word, and nothing moves when it does', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  const sentence = await seeHome(page);
  expect((await kept(page)).text).not.toContain(sentence.slice(0, 30));

  const answer = await holdCall(page, everyCall);
  await page.addInitScript(() => {
    const shifts: number[] = [];
    Object.assign(globalThis, { shifts });
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries())
        shifts.push((entry as unknown as { value: number }).value);
    }).observe({ type: 'layout-shift', buffered: true });
  });
  await page.reload();
  await saved(page).waitFor();
  expect(await saved(page).locator('.ql-post-text').first().textContent()).toBe(sentence);
  const pictures = await saved(page)
    .locator('img')
    .evaluateAll((images: HTMLImageElement[]) => images.map((image) => image.naturalWidth > 0));
  expect(pictures.length).toBeGreaterThan(1);
  expect(pictures).not.toContain(false);

  const before = await places(page, '[data-cached-primary-page]');
  answer();
  await saved(page).waitFor({ state: 'detached' });
  expect(await places(page, '#quillorant-content')).toEqual(before);
  expect(await page.evaluate(() => Reflect.get(globalThis, 'shifts') as number[])).toEqual([]);
});

test('asks for nothing twice between the saved Home and the live one', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await seeHome(page);
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (/^\/(?:rest|functions)\//.test(pathname)) asked.push(pathname + request.postData());
  });
  // What was asked on behalf of the saved page is all there before the application is.
  const release = await holdCall(page, /\/assets\/AppShell-/);
  await page.reload({ waitUntil: 'commit' });
  await saved(page).waitFor();
  await expect.poll(() => asked.some((call) => call.includes('/ephemeral-media'))).toBe(true);
  release();
  await saved(page).waitFor({ state: 'detached' });
  expect(asked.filter((call, index) => asked.indexOf(call) !== index)).toEqual([]);
});

test('a tap on the saved Home does not reach the live page beneath', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await seeHome(page);
  const likes = recordCalls(page, 'manage_post_like');
  // The saved page stays for as long as the live one waits for its pictures.
  const sendPictures = await holdCall(page, /\/functions\/v1\//);
  await page.reload();
  const heart = page.locator('main .ql-post-like button[aria-label$=" like"]:enabled').first();
  const label = await heart.getAttribute('aria-label');
  await heart.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await heart.boundingBox())!;
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await expect(saved(page)).toBeVisible();

  sendPictures();
  await saved(page).waitFor({ state: 'detached' });
  expect(likes).toEqual([]);
  await expect(heart).toHaveAttribute('aria-label', label!);
});

test('keeps the last Home on screen without a connection, and goes on when it is back', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara' });
  const sentence = await seeHome(page);
  await page.route(everyCall, (route) => route.abort());
  await page.reload();
  await saved(page).getByText(sentence.slice(0, 30)).waitFor();
  const retry = page.getByRole('button', { name: 'Pagina non aggiornata. Riprova' });
  await retry.click();
  await retry.waitFor();
  await expect(saved(page)).toBeVisible();
  await page.unroute(everyCall);
  await retry.click();
  await saved(page).waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Home' }).waitFor();
});

test('leaves nothing in one tab when another signs out', async ({ world }) => {
  const page = await world.visit({ as: 'marco' });
  await seeHome(page);
  const other = await page.context().newPage();
  await other.route(everyCall, (route) => route.abort());
  await other.goto('/Home');
  await saved(other).waitFor();

  await page.bringToFront();
  await signOut(page);
  await saved(other).waitFor({ state: 'detached' });
  await expect.poll(() => kept(other)).toEqual({ keys: 0, domains: [], text: '[]' });
  await other.reload();
  await other.getByRole('heading', { name: /./ }).first().waitFor();
  await expect(saved(other)).toHaveCount(0);
});

test('begins before the application has arrived, also where a repost and a poll are the newest posts', async ({
  world,
}) => {
  const { db, clock } = world.backend;
  for (const [age, kind] of ['original_id', 'poll'].entries()) {
    const newest = `SELECT id FROM post WHERE ${kind} IS NOT NULL AND privacy = 'public' LIMIT 1`;
    db.run(`UPDATE post SET created_at = ? WHERE id = (${newest})`, clock.after(-age * 1000));
  }
  const page = await world.visit({ as: 'giulia' });
  await page.getByRole('article').first().getByText('ha repostato').waitFor();
  const poll = '[aria-label=Sondaggio] > p';
  const question = await page
    .locator(`main article:has(.ql-post-text) ${poll}`)
    .first()
    .textContent();
  await seeHome(page);
  await page.route('**/assets/ApplicationRoot-*.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  const first = saved(page).locator('article').first();
  expect(await first.locator(poll).first().textContent()).toBe(question);
});

test('offers another try when the profiles cannot be read behind the saved Home', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara' });
  await seeHome(page);
  const repair = await dropCall(page, 'get_context_bootstrap');
  await page.reload();
  const retry = page.getByRole('button', { name: 'Pagina non aggiornata. Riprova' });
  await expect(retry).toBeVisible();
  await repair();
  await retry.click();
  await waitForApplication(page);
});
