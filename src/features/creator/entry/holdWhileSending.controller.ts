import { holdNavigation } from '#core/routing/heldNavigation.ts';
import { holdWindow } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';

/**
 * For a publication that goes on behind any page. Closing the window and signing out ask first, and the
 * profile that publishes stays: its end would stop it halfway. Returns how to let go.
 */
export function holdWhileSending(): () => void {
  const letWindowGo = holdWindow();
  const letProfileGo = holdNavigation((_proceed, path) => {
    if (path !== undefined) return false;
    toast('Pubblicazione in corso. Attendi un momento.');
    return true;
  });
  return () => {
    letWindowGo();
    letProfileGo();
  };
}
