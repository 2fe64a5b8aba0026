import { checkReply } from '#core/data/exact.ts';
import { inAppBrowser } from '#core/native/inAppBrowser.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { calendarAuthorizationUrl } from './calendar.records.ts';

/** On the web the application is left, and starts again at the return address. */
export async function openCalendarAuthorization(address: string): Promise<void> {
  const url = checkReply(calendarAuthorizationUrl, address, 'INVALID_GOOGLE_CALENDAR_RECEIPT');
  if (isNativePlatform()) await inAppBrowser.open({ url, presentationStyle: 'fullscreen' });
  else location.assign(url);
}
