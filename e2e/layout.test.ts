/*
 * Checks the frame around the pages: tab bar, main menu, header, scrolling and keyboard use. The
 * tests share one `world` and open a page of their own in it. Many checks poll, because
 * navigation, the change of profile and the bars' movement finish some time after the input that
 * causes them.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { desktop, openWorld, type Person } from './harness.ts';

const world = openWorld();

const tabBar = (page: Page) => page.getByRole('navigation', { name: 'Navigazione principale' });
const menu = (page: Page) => page.getByRole('dialog', { name: 'Menu principale' });
const openMenu = (page: Page) => page.getByRole('button', { name: 'Apri menu' }).click();

/**
 * The content region alone does not tell which profile it belongs to, so the selector's title is
 * polled until it names the new one. Going on earlier could test the menu of the profile just
 * left.
 */
async function actAs(page: Page, profile: string) {
  await page.getByLabel('Profilo attivo').selectOption({ label: profile });
  await page.locator('#quillorant-content').waitFor();
  await expect.poll(() => page.getByLabel('Profilo attivo').getAttribute('title')).toBe(profile);
}

async function goHome(page: Page) {
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await page.waitForURL('**/Home');
}

// Pairs a person with the company profile to act as; null keeps the person's own.
it.each<[Person, string | null]>([
  ['sara', null],
  ['giulia', 'Ferrero Legno'],
  ['marco', 'Ferrero Legno'],
  ['admin', null],
])('every tab and menu entry leads somewhere for %s as %s', async (as, profile) => {
  const page = await world.visit({ as });
  await page.emulateMedia({ reducedMotion: 'reduce' });
  if (profile) await actAs(page, profile);

  for (const tab of ['Lavoro', 'Messaggi', 'Profilo', 'Home']) {
    const link = tabBar(page).getByRole('link', { name: tab });
    await link.click();
    await expect.poll(() => link.getAttribute('aria-current')).toBe('page');
  }

  await page.getByRole('button', { name: 'Crea contenuto' }).click();
  const entries = page.getByRole('menuitem');
  await entries.first().waitFor();
  // Publishing a job is offered to a company profile and must be missing from a personal one.
  expect((await entries.allTextContents()).includes('Pubblica lavoro')).toBe(profile !== null);
  await page.keyboard.press('Escape');

  await openMenu(page);
  // Titles and labels are collected as text before anything is opened, since following an entry
  // closes the menu. Both lists keep the order of the sections, so one index serves for the two;
  // disabled buttons are left out.
  const sections = menu(page).locator('section');
  const titles = await sections.locator('h3').allTextContents();
  expect(titles.includes('Admin')).toBe(as === 'admin');
  const labels = await sections.evaluateAll((all) =>
    all.map((section) =>
      [...section.querySelectorAll('li button:enabled')].map(({ textContent }) => textContent),
    ),
  );
  await page.keyboard.press('Escape');
  for (const [index, title] of titles.entries()) {
    // "Logout" is skipped because it would end the session needed for the entries after it.
    for (const label of labels[index]!.filter((label) => label !== 'Logout')) {
      await openMenu(page);
      // The first section is open already, while the others must be unfolded by their title before
      // an entry can be pressed.
      if (index > 0) await menu(page).getByRole('button', { name: title, exact: true }).click();
      await sections.nth(index).getByRole('button', { name: label, exact: true }).click();
      await menu(page).waitFor({ state: 'detached' });
      // `count()` does not wait, so the content must be showing before the crash message is looked
      // for.
      await page.locator('#quillorant-content :visible').first().waitFor();
      expect(await page.getByText('Questa pagina si è fermata').count()).toBe(0);
      // One's own profile draws the header's controls itself, or leaves them out.
      if (!(await page.getByRole('button', { name: 'Apri menu' }).isVisible())) await goHome(page);
    }
  }
});

it('reads on with the bars out of the way, and comes back to the same place', async () => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  const main = page.locator('#quillorant-content');
  const header = page.locator('header').filter({ has: page.getByLabel('Notifiche') });
  const positionOf = () => main.evaluate((element) => element.scrollTop);
  const barWidth = async () => (await page.locator('.ql-tab-bar').boundingBox())!.width;
  await page.getByRole('heading', { name: 'Aiuto' }).waitFor();
  // Measured before any scrolling, as the full width that the shrunken bar is compared with.
  const width = await barWidth();

  await main.hover();
  for (let turn = 0; turn < 4; turn += 1) await page.mouse.wheel(0, 100);
  // A present `inert` attribute reads as an empty string and an absent one as null, so '' means
  // that the header is out of reach.
  await expect.poll(() => header.getAttribute('inert')).toBe('');
  await expect.poll(barWidth).toBeLessThan(width);
  const left = await positionOf();
  // A short turn upwards brings the header back without returning to the top.
  await page.mouse.wheel(0, -60);
  await expect.poll(() => header.getAttribute('inert')).toBeNull();

  const before = await positionOf();
  expect(before).toBeLessThan(left);
  await goHome(page);
  await page.goBack();
  // Polled because the position may be restored only after the page has been drawn again.
  await expect.poll(positionOf).toBe(before);
});

it('works by keyboard alone', async () => {
  const page = await world.visit({ as: 'giulia', size: desktop });
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  // Names the focused element by its label; without one the result is null or undefined.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await page.getByLabel('Profilo attivo').focus();
  // Fixes the tab order: a new control between the profile selector and the menu button would
  // change the number of presses.
  await press('Tab', 'Tab', 'Tab');
  expect(await focused()).toBe('Apri menu');
  await press('Enter');
  await menu(page).waitFor();
  await press('Escape');
  // Closing must give the focus back to the button, or the next Enter would not open the menu
  // again.
  await expect.poll(focused).toBe('Apri menu');

  await press('Enter');
  await menu(page).getByRole('button', { name: 'Impostazioni & Supporto' }).press('Enter');
  await menu(page).getByRole('button', { name: 'Aiuto' }).press('Enter');
  await page.waitForURL('**/Aiuto');
  await page.getByRole('button', { name: 'Torna alla schermata precedente' }).press('Enter');
  await page.waitForURL('**/Home');

  await page.getByRole('button', { name: 'Crea contenuto' }).press('Enter');
  // The focus must have moved to the first entry of the opened menu, for this Enter to lead to
  // /CreaPost.
  await press('Enter');
  await page.waitForURL('**/CreaPost');
});
