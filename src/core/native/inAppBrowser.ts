/*
 * Opens and closes the shell's in-app browser and listens to its events; outside the shell these
 * calls reject.
 */
import type { BrowserPlugin } from '@capacitor/browser';
import { shellPlugin } from './shellPlugin.ts';

type InAppBrowser = Pick<BrowserPlugin, 'addListener' | 'close' | 'open'>;

export const inAppBrowser = shellPlugin<InAppBrowser>('Browser', {
  addListener: true,
  close: true,
  open: true,
});
