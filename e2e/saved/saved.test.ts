/*
 * Follows the saved copy of Home through its life: stored after a visit, shown on a reload while
 * calls are held or aborted, replaced by the live page, and wiped when another tab signs out. The
 * tests go through `seeHome`, which returns once the copy is stored, and set up held or failing
 * calls before the next load, since a call caught later might already have been answered. The
 * detachment of `saved(page)` marks the moment at which the live page has taken over.
 */
import {
  dropCall,
  everyCall,
  expect,
  holdCall,
  kept,
  nextReply,
  type Page,
  signOut,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { saved, untilSaved } from './steps.ts';

test.use({ waitsForLivePage: false });

/** Nobody can scroll a saved page: it holds what is in sight, here also the first posts. */
const tall = { width: 390, height: 1400 };

/**
 * The sentence is read from the live page and handed back, so that a test can recognise the same
 * post in the copy after a reload.
 */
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

test('shows the last Home while the backend is silent, and nothing moves when it answers', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', size: tall });
  const sentence = await seeHome(page);
  // The first 30 characters of the post must not appear in the text that `kept` reports, although
  // the copy shows the whole post further down.
  expect((await kept(page)).text).not.toContain(sentence.slice(0, 30));

  const answer = await holdCall(page, everyCall);
  // The observer has to exist before the page's own scripts run, or early shifts would be lost.
  // The list hangs on `globalThis` so that a later `page.evaluate` can read it.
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
  // `naturalWidth` is 0 for a picture that is broken or has not loaded. At least two pictures are
  // demanded, as an empty list would pass the second check without proving anything.
  const pictures = await saved(page)
    .locator('img')
    .evaluateAll((images: HTMLImageElement[]) => images.map((image) => image.naturalWidth > 0));
  expect(pictures.length).toBeGreaterThan(1);
  expect(pictures).not.toContain(false);

  // Measured on the copy while calls are still held, then again on the live page. Both lists hold
  // rounded boxes in document order, so a part that is missing, added or moved by a whole pixel
  // makes them differ.
  const before = await places(page, '[data-cached-primary-page]');
  answer();
  await saved(page).waitFor({ state: 'detached' });
  expect(await places(page, '#quillorant-content')).toEqual(before);
  expect(await page.evaluate(() => Reflect.get(globalThis, 'shifts') as number[])).toEqual([]);
});

test('begins with the live Home, and asks for nothing twice', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  await seeHome(page);
  // Once it has joined, the posts are read again.
  await holdCall(page, 'get_post_activity_realtime_channel');
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // Path and body together identify a call, so two reads of one function with different
    // arguments are not taken for a repetition. Scripts and pictures from other paths are left
    // out.
    if (/^\/(?:rest|functions)\//.test(pathname)) asked.push(pathname + request.postData());
  });
  await page.addInitScript(() => {
    const seen = { savedPage: false };
    Object.assign(globalThis, { seen });
    // `document` can be observed before it has any elements. `||=` keeps the answer once it is
    // true, so a copy that has gone again by the time of the check still counts.
    new MutationObserver(() => {
      seen.savedPage ||= document.querySelector('[data-cached-primary-page]') !== null;
    }).observe(document, { childList: true, subtree: true });
  });
  await page.reload({ waitUntil: 'commit' });
  await page.locator('main article').first().waitFor();
  // Keeps the calls that occurred earlier as well: in [a, b, a] the last has index 2 while
  // `indexOf` gives 0, so it is reported.
  expect(asked.filter((call, index) => asked.indexOf(call) !== index)).toEqual([]);
  expect(await page.evaluate(() => Reflect.get(globalThis, 'seen'))).toEqual({ savedPage: false });
});

test('posts can be used while the stories still wait for their pictures, which look as they were left', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  await seeHome(page);
  // Pictures and lists are held separately, so that the live strips can appear while their
  // pictures are still on the way.
  const sendPictures = await holdCall(page, /\/functions\/v1\//);
  // Four seconds after these, the copy is gone.
  const sendLists = await holdCall(page, 'get_ephemeral_content');
  await page.reload();
  const strips = page.locator('[data-cached-strips]');
  await expect(strips.getByText('La tua')).toBeVisible();
  const { x, y, width, height } = (await strips.locator('.ql-reel-card').first().boundingBox())!;
  // A tap at bare coordinates skips Playwright's wait for a target that can receive it. The saved
  // card is meant to ignore the tap, which the absence of a dialog confirms below.
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await page.getByRole('button', { name: 'Metti like' }).first().click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // Whoever waits longer gets the live strips, which begin with the same pictures.
  sendLists();
  await strips.waitFor({ state: 'detached' });
  const reels = page.getByRole('region', { name: 'Flash Reel' });
  for (const picture of [
    reels.getByRole('img').first(),
    page.getByRole('region', { name: 'Stories' }).getByRole('img').first(),
  ]) {
    // A `blob:` address is local to the browser, so the picture is there although the held
    // functions have not answered.
    await expect(picture).toHaveCSS('background-image', /blob:/);
  }
  sendPictures();
  // The image role also matches elements that merely draw a background; this locator needs a real
  // `img`, which is expected once the pictures are sent.
  await expect(reels.locator('img').first()).toBeVisible();
});

test('keeps the last Home on screen without a connection, and goes on when it is back', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', size: tall });
  const sentence = await seeHome(page);
  // Aborted calls fail at once, unlike held ones, which stay silent. That failure is what brings
  // up the button for another try.
  await page.route(everyCall, (route) => route.abort());
  await page.reload();
  await saved(page).getByText(sentence.slice(0, 30)).waitFor();
  const retry = page.getByRole('button', { name: 'Pagina non aggiornata. Riprova' });
  await retry.click();
  await retry.waitFor();
  await expect(saved(page)).toBeVisible();
  // Then nobody has to press anything.
  await page.unroute(everyCall);
  await saved(page).waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Home' }).waitFor();
});

test('leaves nothing in one tab when another signs out', async ({ world }) => {
  const page = await world.visit({ as: 'marco' });
  await seeHome(page);
  const other = await page.context().newPage();
  // Routes belong to one tab. This one gets no live answers and so keeps its copy on screen, while
  // the sign-out in the first tab still reaches the backend.
  await other.route(everyCall, (route) => route.abort());
  await other.goto('/Home');
  await saved(other).waitFor();

  await page.bringToFront();
  await signOut(page);
  await saved(other).waitFor({ state: 'detached' });
  await expect.poll(() => kept(other)).toEqual({ keys: 0, domains: [], text: '[]' });
  await other.reload();
  // A heading shows that something has been drawn; on an empty document a count of 0 would prove
  // nothing.
  await other.getByRole('heading', { name: /./ }).first().waitFor();
  await expect(saved(other)).toHaveCount(0);
});

test('saves Home also where a repost and a poll are the newest posts', async ({ world }) => {
  const { db, clock } = world.backend;
  // The index serves as age: the repost gets `clock.after(0)` and the poll `clock.after(-1000)`,
  // which puts the repost first and the poll right behind it. Column names cannot be bound as SQL
  // parameters, hence the template.
  for (const [age, kind] of ['original_id', 'poll'].entries()) {
    const newest = `SELECT id FROM post WHERE ${kind} IS NOT NULL AND privacy = 'public' LIMIT 1`;
    db.run(`UPDATE post SET created_at = ? WHERE id = (${newest})`, clock.after(-age * 1000));
  }
  const page = await world.visit({ as: 'giulia', size: tall });
  await page.getByRole('article').first().getByText('ha repostato').waitFor();
  const poll = '[aria-label=Sondaggio] > p';
  const question = await page
    .locator(`main article:has(.ql-post-text) ${poll}`)
    .first()
    .textContent();
  await seeHome(page);
  await holdCall(page, everyCall);
  // With all calls held, what appears after this reload can only come from the copy, so the poll's
  // question found there must have been saved.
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
  await retry.waitFor();
  // The profiles are read again without anybody's doing, the account only for whoever presses.
  const tried = nextReply(page, 'get_current_account');
  await retry.click();
  await tried;
  await repair();
  await waitForApplication(page);
});
