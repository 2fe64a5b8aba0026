import { expect, it } from 'vitest';
import { openWorld } from './harness.ts';

const world = openWorld();

it('shows the mark in the chosen theme before any of the application has arrived', async () => {
  const page = await world.visit({ path: '/dev-access' });
  await page.evaluate(() => localStorage.setItem('theme', 'dark'));
  await page.route('**/assets/*.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() => document.fonts && document.querySelector('#root:empty'));
  const look = await page.evaluate(() => ({
    background: getComputedStyle(document.body).backgroundColor,
    mark: getComputedStyle(document.querySelector('#root')!, '::before').backgroundImage,
  }));
  expect(look.background).toBe('rgb(14, 22, 33)');
  expect(look.mark).toContain('svg');
});

it.each(['ApplicationLoader', 'ApplicationRoot', 'applicationRuntime'])(
  'says so when %s does not arrive, and starts at the next try',
  async (part) => {
    const page = await world.visit({ path: '/favicon.svg' });
    await page.route(`**/assets/${part}-*.js`, (route) => route.abort());
    await page.goto('/dev-access');
    await page.getByRole('heading', { name: 'Avvio non disponibile' }).waitFor();
    expect(await page.getByRole('alert').textContent()).toContain('Impossibile avviare l’app.');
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
