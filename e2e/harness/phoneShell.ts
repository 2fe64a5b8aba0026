import type { BrowserContext } from '@playwright/test';
import { setHidden } from './device.ts';
import { type BridgeGlobals, installBridge, type ShellAnswer } from './phoneBridge.ts';
import { shellOrigin } from './server.ts';
import { fileReply, fileSystemOver } from './phoneFiles.ts';

/** Operations run in the journey, not in the page. What they throw reaches the page with its `code`. */
type Plugins = Record<string, Record<string, (options: never) => unknown>>;

export type PhoneShell = ReturnType<typeof openPhoneShell>;

const done = () => {};

/**
 * A stand-in for the app around the web view, for `world.visit({ shell })`. `more` adds plugins or
 * replaces single operations. Its secrets and files outlive reloads, as on a phone.
 */
export function openPhoneShell(platform: 'ios' | 'android', more: Plugins = {}) {
  const secrets = new Map<string, string>();
  const files = new Map<string, Buffer>();
  const calls: { name: string; options: Record<string, unknown> }[] = [];
  let device: BrowserContext | undefined;
  let isActive = true;

  const plugins: Plugins = {
    App: {
      getInfo: () => ({ name: 'Quillorant', id: 'test.quillorant', version: '1.0.0', build: '1' }),
      getLaunchUrl: () => ({}),
      getState: () => ({ isActive }),
      ...(platform === 'android' && { minimizeApp: () => setActive(false) }),
    },
    Browser: { open: done, close: done },
    Filesystem: fileSystemOver(files),
    Haptics: { vibrate: done, impact: done },
    Keyboard: { setResizeMode: done, setScroll: done, hide: done },
    Share: { share: () => ({}) },
    VeskNativeLayout: { getInsets: () => ({ top: 47, right: 0, bottom: 34, left: 0 }) },
    // As on a system without a bar of its own: the page's tab bar stays.
    VeskNativeTabBar: { open: () => ({ supported: false }), update: done, close: done },
    VeskSecureSessionStore: {
      get: ({ key }: { key: string }) => ({ value: secrets.get(key) ?? null }),
      set: ({ key, value }: { key: string; value: string }) => void secrets.set(key, value),
      remove: ({ key }: { key: string }) => void secrets.delete(key),
    },
  };
  for (const [name, operations] of Object.entries(more)) {
    plugins[name] = { ...plugins[name], ...operations };
  }

  async function answer(plugin: string, operation: string, options: never): Promise<ShellAnswer> {
    calls.push({ name: `${plugin}.${operation}`, options });
    try {
      return { value: await plugins[plugin]![operation]!(options) };
    } catch (thrown) {
      const { message, code } = thrown as Error & { code?: unknown };
      return { error: { message, code } };
    }
  }

  async function emit(plugin: string, event: string, detail: unknown = {}): Promise<boolean> {
    return device!
      .pages()[0]!
      .evaluate((sent) => (globalThis as unknown as BridgeGlobals).emitShellEvent(...sent), [
        plugin,
        event,
        detail,
      ] as [string, string, unknown]);
  }

  /** Android's button. Only while nobody listens does the plugin itself step back, if it can. */
  async function pressBack(): Promise<void> {
    const page = device!.pages()[0]!;
    const session = await device!.newCDPSession(page);
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
    await session.detach();
    // A web view begins with the application's page, a journey's browser with an empty one.
    const canGoBack = entries[currentIndex - 1]?.url.startsWith(shellOrigin) === true;
    const isHeard = await emit('App', 'backButton', { canGoBack });
    if (!isHeard && canGoBack) await page.goBack();
  }

  async function setActive(active: boolean): Promise<void> {
    isActive = active;
    await setHidden(device!.pages()[0]!, !active);
    await emit('App', 'appStateChange', { isActive });
    await emit('App', active ? 'resume' : 'pause');
  }

  return {
    files,
    secrets,
    emit,
    pressBack,
    toBackground: () => setActive(false),
    toForeground: () => setActive(true),
    /** The options of each call so far, by a name such as `Share.share`. */
    callsOf: (name: string) => calls.filter((one) => one.name === name).map((one) => one.options),
    async install(into: BrowserContext): Promise<void> {
      device = into;
      const names = Object.entries(plugins).map(([name, all]) => [name, Object.keys(all)]);
      await into.exposeFunction('callShell', answer);
      await into.addInitScript(installBridge, { platform, plugins: Object.fromEntries(names) });
      await into.route(`${shellOrigin}/_capacitor_file_/**`, async (route) => {
        const { pathname } = new URL(route.request().url());
        const bytes = files.get(decodeURI(pathname.replace('/_capacitor_file_', '')));
        await route.fulfill(await fileReply(bytes, route.request().headers().range));
      });
    },
  };
}

/** What people hold, for what must be the same on each. */
export const devices = {
  'an Android phone': () => openPhoneShell('android'),
  'an iPhone': () => openPhoneShell('ios'),
  'a browser': () => undefined,
};
