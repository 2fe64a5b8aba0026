import type { Browser, BrowserContext, BrowserContextOptions, Page } from '@playwright/test';
import { localProject } from '#local/core/project.ts';
import { openWorld as openDemo } from '#local/seed/world.ts';
import { desktop, phone } from './device.ts';
import { guardCamera } from './camera.ts';
import type { PhoneShell } from './phoneShell.ts';
import { shellOrigin, startJourneyServer } from './server.ts';
import { followTraffic, waitForQuiet } from './traffic.ts';

export { desktop, phone };

/** A login of `local-backend/seed/people.ts`, or `nuovo`, who has no profile yet. */
export type Person = string;

export interface Visit {
  as?: Person;
  /** The company for which the person acts, as if it had been chosen on this device before. */
  company?: string;
  /** `null` leaves the page blank, for what must be arranged before the first request. */
  path?: string | null;
  size?: { width: number; height: number };
  dark?: boolean;
  /** The page's time follows `world.passTime`. */
  clock?: boolean;
  /** Web sockets open and then stay silent: no hint arrives. */
  blockSockets?: boolean;
  /** The page runs inside the phone's app: see `openPhoneShell`. */
  shell?: PhoneShell;
  /** Whatever else the browser should be given, such as `permissions` or `geolocation`. */
  device?: BrowserContextOptions;
}

export interface Weather {
  /** The hosted build, from another origin and against a backend as sparing as the hosted one may be. */
  sparing: boolean;
  /** As a person would, each step waits until no saved page lies over the live one any more. */
  waitsForLivePage: boolean;
}

export type World = Awaited<ReturnType<typeof openWorld>>;

const sessionKey = `sb-${localProject}-auth-token`;

/** One journey's own backend, and the devices of the people who visit it. */
export async function openWorld(browser: Browser, weather: Partial<Weather> = {}) {
  const { sparing = false, waitsForLivePage = true } = weather;
  /** Page errors and 5xx answers. The journey fails on any that it does not take out. */
  const faults: string[] = [];
  const server = await startJourneyServer(faults, sparing);
  const { backend, url } = server;
  const demo = openDemo(backend);
  const devices: BrowserContext[] = [];
  const clocked: BrowserContext[] = [];

  /** What commands in a company's name begin with. */
  function companyOf(name: string) {
    const found = backend.db.get<{ id: string }>('SELECT id FROM company WHERE name = ?', name);
    if (!found) throw new Error(`no company called ${name} in the demo world`);
    return { context_type: 'company', context_id: found.id };
  }

  /** What a device holds after a sign-in: the sign-in itself has journeys of its own. */
  function sessionOf(person: Person, company?: string): string {
    const account = backend.auth.byEmail(`${person}@example.com`);
    if (!account) throw new Error(`nobody called ${person} in the demo world`);
    const session = backend.auth.startSession(account);
    if (company) {
      const { sessionId } = backend.auth.accountOf(session.access_token)!;
      const { context_id } = companyOf(company);
      backend.db.run('UPDATE auth_session SET context_id = ? WHERE id = ?', context_id, sessionId);
    }
    const expires_at = Math.floor(backend.clock.ms() / 1000) + session.expires_in;
    return JSON.stringify({ ...session, expires_at });
  }

  async function openDevice({ as, company, size = phone, dark, shell, ...wishes }: Visit) {
    server.tick();
    const stored = as && !shell ? [{ name: sessionKey, value: sessionOf(as, company) }] : null;
    if (as && shell)
      shell.secrets.set(`supabase_auth:${localProject}:${sessionKey}`, sessionOf(as, company));
    const device = await browser.newContext({
      viewport: size,
      hasTouch: size.width < 700,
      isMobile: size.width < 700,
      colorScheme: dark ? 'dark' : 'light',
      locale: 'it-IT',
      timezoneId: 'Europe/Rome',
      // The page lies on this machine, its backend where only the journey's proxy leads.
      ...(sparing && {
        proxy: { server: url, bypass: '127.0.0.1' },
        ignoreHTTPSErrors: true,
      }),
      ...(shell ? { baseURL: shellOrigin, proxy: { server: url } } : { baseURL: url }),
      ...(stored && {
        storageState: { cookies: [], origins: [{ origin: url, localStorage: stored }] },
      }),
      ...wishes.device,
    });
    devices.push(device);
    if (waitsForLivePage) device.on('page', waitUnderSavedPages);
    followTraffic(device, !wishes.blockSockets);
    device.on('weberror', (thrown) => faults.push(thrown.error().stack || String(thrown.error())));
    if (wishes.clock || server.isAhead()) {
      await device.clock.install({ time: backend.clock.ms() });
      clocked.push(device);
    }
    if (wishes.blockSockets) await device.routeWebSocket('**/realtime/**', () => {});
    await device.addInitScript(guardCamera);
    await shell?.install(device);
    return device;
  }

  /** A device of its own. For somebody with a profile it waits until the live page has been read. */
  async function visit(wishes: Visit = {}): Promise<Page> {
    const { as, path = '/' } = wishes;
    const page = await (await openDevice(wishes)).newPage();
    if (path === null) return page;
    await page.goto(path);
    if (as && as !== 'nuovo') {
      await waitForApplication(page);
      await waitForPage(page);
    }
    return page;
  }

  /** Somebody who sends commands without a browser. A refusal throws. */
  function as(person: Person) {
    server.tick();
    const caller = demo.as(person);
    const { id } =
      backend.db.get<{ id: string }>(
        'SELECT id FROM worker WHERE account_id = ?',
        caller.accountId,
      ) ?? {};
    return { ...caller, workerId: id!, acting: { context_type: 'worker', context_id: id! } };
  }

  return {
    as,
    backend,
    companyOf,
    faults,
    url,
    visit,
    /** The devices have all that they fetch by themselves, as when somebody has been there for a while. */
    settle: () => waitForQuiet(devices, 1000),
    /** For the backend, its timed work and every page that was opened with `clock`. */
    async passTime(ms: number): Promise<void> {
      // A request under way would arrive hours late, with a token that has expired meanwhile.
      await waitForQuiet(clocked);
      await server.moveClock(ms, () =>
        Promise.all(clocked.map((device) => device.clock.fastForward(ms))),
      );
    },
    async close(): Promise<void> {
      await Promise.all(devices.map((device) => device.close()));
      await server.close();
    },
  };
}

/** Menus and dialogs lie above a saved page and can be used. */
const savedPageOnTop =
  'body:not(:has([role=dialog], [role=alertdialog], [role=menu])) [data-cached-primary-page]';

/** On a slow machine a saved page shows for a moment after any step, with the same names on its buttons. */
const waitUnderSavedPages = (page: Page) =>
  void page.addLocatorHandler(page.locator(savedPageOnTop), async () => {});

/** From now on the journey looks at the saved page itself. */
export const lookAtSavedPages = (page: Page) =>
  page.removeLocatorHandler(page.locator(savedPageOnTop));

/** The signed-in application is there, and nothing lies over it any more. */
export async function waitForApplication(page: Page): Promise<void> {
  await page.locator('#quillorant-content').waitFor();
  const covers = page.locator('[data-cached-primary-page], [data-native-startup-intro]');
  await covers.first().waitFor({ state: 'detached' });
}

/** The page on screen has read what it is for, or says that it could not. All that it shows may be a sheet. */
export const waitForPage = (page: Page) =>
  page.waitForFunction(() => {
    const read = '#quillorant-content [data-persistent-page-ready="true"]';
    return [...document.querySelectorAll(read)].some((part) => part.checkVisibility());
  });
