import type { SharePlugin } from '@capacitor/share';
import { shellPlugin } from './shellPlugin.ts';

/** Rejects when the person closes the sheet without sharing. */
export const shareSheet = shellPlugin<Pick<SharePlugin, 'share'>>('Share', { share: true });
