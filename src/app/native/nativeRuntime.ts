import { appPlugin } from '#core/native/appPlugin.ts';
import { cleanupExportLeftovers } from '#core/native/partialExport.ts';
import { isNativePlatform, type NativePlatform, nativePlatform } from '#core/native/platform.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { setKeyboardState, startKeyboard } from './keyboardLayout.ts';
import { readSafeArea, scheduleSafeAreaReading } from './safeArea.ts';

interface NativeRuntime {
  native: boolean;
  platform: NativePlatform;
}

let started: Promise<NativeRuntime> | undefined;

/** Brings the device's edges, keyboard and foreground state into the page, once for each page. */
export function startNativeRuntime(): Promise<NativeRuntime> {
  started ??= start();
  return started;
}

async function start(): Promise<NativeRuntime> {
  const platform = nativePlatform();
  const native = isNativePlatform();
  if (!native) return { native, platform };
  const isPhone = platform === 'ios';

  cleanupExportLeftovers().catch(() => {
    console.warn('nativeRuntime: privacy cache cleanup unavailable');
  });
  document.documentElement.dataset.nativePlatform = platform;
  if (isPhone) {
    await readSafeArea();
    window.addEventListener('resize', scheduleSafeAreaReading);
    window.addEventListener('orientationchange', scheduleSafeAreaReading);
    screen.orientation?.addEventListener('change', scheduleSafeAreaReading);
    await startKeyboard();
  }
  if (platform === 'android') {
    // Whoever listens takes the whole step: the plugin takes none of its own any more.
    await appPlugin.addListener('backButton', ({ canGoBack }) => {
      if (!sendWindowEvent('vesk:request-back', { source: 'device' })) return;
      if (canGoBack) history.back();
      else void appPlugin.minimizeApp();
    });
  }
  await appPlugin.addListener('appStateChange', ({ isActive }) => {
    // The system hides the keyboard of an app that goes away, and does not say so.
    if (isPhone && !isActive) setKeyboardState(false);
    if (isPhone && isActive) scheduleSafeAreaReading();
    sendWindowEvent('vesk:native-app-state-change', { isActive });
  });
  return { native, platform };
}
