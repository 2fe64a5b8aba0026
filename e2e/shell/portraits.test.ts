/*
 * Checks the pictures that stand for people and companies: that a feed asks for each of them once,
 * that the profile tab follows whoever acts now, and that the phone's own tab bar receives a wide
 * logo whole. Both tests judge a picture by pixels read from a canvas, not by its address.
 */
import { readFileSync } from 'node:fs';
import { publicPage } from '../company-profile/steps.ts';
import { expect, openPhoneShell, openTabBar, type Page, test } from '../harness/index.ts';

const profileTab = (page: Page) =>
  page.getByRole('navigation', { name: 'Navigazione principale' }).locator('img');

/** Which picture is drawn, whatever its address: they are drawn in different colours. */
const colourOf = (page: Page) =>
  profileTab(page).evaluate(async (image: HTMLImageElement) => {
    // An image that is not decoded yet would be drawn as nothing, and its pixel would read
    // 0,0,0,0.
    await image.decode();
    const canvas = document.createElement('canvas').getContext('2d')!;
    // Squeezes the whole picture into one pixel, so the answer is a single string of red, green,
    // blue and alpha.
    canvas.drawImage(image, 0, 0, 1, 1);
    return [...canvas.getImageData(0, 0, 1, 1).data].join();
  });

test('shows everybody with one request each, and whoever acts now on the profile tab', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  await page.reload({ waitUntil: 'commit' });
  // Filled from the committed reload on, so that what the first visit asked for does not count as
  // a repeat.
  const asked: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('-profile-assets')) asked.push(request.postDataJSON().id);
  });
  await page.locator('article [data-identity-media-ready="true"] img').nth(3).waitFor();
  await profileTab(page).waitFor();
  expect(asked.length).toBeGreaterThan(1);
  // A repeated id shrinks the set: a, b, a would give 2 against 3.
  expect(new Set(asked).size).toBe(asked.length);

  const asGiulia = await colourOf(page);
  await page.getByLabel('Profilo attivo').selectOption({ label: 'Ferrero Legno' });
  await expect.poll(() => colourOf(page)).not.toBe(asGiulia);
});

test('the bar that an iPhone draws shows a company’s wide logo whole', async ({ world }) => {
  const { id, write } = publicPage(world);
  const bytes = readFileSync('local-backend/seed/pictures/ferrerolegno.cover.png');
  const logo_asset_id = world.backend.command(({ media }) => {
    const { accountId } = world.as('giulia');
    const from = { accountId, purpose: 'profile', requestId: crypto.randomUUID() };
    const logo = media.store({ ...from, bytes, types: ['image/png'], maxBytes: bytes.length });
    media.keep(`company-logo:${id}`, [logo.id]);
    return logo.id;
  });
  write({ logo_asset_id });
  const bar = openTabBar();
  const shell = openPhoneShell('ios', { VeskNativeTabBar: bar.operations });
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', shell });
  await expect.poll(bar.avatar).toBeTruthy();
  // It stands in the middle, with white above.
  const colours = await page.evaluate(async (pixels) => {
    const image = Object.assign(new Image(), { src: `data:image/png;base64,${pixels}` });
    await image.decode();
    const canvas = document.createElement('canvas').getContext('2d')!;
    canvas.drawImage(image, 0, 0);
    // Reads the column at x 39 twice, near the top at y 2 and further down at y 39. The first has
    // to be pure white, the second anything else.
    return [2, 39].map((y) => [...canvas.getImageData(39, y, 1, 1).data].join());
  }, bar.avatar());
  expect(colours).toEqual(['255,255,255,255', expect.not.stringMatching(/^255,255,255/)]);
});
