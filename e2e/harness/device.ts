import { join } from 'node:path';
import type { Page } from '@playwright/test';

export const phone = { width: 390, height: 844 };
export const desktop = { width: 1280, height: 800 };

/** As when another tab or app comes to the front. A headless page is never hidden by itself. */
export async function setHidden(page: Page, isHidden = true): Promise<void> {
  await page.evaluate((hidden) => {
    Object.defineProperties(document, {
      hidden: { value: hidden, configurable: true },
      visibilityState: { value: hidden ? 'hidden' : 'visible', configurable: true },
    });
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
    dispatchEvent(new Event(hidden ? 'blur' : 'focus'));
  }, isHidden);
}

/** The system ends the application, as phones do every day, and the person opens it where there is a network. */
export async function restart(page: Page, path: string): Promise<Page> {
  const next = await page.context().newPage();
  await page.close();
  await next.context().setOffline(false);
  await next.goto(path);
  return next;
}

/** A processor that many times slower; 1 ends it. */
export async function throttleCpu(page: Page, rate = 4): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate });
}

/**
 * One finger that comes down on the first point, moves through the others and is lifted.
 * With `ms` its events say that it took that long, however busy the machine is.
 */
export async function swipe(page: Page, points: readonly { x: number; y: number }[], ms?: number) {
  const began = Date.now();
  const at = (step: number) =>
    ms === undefined ? {} : { timestamp: (began + (ms * step) / points.length) / 1000 };
  const devtools = await page.context().newCDPSession(page);
  for (const [index, point] of points.entries()) {
    const type = index === 0 ? 'touchStart' : 'touchMove';
    await devtools.send('Input.dispatchTouchEvent', { type, touchPoints: [point], ...at(index) });
  }
  const end = at(points.length);
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], ...end });
}

/** To look at, not to compare: writes `.cache/screenshots/NAME-{390,1280}-{light,dark}.png`. */
export async function screenshots(page: Page, name: string): Promise<void> {
  const folder = join(import.meta.dirname, '../../.cache/screenshots');
  const before = page.viewportSize()!;
  const wasDark = await page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches);
  for (const size of [phone, desktop]) {
    await page.setViewportSize(size);
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      await page.waitForTimeout(300);
      const path = join(folder, `${name}-${size.width}-${colorScheme}.png`);
      await page.screenshot({ path, animations: 'disabled' });
    }
  }
  await page.setViewportSize(before);
  await page.emulateMedia({ colorScheme: wasDark ? 'dark' : 'light' });
}
