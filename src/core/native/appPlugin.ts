import type { AppPlugin } from '@capacitor/app';
import { shellPlugin } from './shellPlugin.ts';

export type NativeApp = Pick<AppPlugin, 'addListener' | 'getInfo' | 'getLaunchUrl' | 'getState'>;

/** Foreground state, Android's back button, incoming addresses and the version of the installed application. */
export const appPlugin = shellPlugin<NativeApp & Pick<AppPlugin, 'minimizeApp'>>('App', {
  addListener: true,
  getInfo: true,
  getLaunchUrl: true,
  getState: true,
  minimizeApp: true,
});
