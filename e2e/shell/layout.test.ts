/*
 * Presses the application's own controls and checks that they lead to a page, that bars and scroll
 * positions follow the reader, and that the keyboard is enough to get about. For the people and
 * sizes listed, one visit runs through the create menu, the side menu and the tabs in turn, so
 * each part must leave the page ready for the next. The side menu is worked from within the page,
 * the others through Playwright.
 */
import {
  content,
  desktop,
  expect,
  type Page,
  type Person,
  phone,
  scrollTop,
  tabBar,
  test,
  waitForPage,
} from '../harness/index.ts';

const menu = (page: Page) => page.getByRole('dialog', { name: 'Menu principale' });

async function pressTabs(page: Page) {
  for (const tab of ['Lavoro', 'Messaggi', 'Profilo', 'Home']) {
    const link = tabBar(page).getByRole('link', { name: tab });
    await link.click();
    // Matches the pressed link only once it is marked as the current page, so the wait ends when
    // the tab has really changed.
    await link.and(page.locator('[aria-current="page"]')).waitFor();
    await waitForPage(page);
    // These two have no heading that would name them.
    if (tab !== 'Lavoro' && tab !== 'Profilo') {
      await expect(page).toHaveTitle(`${tab} · Quillorant`);
    }
  }
}

/** Gives what may be created. */
async function pressCreateEntries(page: Page): Promise<string[]> {
  const open = () => page.getByRole('button', { name: 'Crea contenuto' }).click();
  const entries = page.getByRole('menuitem');
  await open();
  await entries.first().waitFor();
  const labels = await entries.allTextContents();
  for (const [index, label] of labels.entries()) {
    // The menu opened for reading the labels serves the first turn. Each later turn starts after a
    // `goBack` and has to open it again.
    if (index > 0) await open();
    await page.getByRole('menuitem', { name: label }).click();
    await page.waitForURL(/\/(?:Crea|Nuova)/);
    await waitForPage(page);
    await page.goBack();
  }
  return labels;
}

/**
 * Presses every entry of the side menu and gives the paths. It does so from within the page, and
 * comes to the feed last, whose size would slow down all the others.
 */
function pressMenuEntries(page: Page): Promise<string[]> {
  // This function is sent to the browser as text, so whatever it uses must be defined inside it or
  // exist in the page; nothing from the module is within reach.
  return page.evaluate(async () => {
    async function until<T>(find: () => T | undefined | null | false): Promise<T> {
      // Tries again without a fixed pause, for 30 seconds at most. The error carries the address
      // and the source of `find`, which tells which wait had failed.
      for (const start = performance.now(); performance.now() - start < 30_000; ) {
        const found = find();
        if (found) return found;
        await new Promise((next) => setTimeout(next));
      }
      throw new Error(`${location.pathname}: never true: ${String(find)}`);
    }
    const all = (selector: string, within: ParentNode = document) => [
      ...within.querySelectorAll<HTMLButtonElement>(selector),
    ];
    // More than one ready page can be in the document at a time, so the visible one is picked.
    const painted = () =>
      all('#quillorant-content [data-persistent-page-ready="true"]').find((part) =>
        part.checkVisibility(),
      );
    const dialog = () => document.querySelector('[role="dialog"]');
    async function entries() {
      (await until(() => all('[aria-label="Apri menu"]')[0])).click();
      const open = await until(dialog);
      // Logout would end the session in the middle of the round, and disabled entries cannot be
      // pressed.
      return all('li button:enabled', open).filter(({ textContent }) => textContent !== 'Logout');
    }

    const paths = [location.pathname];
    // Goes from the bottom up: `paths` starts with one address, so the first entry is `at(-1)`,
    // the next `at(-2)`. With three entries, `at(-4)` is `undefined` and ends the loop, leaving
    // the menu open. The entries are fetched anew each time because the menu closes after a press.
    for (let entry; (entry = (await entries()).at(-paths.length)); ) {
      const before = painted();
      entry.click();
      await until(() => !dialog());
      const isSame = location.pathname === paths.at(-1);
      // An entry that leads to the address already open may keep the same element. Otherwise a
      // different one must be painted, or the old page would pass for the new.
      await until(() => painted() && (isSame || painted() !== before));
      paths.push(location.pathname);
    }
    return paths;
  });
}

/**
 * Who visits, for which company, an address that the side menu must reach, and whether "Pubblica
 * lavoro" may be among the things to create.
 */
const people: [Person, string | undefined, string, boolean][] = [
  ['sara', undefined, '/Gamification', false],
  ['giulia', 'Ferrero Legno', '/GestioneAzienda', true],
  ['marco', 'Ferrero Legno', '/CompanyRadar', true],
  ['admin', undefined, '/AdminDashboard', false],
];

for (const [name, size] of Object.entries({ phone, desktop })) {
  for (const [as, company, path, publishes] of people) {
    test(`every tab and entry leads somewhere on a ${name} for ${as}`, async ({ world }) => {
      const page = await world.visit({ as, company, size, path: '/Messaggi' });
      await page.emulateMedia({ reducedMotion: 'reduce' });
      const created = await pressCreateEntries(page);
      expect(created.includes('Pubblica lavoro')).toBe(publishes);
      const paths = await pressMenuEntries(page);
      expect(paths).toContain(path);
      // The starting address is counted too, so more than 20 paths means at least 20 entries
      // pressed.
      expect(paths.length).toBeGreaterThan(20);
      // The last look for an entry left the side menu open, and it would cover the tabs.
      await page.keyboard.press('Escape');
      await pressTabs(page);
    });
  }
}

test('reads on with the bars out of the way, and comes back to the same place', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: '/Aiuto' });
  const main = page.locator('#quillorant-content');
  const header = page.locator('header').filter({ has: page.getByLabel('Notifiche') });
  const positionOf = () => main.evaluate((element) => element.scrollTop);
  const barWidth = async () => (await page.locator('.ql-tab-bar').boundingBox())!.width;
  await waitForPage(page);
  // Taken before any scrolling, as the measure for the bar that shrinks later.
  const width = await barWidth();

  // The wheel acts on whatever lies under the pointer, so the pointer has to be over the content
  // first.
  await main.hover();
  for (let turn = 0; turn < 4; turn += 1) await page.mouse.wheel(0, 100);
  // `inert` has no value: the empty string means that it is set, `null` that it is absent.
  await expect.poll(() => header.getAttribute('inert')).toBe('');
  await expect.poll(barWidth).toBeLessThan(width);
  // Four turns of 100 make 400; the 60 taken back below leave 340, the place expected again after
  // the visit to Home.
  await expect.poll(positionOf).toBe(400);
  await page.mouse.wheel(0, -60);
  await expect.poll(() => header.getAttribute('inert')).toBeNull();

  await expect.poll(positionOf).toBe(340);
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await page.waitForURL('**/Home');
  await page.goBack();
  await expect.poll(positionOf).toBe(340);
});

test('works by keyboard alone, with a name for everything that takes the focus', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', size: desktop, path: '/Aiuto' });
  await page.getByLabel('Cerca un argomento').waitFor();
  await page.getByRole('button', { name: /^Collegamenti: / }).waitFor();
  const keys = async (...names: string[]) => {
    for (const key of names) await page.keyboard.press(key);
  };
  const focused = () =>
    page.evaluate(() => {
      // The name is the `aria-label`, else the text of an input's first label, else the element's
      // own text. An element with none of these yields an empty string, which `every(Boolean)`
      // turns into a failure.
      const { activeElement: element } = document;
      const label = element instanceof HTMLInputElement ? element.labels?.[0] : null;
      return element?.getAttribute('aria-label') ?? (label ?? element)?.textContent;
    });
  const names: unknown[] = [];
  for (let stop = 0; stop < 12; stop += 1) {
    await keys('Tab');
    names.push(await focused());
  }
  // The first five stops are fixed by name and order; the remaining seven only need some name.
  expect(names.slice(0, 5)).toEqual([
    expect.stringMatching(/^Collegamenti: \d+ richiest[ae] ricevut[ae]$/),
    'Notifiche',
    'Apri menu',
    'Torna alla schermata precedente',
    'Cerca un argomento',
  ]);
  expect(names.every(Boolean)).toBe(true);

  const menuButton = page.getByRole('button', { name: 'Apri menu' });
  await menuButton.press('Enter');
  await menu(page).getByRole('button', { name: 'Chiudi menu' }).waitFor();
  await keys('Tab', 'Enter', 'Tab');
  expect(await focused()).toBe('Profilo & Identità');
  await keys('Escape');
  // Closing the menu must give the focus back to the button that opened it. The `Enter` that
  // follows relies on this.
  await expect.poll(focused).toBe('Apri menu');
  await keys('Enter');
  await menu(page).getByRole('button', { name: 'Community' }).press('Enter');
  await page.waitForURL('**/Home');
  await expect.poll(focused).toBe('Apri menu');
  // Backwards from "Apri menu" come "Notifiche" and the "Collegamenti" button, so the third step
  // reaches the choice of profile.
  await keys('Shift+Tab', 'Shift+Tab', 'Shift+Tab');
  expect(await focused()).toBe('Profilo attivo');

  const create = page.getByRole('button', { name: 'Crea contenuto' });
  await create.press('Enter');
  await page.getByRole('menuitem').first().waitFor();
  await keys('Escape');
  await expect.poll(focused).toBe('Crea contenuto');
  await keys('Enter');
  await page.getByRole('menuitem').first().waitFor();
  // The focus is expected on the first entry of the open menu, so this second `Enter` chooses it
  // and leads to the new post.
  await keys('Enter');
  await page.waitForURL('**/CreaPost');
  await page.getByRole('button', { name: 'Torna alla schermata precedente' }).press('Enter');
  await page.waitForURL('**/Home');
});

test('a page that is opened from far down another begins at its top', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Aiuto' });
  await waitForPage(page);
  await content(page).evaluate((main) => main.scrollTo(0, 600));
  // Makes sure that the page really is far down before it is left; otherwise the 0 at the end
  // would say nothing.
  await expect.poll(() => scrollTop(page)).toBeGreaterThan(300);
  await tabBar(page).getByRole('link', { name: 'Home' }).click();
  await expect(page.getByRole('article').first()).toBeVisible();
  expect(await scrollTop(page)).toBe(0);
});
