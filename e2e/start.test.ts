/*
 * Checks the time around the start of the application: what is shown before it runs, what is said
 * when a part of it does not load, and which address is left after a sign-in elsewhere. Most of
 * the tests steer this by intercepting script files, which they hold back, abort or let through
 * later. All of them use the one world opened here.
 */
import { expect, it } from 'vitest';
import { openWorld } from './harness.ts';

const world = openWorld();

it('shows the mark in the chosen theme before any of the application has arrived', async () => {
  const page = await world.visit({ path: '/dev-access' });
  await page.evaluate(() => localStorage.setItem('theme', 'dark'));
  // A handler that neither answers nor continues leaves each of these scripts pending, so the
  // application cannot start.
  await page.route('**/assets/*.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  // An empty root shows that nothing has been rendered into it, so the mark checked below comes
  // from styles alone.
  await page.waitForFunction(() => document.fonts && document.querySelector('#root:empty'));
  // The style sheets may arrive a moment after the page itself.
  const background = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  await expect.poll(background).toBe('rgb(14, 22, 33)');
  const mark = () =>
    page.evaluate(
      () => getComputedStyle(document.querySelector('#root')!, '::before').backgroundImage,
    );
  await expect.poll(mark).toContain('svg');
});

it.each(['ApplicationLoader', 'ApplicationRoot', 'applicationRuntime'])(
  'says so when %s does not arrive, and starts at the next try',
  async (part) => {
    // A plain picture of the same origin gives a page to set the route on without starting the
    // application.
    const page = await world.visit({ path: '/favicon.svg' });
    await page.route(`**/assets/${part}-*.js`, (route) => route.abort());
    await page.goto('/dev-access');
    await page.getByRole('heading', { name: 'Avvio non disponibile' }).waitFor();
    expect(await page.getByRole('alert').textContent()).toContain('Impossibile avviare l’app.');
    // Without this, the reload would meet the same aborted file.
    await page.unrouteAll();
    await page.reload();
    await page.getByLabel('Email').waitFor();
  },
);

it('takes what an outside sign-in brought out of the address', async () => {
  const page = await world.visit({
    as: 'giulia',
    path: '/auth/google-calendar?result=success&attempt_id=0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11',
  });
  await page.locator('#quillorant-content').waitFor();
  const { pathname, search } = new URL(page.url());
  expect([pathname, search]).toEqual(['/DisponibilitaLavoratore', '']);
});

// Posts that come late, as from a busy machine, are left to the application.
const patient = { retry: 2 };
it(
  'shows a first visitor the posts before the application runs, and asks for nothing twice',
  patient,
  async () => {
    const page = await world.visit({ as: 'giulia' });
    await page.goto('/favicon.svg');
    // Databases belong to an origin, so they are deleted from a page of the same one, before the
    // application is opened as for a first visitor.
    await page.evaluate(async () => {
      for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name!);
    });
    const asked: string[] = [];
    // An address without /rpc/ goes in as an empty string, which neither count below asks for.
    page.on('request', (request) => asked.push(request.url().split('/rpc/')[1] ?? ''));
    const arrival = Promise.withResolvers<void>();
    await page.route('**/assets/applicationRuntime-*.js', async (route) => {
      await arrival.promise;
      await route.continue();
    });
    await page.route('**/functions/v1/**', () => {});
    await page.goto('/Home', { waitUntil: 'commit' });
    const text = await page.locator('article .ql-post-text').first().textContent();
    // The runtime is still held back here, so the post just read cannot have been drawn by it.
    expect(await page.locator('#quillorant-content').count()).toBe(0);
    arrival.resolve();
    await page.getByRole('main').getByText(text!).first().waitFor();
    // No picture comes, and the live page has no reason to wait for one.
    await page.locator('[data-cached-primary-page]').waitFor({ state: 'detached' });
    const count = (name: string) => asked.filter((one) => one === name).length;
    expect([count('get_current_account'), count('get_context_bootstrap')]).toEqual([1, 1]);
  },
);
