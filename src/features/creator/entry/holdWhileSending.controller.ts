import { holdNavigation } from '#core/routing/heldNavigation.ts';
import { holdWindow } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';

/**
 * For what is sent behind any page. Closing the window and signing out ask first, and the profile that
 * sends stays: its end would stop it halfway. Returns how to let go.
 */
export function holdWhileSending(what = 'Pubblicazione'): () => void {
  const letWindowGo = holdWindow();
  const letProfileGo = holdNavigation((_proceed, path) => {
    if (path !== undefined) return false;
    toast(`${what} in corso. Attendi un momento.`);
    return true;
  });
  return () => {
    letWindowGo();
    letProfileGo();
  };
}
