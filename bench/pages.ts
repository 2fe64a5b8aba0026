import type { Page } from '@playwright/test';
import { openClient } from '#local/core/clientFiles.ts';
import { buildClient } from '../scripts/build-client.ts';
import { navigate } from '../e2e/harness/steps.ts';
import { median, openLab, type Phone, settle, start } from './measure.ts';

const pages = {
  Home: '/Home',
  Network: '/Network',
  Agenda: '/DisponibilitaLavoratore',
  Notifications: '/Notifiche',
  Messages: '/Messaggi',
  Lavoro: '/Lavoro',
  Esplora: '/Esplora',
  'own profile': '/ProfiloLavoratore',
};
type Name = keyof typeof pages;

/** The most that a page may take, compared with Home. */
const goal = 1.4;

/**
 * Says when the live page can be pressed: no saved one lies over it, and it says either that it is all
 * there or that one can move about in it, some of them before their pictures or the end of their list.
 */
function tellWhenReady(): void {
  const home = '[data-retained-application-route="home"]:not([hidden])';
  const isReady = () =>
    !document.querySelector('[data-cached-primary-page]') &&
    // Home, from which a step leads here, has marked itself too.
    (location.pathname === '/Home') === Boolean(document.querySelector(home)) &&
    ['data-persistent-page-ready', 'data-ui-navigation-ready'].some((mark) =>
      [...document.querySelectorAll(`#quillorant-content [${mark}="true"]`)].some(
        (part) => part.checkVisibility() && part.getBoundingClientRect().height > 0,
      ),
    );
  const begunAt = performance.now();
  const search = new MutationObserver(() => {
    if (!isReady()) return;
    search.disconnect();
    requestAnimationFrame(() =>
      setTimeout(() => console.debug(`ready ${performance.now() - begunAt}`)),
    );
  });
  search.observe(document, { childList: true, subtree: true, attributes: true });
}

async function readyAfter(page: Page, begin: () => Promise<unknown>): Promise<number> {
  const [message] = await Promise.all([
    page.waitForEvent('console', (said) => said.text().startsWith('ready ')),
    begin(),
  ]);
  return Number(message.text().slice('ready '.length));
}

async function visit({ page }: Phone, path: string) {
  const script = await page.addInitScript(tellWhenReady);
  const time = await readyAfter(page, () => page.goto(path, { waitUntil: 'commit' }));
  const scripts = await page.evaluate(
    () =>
      performance.getEntriesByType('resource').filter(({ name }) => /\.m?js$/.test(name)).length,
  );
  await script.dispose();
  return { time, scripts };
}

/** A step as a link makes it. */
function step({ page }: Phone, path: string): Promise<number> {
  return readyAfter(page, async () => {
    await page.evaluate(tellWhenReady);
    await navigate(page, path);
  });
}

const ms = (value: number) => `${value.toFixed(0)} ms`;

/** Each main page on a phone that nobody used before, and after a step from Home. */
export async function measurePages(rounds: number): Promise<void> {
  const client = openClient(await buildClient());
  const lab = await openLab(() => client);
  const state = await lab.session('giulia');
  const found = new Map<Name, { first: number[]; scripts: number[]; steps: number[] }>();
  for (let round = 0; round < rounds; round += 1) {
    // Taking turns, all suffer alike from whatever else the machine does.
    for (const [name, path] of Object.entries(pages) as [Name, string][]) {
      const notes = found.get(name) ?? { first: [], scripts: [], steps: [] };
      found.set(name, notes);
      const phone = await lab.openPhone(state);
      const { time, scripts } = await visit(phone, path);
      notes.first.push(time);
      notes.scripts.push(scripts);
      await phone.close();
      if (name === 'Home') continue;
      const other = await lab.openPhone(state);
      await start(other.page, pages.Home);
      await settle(other.page);
      notes.steps.push(await step(other, path));
      await other.close();
    }
  }
  await lab.close();
  const home = median(found.get('Home')!.first);
  console.log('page            first visit  of Home’s  scripts  from Home');
  for (const [name, { first, scripts, steps }] of found) {
    const ratio = median(first) / home;
    console.log(
      name.padEnd(14),
      ms(median(first)).padStart(12),
      `${ratio.toFixed(2)} × ${ratio <= goal ? '✓' : '✗'}`.padStart(10),
      String(median(scripts)).padStart(8),
      (steps.length ? ms(median(steps)) : '').padStart(10),
    );
  }
}
