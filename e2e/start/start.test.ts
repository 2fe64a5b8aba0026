/*
 * Checks how the application starts in a browser when its scripts are late or never come, and what
 * it does with addresses that an outside sign-in leads to. Scripts are aborted, held or left
 * unanswered by the name at the start of their file, and this is set up before the navigation that
 * asks for them. Where the load event cannot be counted on, the navigation waits for `commit`
 * only. The last test watches the frame in which the code of a first visit runs again.
 */
import { content, expect, holdCall, press, tabBar, test } from '../harness/index.ts';

test('shows the mark in the chosen theme before any of the application has arrived', async ({
  world,
}) => {
  const page = await world.visit({ path: '/dev-access' });
  // localStorage belongs to the origin, so the page is opened once before the theme can be set;
  // the reload then starts with it.
  await page.evaluate(() => localStorage.setItem('theme', 'dark'));
  // A handler that does nothing leaves every script pending, so what shows comes from the page and
  // its style sheets alone.
  await page.route('**/assets/*.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() => document.fonts && document.querySelector('#root:empty'));
  // The style sheets may arrive a moment after the page itself.
  const background = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  await expect.poll(background).toBe('rgb(14, 22, 33)');
  // The mark is drawn by a pseudo-element, which no locator can find, so its computed style is
  // read.
  const mark = () =>
    page.evaluate(
      () => getComputedStyle(document.querySelector('#root')!, '::before').backgroundImage,
    );
  await expect.poll(mark).toContain('svg');
});

for (const part of ['ApplicationLoader', 'ApplicationRoot', 'applicationRuntime']) {
  test(`says so when ${part} does not arrive, and starts at the next try`, async ({ world }) => {
    const page = await world.visit({ path: null });
    await page.route(`**/assets/${part}-*.js`, (route) => route.abort());
    await page.goto('/dev-access');
    await page.getByRole('heading', { name: 'Avvio non disponibile' }).waitFor();
    await expect(page.getByRole('alert')).toContainText('Impossibile avviare l’app.');
    // The abort has to be lifted before the press, or the next try would fail the same way.
    await page.unrouteAll();
    await press(page, 'Riprova');
    await page.getByLabel('Email').waitFor();
  });
}

for (const part of ['index', 'ApplicationRoot', 'AppShell']) {
  test(`offers another try while nobody sends ${part}, until it comes`, async ({ world }) => {
    const page = await world.visit({ as: 'giulia', path: null, clock: true });
    const release = await holdCall(page, new RegExp(`/assets/${part}-.*js$`));
    await page.goto('/Lavoro', { waitUntil: 'commit' });
    const retry = page.getByRole('button', { name: 'Connessione lenta. Riprova' });
    // The page sets its timer at a moment the test does not know, so the clock moves in steps of
    // 4000 until the offer shows. A single step could be over before the timer exists.
    await expect(async () => {
      await page.clock.runFor(4000);
      await expect(retry).toBeVisible({ timeout: 1000 });
    }).toPass();
    // The button is left alone: once the held script comes, the start goes on and the offer
    // disappears.
    release();
    await content(page).waitFor();
    await expect(retry).toBeHidden();
  });
}

test('takes what an outside sign-in brought out of the address', async ({ world }) => {
  const page = await world.visit({
    as: 'giulia',
    path: '/auth/google-calendar?result=success&attempt_id=0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11',
  });
  await page.locator('#quillorant-content').waitFor();
  const { pathname, search } = new URL(page.url());
  // Both the path and the query must have changed: the result and the attempt's id are used up and
  // do not stay in the address.
  expect([pathname, search]).toEqual(['/DisponibilitaLavoratore', '']);
});

test('a sign-in for the phone’s app leaves the address, and without the app the page says where to get it', async ({
  world,
}) => {
  const page = await world.visit({ path: null });
  // It never counts as loaded, since it is on its way to the app.
  await page.goto('/native-auth?access_token=secret&is_new_user=1', { waitUntil: 'commit' });
  await expect(page.getByText('Scarica per iPhone')).toBeVisible();
  // Read only after the page shows its text, when the token has to be gone from the address.
  expect(new URL(page.url()).search).toBe('');
});

test('without the code that reads notices their page says so, and one’s profile does not need it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: null });
  // Only this script fails. The notices show an error in their own place, while the tab bar and
  // the profile go on working.
  await page.route(/\/assets\/FrameCounts-/, (route) => route.abort());
  await page.goto('/Home');
  await page.getByRole('button', { name: 'Notifiche' }).click();
  await page.getByRole('heading', { name: 'Pagina non caricata' }).waitFor();
  await tabBar(page).getByRole('link', { name: 'Profilo' }).click();
  await page.getByRole('heading', { name: 'Giulia Ferrero' }).waitFor();
});

test('the code of a first visit runs once more for the browser to keep it compiled, and starts nothing', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: null });
  let frames = 0;
  const askedByFrame: string[] = [];
  page.on('frameattached', () => (frames += 1));
  page.on('request', (request) => {
    // Keeps only what frames other than the page itself ask for.
    if (request.frame() !== page.mainFrame()) askedByFrame.push(new URL(request.url()).pathname);
  });
  await page.goto('/Home');
  // Only an idle browser gets to it.
  await expect.poll(() => frames, { timeout: 60_000 }).toBe(1);
  // `frames()` counts the main frame too, so 1 means that the extra frame has been removed again.
  await expect.poll(() => page.frames().length, { timeout: 60_000 }).toBe(1);
  // Without this, the next check would also pass if the frame had asked for nothing. Together they
  // show that it loaded scripts and called no backend.
  expect(askedByFrame).not.toEqual([]);
  expect(askedByFrame.filter((path) => !path.startsWith('/assets/'))).toEqual([]);
  await page.goto('/Home');
  await page.locator('main article').first().waitFor();
  await page.waitForTimeout(1000);
  // The count still includes the frame of the first visit, so 1 means that the second visit added
  // none.
  expect(frames).toBe(1);
});
