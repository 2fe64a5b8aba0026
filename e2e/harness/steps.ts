import type { Page } from '@playwright/test';

/** The element that scrolls, with the current page in it. */
export const content = (page: Page) => page.locator('#quillorant-content');

export const scrollTop = (page: Page) => content(page).evaluate((main) => main.scrollTop);

export const tabBar = (page: Page) =>
  page.getByRole('navigation', { name: 'Navigazione principale' });

export const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).click();

/** Chooses who acts: the person's own name, or one of their companies. */
export async function actAs(page: Page, name: string): Promise<void> {
  const profile = page.getByLabel('Profilo attivo');
  await profile.selectOption({ label: name });
  await profile.and(page.getByTitle(name)).waitFor();
}

/** A step inside the application, as a link would make it. `page.goto` starts it anew. */
export async function navigate(page: Page, path: string): Promise<void> {
  await page.evaluate((to) => {
    history.pushState({}, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
}

export async function signOut(page: Page): Promise<void> {
  for (const name of ['Apri menu', 'Impostazioni & Supporto', 'Logout']) {
    await page.getByRole('button', { name }).click();
  }
}
