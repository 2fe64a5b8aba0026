import {
  type Browser,
  type BrowserContext,
  chromium,
  type Locator,
  type Page,
} from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import { localProject } from '#local/core/project.ts';
import { startServer } from '#local/server.ts';
import { findBrowser } from './browser.ts';

export const phone = { width: 390, height: 844 };
export const desktop = { width: 1280, height: 800 };
export type Person = 'giulia' | 'marco' | 'sara' | 'admin' | 'nuovo';

interface Visit {
  as?: Person;
  size?: { width: number; height: number };
  dark?: boolean;
  path?: string;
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

  /** What a browser holds after a sign-in: the sign-in itself has journeys of its own. */
  function sessionOf(person: Person) {
    const { auth } = server.backend;
    const session = auth.startSession(auth.byEmail(`${person}@example.com`)!);
    const expires_at = Math.floor(Date.now() / 1000) + session.expires_in;
    const name = `sb-${localProject}-auth-token`;
    const localStorage = [{ name, value: JSON.stringify({ ...session, expires_at }) }];
    return { cookies: [], origins: [{ origin: server.url, localStorage }] };
  }

  async function visit({ as, size = phone, dark = false, path = '/' }: Visit = {}): Promise<Page> {
    const context = await browser.newContext({
      viewport: size,
      hasTouch: size.width < 700,
      isMobile: size.width < 700,
      colorScheme: dark ? 'dark' : 'light',
      locale: 'it-IT',
      timezoneId: 'Europe/Rome',
      baseURL: server.url,
      storageState: as && sessionOf(as),
    });
    contexts.push(context);
    const page = await context.newPage();
    page.setDefaultTimeout(10_000);
    page.on('pageerror', (error) => pageErrors.push(String(error)));
    await page.goto(path);
    if (as) {
      await page.locator('#quillorant-content').waitFor();
      // Until the live page is painted, an inert one may lie over it.
      await page.locator('[data-cached-primary-page]').waitFor({ state: 'detached' });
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

/** Reads on until it comes: slowly, since no card is drawn while the page flies by. */
export async function readOnTo(page: Page, found: Locator): Promise<void> {
  await page.getByRole('article').first().waitFor();
  const isFound = async () => {
    if (await found.count()) return true;
    await page.locator('#quillorant-content').evaluate((main) => main.scrollBy(0, 400));
    return false;
  };
  await expect.poll(isFound, { interval: 150, timeout: 15_000 }).toBe(true);
  await found.first().evaluate((element) => element.scrollIntoView({ block: 'center' }));
}

/** In the discussion that is open. */
export async function say(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Scrivi un commento' }).fill(text);
  await page.getByRole('button', { name: 'Invia commento' }).click();
}
