import type { AuthClient } from '#backend/client.records.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';

interface AppStateListeners {
  /** Before anything else changes; without `isActive` when the app's state cannot be told. */
  onInvalidate(change?: { isActive: boolean }): void;
  /** The app is in front and tokens are renewed again. */
  onResume(): void;
  onError(): void;
}

/**
 * Renews tokens only while the phone's app is in front. Starting and stopping run one after the
 * other, and a step whose report is no longer the latest is skipped.
 */
export function createAppStateTokenRefresh(
  auth: Pick<AuthClient, 'startAutoRefresh' | 'stopAutoRefresh'>,
  app: Pick<NativeApp, 'addListener' | 'getState'>,
  beforeStart: Promise<unknown>,
  { onInvalidate, onResume, onError }: AppStateListeners,
) {
  let lastActive: boolean | null = null;
  let version = 0;
  let listener: { remove(): Promise<void> } | null = null;
  let steps: Promise<void> = Promise.resolve();
  let stopping: Promise<void> | null = null;

  function report(isActive: unknown) {
    if (stopping) return;
    if (typeof isActive !== 'boolean') {
      fail(version);
      return;
    }
    if (isActive === lastActive) return;
    lastActive = isActive;
    const mine = ++version;
    const isLatest = () => !stopping && version === mine;
    onInvalidate({ isActive });
    steps = steps.then(async () => {
      if (!isLatest()) return;
      try {
        if (!isActive) {
          await auth.stopAutoRefresh();
          return;
        }
        await auth.startAutoRefresh();
        if (isLatest()) onResume();
      } catch {
        fail(mine);
      }
    });
  }

  function fail(of: number) {
    if (stopping || of !== version) return;
    lastActive = null;
    version += 1;
    onInvalidate();
    onError();
    steps = steps.then(stopRefresh);
  }

  async function start() {
    try {
      await beforeStart;
      if (stopping) return;
      listener = await app.addListener('appStateChange', ({ isActive }) => report(isActive));
      if (stopping) return;
      await ask();
      await steps;
    } catch {
      fail(version);
    }
  }

  /** Also for whoever tries again after the state could not be told. An event meanwhile is newer. */
  async function ask() {
    const since = version;
    try {
      const { isActive } = await app.getState();
      if (version === since) report(isActive);
    } catch {
      fail(since);
    }
  }

  async function stop() {
    version += 1;
    await ready;
    await listener?.remove().catch(() => undefined);
    await steps;
    await stopRefresh();
  }

  const stopRefresh = () => auth.stopAutoRefresh().catch(() => undefined);
  const ready = start();
  return Object.freeze({ ready, ask, stop: () => (stopping ??= stop()) });
}
