// Draws the pictures of the demo world anew: node local-backend/seed/pictures/draw.ts
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { kitchenScenes } from './kitchenScenes.ts';
import { outdoorScenes } from './outdoorScenes.ts';
import { drawPortrait, portraits } from './portraits.ts';
import { covers, drawCover, drawLogo, logos } from './scenes.ts';
import { workshopScenes } from './workshopScenes.ts';

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? 'chromium' });
const page = await browser.newPage();
/**
 * The capture goes through the DevTools protocol, which takes the format as a parameter and can
 * return webp as well as png.
 */
const devtools = await page.context().newCDPSession(page);

async function save(
  names: object,
  draw: (name: string) => string,
  [width, height]: number[],
  ending = '.png',
) {
  // The drawings carry only a viewBox and stretch to the page width, so the viewport decides the
  // pixel size. Its proportions must match the viewBox: 1200 by 900 becomes 1080 by 810.
  await page.setViewportSize({ width: width!, height: height! });
  const format = ending.endsWith('.webp') ? 'webp' : 'png';
  for (const name of Object.keys(names)) {
    await page.setContent(`<style>body{margin:0}svg{display:block}</style>${draw(name)}`);
    const { data } = await devtools.send('Page.captureScreenshot', { format, quality: 82 });
    // Files land beside this script and replace older ones. Portraits and logos share the ending
    // '.png', so their keys must differ; covers become names like 'giulia.cover.png'.
    writeFileSync(join(import.meta.dirname, name + ending), Buffer.from(data, 'base64'));
  }
}

const scenes = { ...kitchenScenes, ...workshopScenes, ...outdoorScenes };
const drawScene = (name: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1200 900">${scenes[name]}</svg>`;

await save(portraits, (name) => drawPortrait(portraits[name]!), [320, 320]);
await save(logos, (name) => drawLogo(logos[name]!), [320, 320]);
await save(covers, (name) => drawCover(covers[name]!), [1200, 480], '.cover.png');
await save(scenes, drawScene, [1080, 810], '.webp');
await browser.close();
