import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from '@playwright/test';

const wholeBrowsers = ['chromium', 'chromium-browser', 'google-chrome', 'chrome'];
/** The headless shell builds no window around each page: a journey takes a fraction of the time. */
export const lightestFirst = ['chromium-headless-shell', 'chrome-headless-shell', ...wholeBrowsers];

/** CHROMIUM_PATH, or the first of these programs on the PATH. */
export function findBrowser(names = wholeBrowsers): string {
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

export const browserFlags = [
  // Without a graphics card, emulating one costs far more than drawing in software.
  '--disable-gpu',
  '--disable-gpu-rasterization',
  '--disable-software-rasterizer',
  // A camera that shows a test picture and a microphone that beeps.
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
];

/** On the page `/dev-access`, as one of the people of the demo world. */
export async function signIn(page: Page, person: string): Promise<void> {
  await page.getByLabel('Email').fill(`${person}@example.com`);
  await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
  await page.getByRole('button', { name: 'Accedi', exact: true }).click();
  await page.locator('#quillorant-content').waitFor();
}
