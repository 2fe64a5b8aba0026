import { assertWhile } from '#core/data/currency.ts';
import { inAppBrowser } from '#core/native/inAppBrowser.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { validateSpotifyAuthorizeUrl } from '../adapter/spotifyValues.records.ts';

/**
 * On the web the page leaves. The phone's shell opens a browser over it, and gives a function that
 * stops waiting for that one to close.
 */
export async function openSpotifyAuthorization(
  address: string,
  { isCurrent, onFinished }: { isCurrent(): boolean; onFinished(): void },
): Promise<(() => void) | undefined> {
  const url = validateSpotifyAuthorizeUrl(address);
  const assertCurrent = assertWhile(isCurrent, 'SPOTIFY_AUTHORITY_CHANGED');
  assertCurrent();
  if (!isNativePlatform()) {
    location.assign(url);
    return undefined;
  }
  let isListening = true;
  const listener = await inAppBrowser.addListener('browserFinished', () => {
    if (isListening && isCurrent()) onFinished();
    stop();
  });
  function stop(): void {
    if (isListening) void listener.remove();
    isListening = false;
  }
  try {
    assertCurrent();
    await inAppBrowser.open({ url, presentationStyle: 'fullscreen' });
  } catch (error) {
    stop();
    throw error;
  }
  return stop;
}
