import type { ComponentType } from 'react';
import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { firstPage } from '#core/page/firstPage.ts';
import type {
  ApplicationRuntimeOptions,
  createSupabaseApplicationRuntime,
} from './applicationRuntime.ts';
import type { StartAddress } from './startAddress.ts';

type ApplicationRuntime = Awaited<ReturnType<typeof createSupabaseApplicationRuntime>>;

export interface LoadedApplication {
  readonly Component: ComponentType<{ applicationRuntime: ApplicationRuntime }>;
  readonly applicationRuntime: ApplicationRuntime;
}

/** Refuses anything that the application's root would fall over. */
export function requireApplication(loaded: LoadedApplication): LoadedApplication {
  const { Component, applicationRuntime } = loaded;
  if (typeof Component !== 'function' || applicationRuntime?.runtime?.kind !== 'supabase') {
    throw codeError('APPLICATION_RUNTIME_REQUIRED');
  }
  return loaded;
}

/** Fetches the screens and starts the backend session side by side. */
export async function loadApplication(
  options: ApplicationRuntimeOptions,
  /** The page that will be shown; null where the person may have to sign in first. */
  page: StartAddress | null = null,
): Promise<LoadedApplication> {
  const isHome = page?.firstRead === 'home';
  if (page && !isHome) preloadPage(page).catch(() => {});
  const [{ default: Component }, applicationRuntime] = await Promise.all([
    import('#app/gate/ApplicationRoot.tsx'),
    import('./applicationRuntime.ts').then((module) =>
      module.createSupabaseApplicationRuntime(options),
    ),
    // Home says itself when its code does not come.
    isHome && import('./preloadHome.ts').then(({ preloadHome }) => preloadHome()).catch(() => {}),
  ]);
  const loaded = requireApplication(Object.freeze({ Component, applicationRuntime }));
  if (isNativePlatform()) void startShell();
  // Safari has no idle moments to give, and puts nothing away either.
  else if ('requestIdleCallback' in window) void keepCompiled();
  return loaded;
}

/** Fetches the code of any page but Home together with its frame's. */
async function preloadPage({ firstRead, loadPage }: StartAddress): Promise<void> {
  await Promise.all([
    loadPage?.(),
    // The notices are read by the part that counts them.
    firstRead === 'notices' && import('#app/shell/FrameCounts.tsx'),
    import('#app/gate/screens.ts').then(({ AppShell }) => AppShell.preload()),
  ]);
}

async function keepCompiled(): Promise<void> {
  await firstPage;
  const shownAt = performance.now();
  await import('./keepCompiled.ts').then((module) => module.keepCompiled(shownAt)).catch(() => {});
}

/** The application opens without waiting for the shell, and without whatever it fails to give. */
async function startShell(): Promise<void> {
  try {
    const { startNativeRuntime } = await import('#app/native/nativeRuntime.ts');
    await startNativeRuntime();
  } catch (error) {
    console.warn('nativeRuntime: start failed', error);
  }
}
