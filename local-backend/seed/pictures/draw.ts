// Draws the pictures of the demo world anew: node local-backend/seed/pictures/draw.ts
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { drawPortrait, portraits } from './portraits.ts';
import { covers, drawCover, drawLogo, logos } from './scenes.ts';

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? 'chromium' });
const page = await browser.newPage();

async function save(
  names: object,
  draw: (name: string) => string,
  [width, height]: number[],
  kind = '',
) {
  await page.setViewportSize({ width: width!, height: height! });
  for (const name of Object.keys(names)) {
    await page.setContent(`<style>*{margin:0;display:block}</style>${draw(name)}`);
    await page.screenshot({ path: join(import.meta.dirname, `${name}${kind}.png`) });
  }
}

await save(portraits, (name) => drawPortrait(portraits[name]!), [320, 320]);
await save(logos, (name) => drawLogo(logos[name]!), [320, 320]);
await save(covers, (name) => drawCover(covers[name]!), [1200, 480], '.cover');
await browser.close();
