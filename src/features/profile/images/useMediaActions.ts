import { useRef, useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import { isUnconfirmedSave } from '#features/profile/owner/ownerEditor.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';

export const saveFailedText = 'Salvataggio non completato. Riprova.';
export const cleanupFailedText = 'Pulizia non completata. Riprova a chiudere.';

export const messageOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise;

/** Saving and closing an editor with files: one at a time, and `fault` says why the last failed. */
export function useMediaActions() {
  const [busy, setBusy] = useState(false);
  const [fault, setFault] = useState<string | null>(null);
  // A second press can come before the render that disables its button.
  const isRunning = useRef(false);
  const isShown = useIsShown();

  async function run(action: () => Promise<unknown>, failedText: string): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    setFault(null);
    try {
      await action();
    } catch (error) {
      const offline = !navigator.onLine && offlineText;
      const isFailed = !isUnconfirmedSave(error);
      if (isFailed) setFault(offline || messageOf(error, failedText));
      // Whoever left while a file was on its way would take it for saved.
      const isUnseen = !isShown.current && failedText === saveFailedText;
      if (isFailed && isUnseen) toast.error(saveFailedText);
    }
    isRunning.current = false;
    setBusy(false);
  }
  return { busy, fault, setFault, run };
}
