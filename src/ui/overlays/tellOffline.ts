import { toast } from './toast.tsx';

/**
 * Before a command that leaves at once or not at all: given offline it would only end in doubt, and
 * bar others. Answers whether the person was told.
 */
export function tellOffline(): boolean {
  if (!navigator.onLine) toast.error('Sei offline. Riprova quando torni online.');
  return !navigator.onLine;
}
