import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { browserFlags, findBrowser, lightestFirst } from '../e2e/harness/browser.ts';
import prepare from '../e2e/harness/prepare.ts';
import { openWorld, type Visit } from '../e2e/harness/world.ts';

/** The pictures of the README, taken from the demo world. */
const folder = join(import.meta.dirname, '../docs/pictures');

interface Picture extends Visit {
  name: string;
  arrange?(page: Page): Promise<void>;
}

const pictures: Picture[] = [
  { name: 'home', as: 'giulia', path: '/Home' },
  { name: 'profile', as: 'marco', path: '/ProfiloLavoratore?alias=giulia.ferrero' },
  {
    name: 'chat',
    as: 'giulia',
    path: '/Messaggi',
    arrange: (page) => page.getByLabel('Apri conversazione con Marco Bellandi').click(),
  },
  { name: 'jobs', as: 'sara', path: '/Esplora', dark: true },
];

const release = await prepare();
const browser = await chromium.launch({
  executablePath: findBrowser(lightestFirst),
  args: browserFlags,
});
const world = await openWorld(browser);
mkdirSync(folder, { recursive: true });
for (const { name, arrange, ...visit } of pictures) {
  const page = await world.visit({ ...visit, device: { deviceScaleFactor: 1 } });
  await arrange?.(page);
  await page.waitForFunction(() => [...document.images].every((image) => image.complete));
  // Covers are taken from their films, and pictures fade in.
  await page.waitForTimeout(8000);
  await page.screenshot({ path: join(folder, `${name}.jpg`), type: 'jpeg', quality: 70 });
}
await world.close();
await browser.close();
release();
