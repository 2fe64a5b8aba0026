import type { Page } from '@playwright/test';
import { swipe } from './device.ts';

/** The element that scrolls, with the current page in it. */
export const content = (page: Page) => page.locator('#quillorant-content');

export const scrollTop = (page: Page) => content(page).evaluate((main) => main.scrollTop);

export const tabBar = (page: Page) =>
  page.getByRole('navigation', { name: 'Navigazione principale' });

export const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).click();

/** Reads the page again. From its title: strips below that scroll sideways take no pull. */
export async function pullDown(page: Page): Promise<void> {
  await content(page).evaluate((main) => main.scrollTo(0, 0));
  const { y: top } = (await page.getByRole('heading', { level: 1 }).boundingBox())!;
  await swipe(
    page,
    [0, 40, 100, 160, 220, 280].map((down) => ({ x: 250, y: top + 20 + down })),
  );
}

/** Chooses who acts: the person's own name, or one of their companies. */
export async function actAs(page: Page, name: string): Promise<void> {
  const profile = page.getByLabel('Profilo attivo');
  await profile.selectOption({ label: name });
  await profile.and(page.getByTitle(name)).waitFor();
}

/** A step inside the application, as a link would make it. `page.goto` starts it anew. */
export async function navigate(page: Page, path: string): Promise<void> {
  await page.evaluate(async (to) => {
    // A page learns in the next frame that it was scrolled, which no person is too quick for.
    await new Promise(requestAnimationFrame);
    // Like the router's own entries. All those without a key would be one: a visit would count as a step back.
    history.pushState({ key: crypto.randomUUID() }, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
}

/** Where something is unsent, a question follows. */
export async function signOut(page: Page): Promise<void> {
  for (const name of ['Apri menu', 'Impostazioni & Supporto', 'Logout']) {
    await page.getByRole('button', { name, exact: name === 'Apri menu' }).click();
  }
}
