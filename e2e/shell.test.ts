/*
 * Moves through the running application in one shared `world`: back by a swipe to a page that was
 * left scrolled, and by address through a list of pages, as a worker and as a company. `go` stays
 * within the loaded document, so the application's state carries over from one address to the
 * next.
 */
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { openWorld, phone } from './harness.ts';

const world = openWorld();
const content = (page: Page) => page.locator('#quillorant-content');

/**
 * Pages scroll inside this element rather than in the window, so the window's own offset would not
 * tell the place.
 */
const scrollTop = (page: Page) => content(page).evaluate((main) => main.scrollTop);

/** A step inside the application, as a link would make it. */
async function go(page: Page, path: string) {
  // `pushState` changes the address without firing any event, so the `popstate` that tells the
  // application about it is dispatched by hand.
  await page.evaluate((to) => {
    history.pushState({}, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
}

async function swipeBack(page: Page) {
  // Playwright's touchscreen can only tap; a drag needs the browser's debugging protocol, which
  // ties this helper to Chromium.
  const client = await page.context().newCDPSession(page);
  // Called without an x it sends an empty list of points, as the protocol wants for `touchEnd`.
  // The height stays at 400, so the movement is purely horizontal.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...x: number[]) =>
    client.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: x.map((at) => ({ x: at, y: 400 })),
    });
  // Starts 8 px from the left edge and ends at 120.
  await send('touchStart', 8);
  for (const x of [30, 60, 90, 120]) await send('touchMove', x);
  await send('touchEnd');
}

describe('moving through the application', () => {
  it('comes back by a swipe to where a page was left', async () => {
    const page = await world.visit({ as: 'giulia', size: phone });
    await page.getByRole('button', { name: 'Apri menu' }).click();
    await page.getByRole('button', { name: 'Impostazioni & Supporto' }).click();
    await page.getByRole('button', { name: 'Aiuto' }).click();
    await page.getByRole('heading', { name: 'Aiuto', exact: true }).waitFor();
    await page.getByText('Dove sono le richieste sui miei dati?').click();
    const link = page.getByRole('link', { name: 'Apri I tuoi dati' });
    await link.scrollIntoViewIfNeeded();
    const left = await scrollTop(page);
    // A place of 0 would make the last comparison worthless, since a page that forgot its place
    // also stands at 0.
    expect(left).toBeGreaterThan(0);
    await link.click();
    await page.getByText('Sezione non disponibile').waitFor();
    expect(await scrollTop(page)).toBe(0);
    await swipeBack(page);
    await page.getByRole('heading', { name: 'Aiuto', exact: true }).waitFor();
    await expect.poll(() => scrollTop(page)).toBe(left);
  });

  it('answers every address with a page, for a worker and for a company', async () => {
    const page = await world.visit({ as: 'giulia', size: phone });
    const known = ['/Lavoro', '/Messaggi', '/ProfiloLavoratore', '/News', '/GestioneAzienda'];
    const paths = [...known, '/Post', '/CreaStory', '/Azienda', '/niente'];
    for (const profile of ['worker', 'company']) {
      await go(page, '/Home');
      const choice = page.getByRole('combobox', { name: 'Profilo attivo' });
      const value = await choice.locator(`option[value^="${profile}"]`).getAttribute('value');
      // Selects only when the other profile is active, then waits until the choice has taken hold
      // before the addresses are tried.
      if ((await choice.inputValue()) !== value) await choice.selectOption(value);
      await expect.poll(() => choice.inputValue()).toBe(value);
      for (const path of paths) {
        await go(page, path);
        await content(page).getByRole('heading').first().waitFor();
      }
    }
  });
});
