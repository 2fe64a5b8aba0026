import { shellPlugin } from '#core/native/shellPlugin.ts';
import type { NativeTabBarPlugin } from './tabBarController.ts';

export const nativeTabBar = shellPlugin<NativeTabBarPlugin>('VeskNativeTabBar', {
  addListener: true,
  open: true,
  update: true,
  close: true,
});
