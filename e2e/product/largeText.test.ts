/*
 * Doubles the root font size and checks that certain labels and headings stay whole and that the
 * field for a place stays wide enough to use.
 */
import { expect, type Locator, navigate, test } from '../harness/index.ts';

/** Nothing of it is cut off, covered or beside the screen. */
const isWhole = (locator: Locator) =>
  locator.evaluate((element) => {
    // Probes at half height, 4 pixels inside each edge: for a box from 10 to 110, at 14 and 106.
    // Outside the viewport `elementFromPoint` gives null, which no element contains, so a part
    // beside the screen fails as well.
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const height = (top + bottom) / 2;
    return (
      element.scrollWidth <= element.clientWidth + 1 &&
      [left + 4, right - 4].every((x) => element.contains(document.elementFromPoint(x, height)))
    );
  });

test('what stands beside a button still has room when the text is twice as large', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Messaggi' });
  await page.evaluate(() => {
    // Lasts only as long as this document, so the pages below have to be reached without a full
    // load.
    document.documentElement.style.fontSize = '200%';
  });
  for (const [path, part] of [
    ['/Messaggi', page.getByText('Lavoratore', { exact: true }).first()],
    ['/DisponibilitaLavoratore', page.getByRole('heading', { name: 'Agenda' })],
  ] as const) {
    await navigate(page, path);
    await expect(part).toBeVisible();
    await expect.poll(() => isWhole(part), path).toBe(true);
  }
  await navigate(page, '/Esplora');
  const place = page.getByLabel('Località');
  await expect(place).toBeVisible();
  await expect.poll(async () => (await place.boundingBox())!.width).toBeGreaterThan(250);
});
