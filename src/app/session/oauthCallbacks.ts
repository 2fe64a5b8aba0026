/*
 * Passes the addresses that open the app on to an OAuth flow and reports the outcome through
 * callbacks. The listener is registered before the launch address is read, so that no return slips
 * in between. Both sources feed one promise chain, where unrelated or repeated addresses yield
 * false. Once `active` is cleared, even a completion already under way reports nothing.
 */
import { codeError } from '#core/data/errors.ts';
import { appPlugin, type NativeApp } from '#core/native/appPlugin.ts';
import { createRecentIds } from '#core/data/recentIds.ts';
import { nativeVariant } from './nativeVariant.ts';
import { matchReturn } from './oauthAddresses.ts';

interface OAuthCallbackOptions<Result> {
  flow: { complete(callbackAddress: string): Promise<Result> };
  onAuthenticated(result: Result): void;
  onError?(error: Error): void;
  app?: Pick<NativeApp, 'addListener' | 'getLaunchUrl'>;
  callbackUrl?: string;
}

/**
 * Completes the returns that open the phone's app. The system may hand over the same address twice,
 * as the one that launched us and as an event, so each is taken once and one at a time.
 */
export async function listenOAuthCallbacks<Result>({
  flow,
  onAuthenticated,
  onError,
  app = appPlugin,
  callbackUrl = nativeVariant.callbackUrl,
}: OAuthCallbackOptions<Result>) {
  const seen = createRecentIds(32);
  let active = true;
  let last: Promise<boolean> = Promise.resolve(false);

  async function handle(address: string): Promise<boolean> {
    if (!active || seen.has(address) || !matchReturn(address, callbackUrl)) return false;
    // Remembered before the attempt, so an address whose completion fails is not tried again when
    // it arrives a second time.
    seen.add(address);
    try {
      const result = await flow.complete(address);
      if (active) onAuthenticated(result);
      return active;
    } catch {
      if (active) onError?.(codeError('SUPABASE_AUTH_CALLBACK_FAILED'));
      return false;
    }
  }

  function consume(address: string): Promise<boolean> {
    // The catch keeps the chain alive: if `onError` threw and the rejection stayed in `last`,
    // later addresses would never reach `handle`.
    last = last.then(() => handle(address)).catch(() => false);
    return last;
  }

  const listener = await app
    .addListener('appUrlOpen', ({ url }) => void consume(url))
    .catch(() => {
      active = false;
      throw codeError('SUPABASE_AUTH_LISTENER_FAILED');
    });
  try {
    const launch = await app.getLaunchUrl();
    if (launch?.url) await consume(launch.url);
  } catch {
    // Cleared before the removal, so events that arrive meanwhile are ignored.
    active = false;
    await listener.remove().catch(() => undefined);
    throw codeError('SUPABASE_AUTH_LAUNCH_URL_FAILED');
  }
  return Object.freeze({
    consume,
    async stop() {
      if (!active) return;
      active = false;
      await listener.remove();
    },
  });
}
