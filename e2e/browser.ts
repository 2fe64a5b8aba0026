import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';

/** CHROMIUM_PATH, or the first chromium or chrome on the PATH. */
export function findBrowser(): string {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'chrome'];
  const folders = (process.env.PATH ?? '').split(delimiter);
  const found = [process.env.CHROMIUM_PATH, ...names.flatMap((n) => folders.map((f) => join(f, n)))]
    .filter((path) => path !== undefined)
    .find((path) => {
      try {
        accessSync(path, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });
  if (!found) throw new Error('No Chromium found: install it or set CHROMIUM_PATH.');
  return found;
}

/** On the page `/dev-access`, as one of the people of the demo world. */
export async function signIn(page: Page, person: string): Promise<void> {
  await page.getByLabel('Email').fill(`${person}@example.com`);
  await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
  await page.getByRole('button', { name: 'Accedi', exact: true }).click();
  await page.locator('#quillorant-content').waitFor();
}
