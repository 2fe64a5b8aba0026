/*
 * Sets how the page resizes and scrolls with the shell's keyboard, and listens to its events; in a
 * browser these calls reject.
 */
import type { KeyboardPlugin } from '@capacitor/keyboard';
import { shellPlugin } from './shellPlugin.ts';

type NativeKeyboard = Pick<KeyboardPlugin, 'addListener' | 'setScroll'> & {
  setResizeMode(to: { mode: 'none' | 'native' | 'body' }): Promise<void>;
};

export const keyboard = shellPlugin<NativeKeyboard>('Keyboard', {
  addListener: true,
  setResizeMode: true,
  setScroll: true,
});
