/*
 * Makes the device vibrate through the shell; in a browser the call rejects.
 */
import type { HapticsPlugin } from '@capacitor/haptics';
import { shellPlugin } from './shellPlugin.ts';

export const haptics = shellPlugin<Pick<HapticsPlugin, 'vibrate'>>('Haptics', { vibrate: true });
