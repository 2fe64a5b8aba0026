import { type BrowserContextOptions, type Page, chromium } from '@playwright/test';
import { addManyPosts } from '#local/seed/manyPosts.ts';
import { startServer } from '#local/server.ts';
import { findBrowser, lightestFirst, signIn } from '../e2e/harness/browser.ts';
import { kept } from '../e2e/harness/kept.ts';

/** How many times slower than this machine the phone is. */
const slowdown = 4;
const bytesPerSecond = 9e6 / 8;
const line = {
  offline: false,
  latency: 60,
  downloadThroughput: bytesPerSecond,
  uploadThroughput: bytesPerSecond,
};
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

export interface Look {
  /** No card there, or one without its author and text. */
  isEmpty: boolean;
  /** A card in which nothing can be pressed yet. */
  isStill: boolean;
}

/** What the page notes down about itself from its first moment. */
interface Notes {
  /** When the awaited element was on screen. */
  shownAt: number | null;
  /**
   * When the first live post was drawn and no saved page lay over it: from then on it can be pressed,
   * at the floor at once, in the application after a scroll past all that stands above the posts.
   */
  liveAt: number | null;
  longTasks: { startTime: number; duration: number }[];
  shift: number;
  /** Lengths of the frames since somebody began to count them. */
  frames: number[];
  /** What looks at the passing posts found. */
  looks: Look[];
  /** Runs `task` once the page is drawn as it is now. */
  whenDrawn(task: () => void): void;
}

declare global {
  var notes: Notes;
}

export interface Start {
  /** Milliseconds until the first post was drawn, and until one could be pressed. */
  shownAt: number;
  liveAt: number;
  /** For how long before a post could be pressed the page could not have answered a touch. */
  blocked: number;
  /** Bytes of script that were asked for until then, as they were sent. */
  script: number;
}

/** A world with many posts and a browser in it. Run nothing else beside it. */
export async function openLab(openPages?: Parameters<typeof startServer>[0]['openPages']) {
  const server = await startServer({ port: 0, memory: true, openPages });
  addManyPosts(server.backend);
  const browser = await chromium.launch({
    executablePath: findBrowser(lightestFirst.toReversed()),
    args: ['--disable-background-networking'],
  });
  const common = { ...phone, baseURL: server.url, locale: 'it-IT', timezoneId: 'Europe/Rome' };

  /** A phone that nobody used before; `storageState` is what `session` gave. */
  async function openPhone(storageState?: BrowserContextOptions['storageState']) {
    const context = await browser.newContext({ ...common, storageState });
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
    await devtools.send('Network.enable');
    await devtools.send('Network.emulateNetworkConditions', line);
    return { page, devtools, close: () => context.close() };
  }

  return {
    server,
    openPhone,
    /** Signs somebody in, so that other phones can begin with their session. */
    async session(person: string) {
      const { page, close } = await openPhone();
      await page.goto('/dev-access');
      await signIn(page, person);
      const state = await page.context().storageState();
      await close();
      return state;
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}

export type Phone = Awaited<ReturnType<Awaited<ReturnType<typeof openLab>>['openPhone']>>;

function takeNotes(): void {
  const notes: Notes = {
    shownAt: null,
    liveAt: null,
    longTasks: [],
    shift: 0,
    frames: [],
    looks: [],
    whenDrawn(task) {
      // Any other kind of task may have to wait behind the page's own.
      requestAnimationFrame(() => void scheduler.postTask(task, { priority: 'user-blocking' }));
    },
  };
  globalThis.notes = notes;
  performance.setResourceTimingBufferSize(5000);
  new PerformanceObserver((list) => {
    for (const { startTime, duration } of list.getEntries()) {
      notes.longTasks.push({ startTime, duration });
    }
  }).observe({ type: 'longtask', buffered: true });
  new PerformanceObserver((list) => {
    for (const entry of list.getEntries() as (PerformanceEntry & {
      value: number;
      hadRecentInput: boolean;
    })[]) {
      if (!entry.hadRecentInput) notes.shift += entry.value;
    }
  }).observe({ type: 'layout-shift', buffered: true });
  const whenShown = (isThere: () => unknown, note: (time: number) => void) => {
    const search = new MutationObserver(() => {
      if (!isThere()) return;
      search.disconnect();
      notes.whenDrawn(() => note(performance.now()));
    });
    search.observe(document, { childList: true, subtree: true });
  };
  whenShown(
    () => document.querySelector('article'),
    (time) => (notes.shownAt = time),
  );
  whenShown(
    () =>
      document.querySelector('main article') &&
      !document.querySelector('[data-cached-primary-page]'),
    (time) => {
      notes.liveAt = time;
      console.debug('live');
    },
  );
}

/** Opens an address as a new page and waits for its posts. */
export async function start(page: Page, path: string): Promise<Start> {
  const script = await page.addInitScript(takeNotes);
  // The page says when it is there: to ask it would run a tenth of a second of our code in it.
  await Promise.all([
    page.waitForEvent('console', (message) => message.text() === 'live'),
    page.goto(path, { waitUntil: 'commit' }),
  ]);
  // Long tasks are reported a little later than they end.
  await page.waitForTimeout(300);
  const started = await page.evaluate(() => {
    const liveAt = notes.liveAt!;
    const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return {
      shownAt: notes.shownAt!,
      liveAt,
      blocked: notes.longTasks
        .map(({ startTime, duration }) => Math.min(duration, liveAt - startTime) - 50)
        .reduce((sum, time) => sum + Math.max(0, time), 0),
      script: resources
        .filter(({ name, startTime }) => /\.m?js$/.test(name) && startTime < liveAt)
        .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
    };
  });
  await script.dispose();
  return started;
}

/** Waits for the live posts, and then until nothing was fetched or kept the page busy for a while. */
export async function settle(page: Page): Promise<void> {
  const isQuiet = () => {
    const ends = [...performance.getEntriesByType('resource'), ...notes.longTasks].map(
      ({ startTime, duration }) => startTime + duration,
    );
    return document.querySelector('main article') && performance.now() - Math.max(...ends) > 500;
  };
  await page.waitForFunction(isQuiet, undefined, { polling: 100 });
}

/** Waits until Home is put away for the next visit: its pictures come after it, one by one. */
export async function waitUntilKept(page: Page): Promise<void> {
  let [count, unchanged] = [0, 0];
  for (let seconds = 0; unchanged < 3; seconds += 1) {
    if (seconds === 60) throw new Error('Home was not kept for the next visit.');
    await page.waitForTimeout(1000);
    const { domains } = await kept(page);
    unchanged = domains.includes('home') && domains.length === count ? unchanged + 1 : 0;
    count = domains.length;
  }
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((one, other) => one - other);
  return (sorted[(sorted.length - 1) >> 1]! + sorted[sorted.length >> 1]!) / 2;
}
