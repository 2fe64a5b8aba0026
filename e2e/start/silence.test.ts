/*
 * Checks what a page offers when requests get no answer at all, rather than an error. Where a
 * saved copy matters, the order is fixed: wait until the page is saved, hang the calls, reload,
 * and see the saved copy with its retry button. The function returned by `hangCall` then ends the
 * silence, and the live page has to take the place of the saved one, by itself or after a press.
 * The last test turns to writing, where an unanswered request may have arrived all the same.
 */
import {
  everyCall,
  expect,
  hangCall,
  openPhoneShell,
  type Page,
  press,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { chooseAudience } from '../composer/steps.ts';
import { saved, untilSaved } from '../saved/steps.ts';

test.use({ waitsForLivePage: false });

const retry = 'Pagina non aggiornata. Riprova';
/**
 * `first` is needed because waiting on a locator that matches several elements fails.
 */
const live = (page: Page) =>
  page.locator('#quillorant-content [data-persistent-page-ready=true]').first();

/** Where time stands still: what a busy page comes to only afterwards gets as much again. */
const letPass = (page: Page, ms: number, seen: () => Promise<void>) =>
  expect(async () => {
    // `ms` is the size of a step and not a limit: every failed try moves the page's clock on
    // again, so three tries at 300 let 900 ms pass.
    await page.clock.runFor(ms);
    await seen();
  }).toPass();

test.describe('after a start into a line on which nobody answers', () => {
  for (const [name, path, domain] of [
    ['Home', '/Home', 'home'],
    ['one’s own profile', '/ProfiloLavoratore', 'profile-owner'],
  ] as const) {
    test(`${name} comes by itself`, async ({ world }) => {
      const page = await world.visit({ as: 'giulia', path });
      // The reload can show only what was saved before the line went silent.
      await untilSaved(page, domain);
      const repair = await hangCall(page, everyCall);
      await page.reload();
      await saved(page).waitFor();
      await page.getByRole('button', { name: retry }).waitFor();
      // No press follows, so the live page must come from the application's own next try.
      await repair();
      await saved(page).waitFor({ state: 'detached' });
      await live(page).waitFor();
    });
  }

  test('Messages come by a press', async ({ world }) => {
    const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
    await untilSaved(page, 'messages');
    const repair = await hangCall(page, everyCall);
    // By which the page would learn that somebody answers again: it would not wait for the press.
    await hangCall(page, /\/auth\/v1\/health/);
    await page.reload();
    await saved(page).waitFor();
    await page.getByRole('button', { name: retry }).waitFor();
    // Ends only the first hang. The function for the health address was not kept, so that one goes
    // on hanging and the press alone brings the page.
    await repair();
    await press(page, retry);
    await saved(page).waitFor({ state: 'detached' });
    await live(page).waitFor();
  });

  test('one can write at Home while its posts hang', async ({ world }) => {
    const page = await world.visit({ as: 'giulia', path: null });
    await hangCall(page, 'get_post_feed');
    await page.goto('/Home');
    await page.getByRole('textbox', { name: 'Testo del post' }).fill('Buongiorno a tutti');
  });

  test('Home is free after three seconds although its posts hang, and a press brings them', async ({
    world,
  }) => {
    const page = await world.visit({ as: 'giulia', path: '/Home', clock: true });
    await untilSaved(page, 'home');
    const repair = await hangCall(page, 'get_post_feed');
    // Time stands still but for what is let pass here: nothing is given up or read again by itself.
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000);
    const asked = page.waitForRequest(/get_post_feed$/);
    await page.reload();
    await asked;
    // Short in real time, so that a failed look soon gives way to the next step of the clock.
    const soon = { timeout: 1500 };
    await letPass(page, 300, () => expect(page.locator('.ql-feed-news')).toBeAttached(soon));
    // Carries the page's clock past the three seconds; the steps of 100 afterwards cover what is
    // still to be drawn.
    await page.clock.runFor(3500);
    await letPass(page, 100, () => expect(saved(page)).toHaveCount(0, soon));
    await page.getByRole('textbox', { name: 'Testo del post' }).fill('Buongiorno a tutti');
    await repair();
    await press(page, retry);
    const post = page.locator('main article').first();
    await letPass(page, 1500, () => expect(post).toBeVisible({ timeout: 5000 }));
  });

  test('the phone’s application says so and comes by itself', async ({ world }) => {
    const page = await world.visit({ as: 'giulia', shell: openPhoneShell('ios'), path: null });
    // Nothing was saved on this first visit, so the page has only its alert to show.
    const repair = await hangCall(page, everyCall);
    await page.goto('/Home');
    await expect(page.getByRole('alert')).toContainText('Sessione non disponibile');
    await repair();
    await waitForApplication(page);
  });
});

test('a post that nobody confirms goes out once, when it is sent again', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Home', clock: true });
  const text = page.getByRole('textbox', { name: 'Testo del post' });
  await text.fill('Legno di recupero, chi ne vuole?');
  await chooseAudience(page, 'Tutti');
  const made = () =>
    world.backend.db.all(`SELECT 1 FROM post WHERE content = 'Legno di recupero, chi ne vuole?'`);
  // The first one arrives all the same.
  let sent = 0;
  // `route.fetch()` delivers the first request to the backend but never answers the page, which is
  // how a lost confirmation looks from there. Later requests take their usual way.
  await page.route(/manage_post$/, (route) => {
    sent += 1;
    return sent === 1 ? void route.fetch() : route.fallback();
  });
  await press(page, 'Pubblica');
  // The row must exist before the clock runs on, so that the second sending really meets a post
  // already made.
  await expect.poll(made).toHaveLength(1);
  await page.clock.runFor(25_000);
  await press(page, 'Riprova');
  await expect(text).toHaveValue('');
  // Two requests but one row: the repeat was recognised as the same post.
  expect([sent, made().length]).toEqual([2, 1]);
});
