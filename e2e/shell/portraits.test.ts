import { expect, type Page, test } from '../harness/index.ts';

const profileTab = (page: Page) =>
  page.getByRole('navigation', { name: 'Navigazione principale' }).locator('img');

/** Which picture is drawn, whatever its address: they are drawn in different colours. */
const colourOf = (page: Page) =>
  profileTab(page).evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const canvas = document.createElement('canvas').getContext('2d')!;
    canvas.drawImage(image, 0, 0, 1, 1);
    return [...canvas.getImageData(0, 0, 1, 1).data].join();
  });

test('shows everybody with one request each, and whoever acts now on the profile tab', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  await page.reload({ waitUntil: 'commit' });
  const asked: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('-profile-assets')) asked.push(request.postDataJSON().id);
  });
  await page.locator('article [data-identity-media-ready="true"] img').nth(3).waitFor();
  await profileTab(page).waitFor();
  expect(asked.length).toBeGreaterThan(1);
  expect(new Set(asked).size).toBe(asked.length);

  const asGiulia = await colourOf(page);
  await page.getByLabel('Profilo attivo').selectOption({ label: 'Ferrero Legno' });
  await expect.poll(() => colourOf(page)).not.toBe(asGiulia);
});
