import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import { startServer } from '#local/server.ts';

export const phone = { width: 390, height: 844 };
export const desktop = { width: 1280, height: 800 };
export type Person = 'giulia' | 'marco' | 'sara' | 'admin' | 'nuovo';

interface Visit {
  as?: Person;
  size?: { width: number; height: number };
  dark?: boolean;
  path?: string;
}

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

/**
 * A fresh demo world on a port of its own, and browsers of several people in it. A journey fails on
 * any error that a page throws, unless the test takes it out of `pageErrors` itself.
 */
export function openWorld() {
  let server: Awaited<ReturnType<typeof startServer>>;
  let browser: Browser;
  const contexts: BrowserContext[] = [];
  const pageErrors: string[] = [];

  beforeAll(async () => {
    const options = { executablePath: findBrowser(), args: ['--disable-background-networking'] };
    [server, browser] = await Promise.all([
      startServer({ port: 0, memory: true }),
      chromium.launch(options),
    ]);
  });
  afterEach(async () => {
    await Promise.all(contexts.splice(0).map((context) => context.close()));
    expect(pageErrors.splice(0)).toEqual([]);
  });
  afterAll(async () => {
    await browser?.close();
    await server?.close();
  });

  async function visit({ as, size = phone, dark = false, path = '/' }: Visit = {}): Promise<Page> {
    const context = await browser.newContext({
      viewport: size,
      hasTouch: size.width < 700,
      isMobile: size.width < 700,
      colorScheme: dark ? 'dark' : 'light',
      locale: 'it-IT',
      timezoneId: 'Europe/Rome',
      baseURL: server.url,
    });
    contexts.push(context);
    const page = await context.newPage();
    page.setDefaultTimeout(10_000);
    page.on('pageerror', (error) => pageErrors.push(String(error)));
    await page.goto(as ? '/dev-access' : path);
    if (as) {
      await signIn(page, as);
      if (path !== '/') await page.goto(path);
    }
    return page;
  }

  return {
    visit,
    pageErrors,
    get server() {
      return server;
    },
  };
}

export async function signIn(page: Page, as: Person): Promise<void> {
  await page.getByLabel('Email').fill(`${as}@example.com`);
  await page.getByLabel('Password', { exact: true }).fill('quillorant-demo');
  await page.getByRole('button', { name: 'Accedi', exact: true }).click();
  await page.locator('#quillorant-content').waitFor();
}
