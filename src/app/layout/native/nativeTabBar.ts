/*
 * Names the shell's plugin and the four calls the tab bar controller makes.
 */
import { shellPlugin } from '#core/native/shellPlugin.ts';
import type { NativeTabBarPlugin } from './tabBar.controller.ts';

export const nativeTabBar = shellPlugin<NativeTabBarPlugin>('VeskNativeTabBar', {
  addListener: true,
  open: true,
  update: true,
  close: true,
});
