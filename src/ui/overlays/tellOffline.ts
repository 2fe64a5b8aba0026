import { offlineText } from '#core/data/refusals.ts';
import { toast } from './toast.tsx';

function untilOnline(settle: () => void): () => void {
  window.addEventListener('online', settle);
  return () => window.removeEventListener('online', settle);
}

/**
 * Before a command that leaves at once or not at all: given offline it would only end in doubt, and
 * bar others. Answers whether the person was told.
 */
export function tellOffline(): boolean {
  if (!navigator.onLine) toast.error(offlineText, { id: 'offline', until: untilOnline });
  return !navigator.onLine;
}
