import { openClient } from '../local-backend/core/clientFiles.ts';
import { buildClient } from '../scripts/build-client.ts';
import { median, openLab, settle, start } from './measure.ts';

/* How soon a returning person sees the posts of Home, from their saved copy and without it. */

const rounds = 9;
const lab = await openLab(async () => openClient(await buildClient()));
const { page, devtools } = await lab.openPhone(await lab.session('giulia'));

async function measure(hasCopy: boolean): Promise<number> {
  await page.goto('about:blank');
  if (!hasCopy) {
    const origin = lab.server.url;
    await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' });
  }
  const { shownAt } = await start(page, '/Home', 'article');
  await settle(page);
  // A quiet page still puts its pictures away.
  await page.waitForTimeout(3000);
  return shownAt;
}

// Scripts are only compiled ahead once they were used a few times.
for (let turn = 0; turn < 3; turn += 1) await measure(true);
const saved: number[] = [];
const live: number[] = [];
for (let round = 0; round < rounds; round += 1) {
  live.push(await measure(false));
  saved.push(await measure(true));
}
await lab.close();

const [before, after] = [median(live), median(saved)];
console.log(`first post without a saved Home  ${before.toFixed(0)} ms`);
console.log(
  `first post of the saved Home     ${after.toFixed(0)} ms  ${(after / before).toFixed(2)} ×`,
);
