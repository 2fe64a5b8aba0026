import type { SharePlugin } from '@capacitor/share';
import { shellPlugin } from './shellPlugin.ts';

/** Rejects when the person closes the sheet without sharing. */
export const shareSheet = shellPlugin<Pick<SharePlugin, 'share'>>('Share', { share: true });

/** The person closed the sheet without sharing. */
export function isCancelled(error: unknown): boolean {
  const { name, message = '' } = (error ?? {}) as Partial<Error>;
  return name === 'AbortError' || name === 'USER_CANCELLED' || /cancel/i.test(message);
}
