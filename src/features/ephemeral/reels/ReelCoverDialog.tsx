/*
 * Shows the steps of making a new Reel cover: preparing, preview, saving, and an uncertain result
 * that can be checked again. The phase, preview and error all come from the session controller,
 * and the buttons only call back into it. The session is suspended when the viewer is closed, the
 * application is not in the foreground or the document is hidden.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import type { ReelCoverSession } from '../cover/coverSession.controller.ts';
import { useVisibilityEpoch } from '../runtime/useVisibilityEpoch.ts';

const progressTexts: Record<string, string> = {
  preparing: 'Preparazione dell’anteprima…',
  saving: 'Salvataggio della copertina…',
};

export function ReelCoverDialog(props: { controller: ReelCoverSession; active: boolean }) {
  const { controller, active } = props;
  const { phase, previewUrl, error, running } = useSyncExternalStore(
    controller.subscribe,
    controller.getSnapshot,
  );
  // The result is unused: the call is there to render again when visibility changes, because
  // isDocumentVisible below is read only during a render.
  useVisibilityEpoch();
  const isSeen = active && isDocumentVisible();
  // Also runs on mount. With the viewer closed at that time, suspend is called although the phase
  // may still be idle.
  useEffect(() => {
    if (!isSeen) controller.suspend();
  }, [isSeen, controller]);
  // Stands after the hooks, which must run in the same order on each render, and after the effect
  // that suspends a session no longer on view.
  if (!active || phase === 'idle') return null;

  // The footer button and the dialog's own closing share this, so leaving the dialog by either way
  // cancels the session.
  const cancel = () => void controller.cancel();
  const footer = (
    <>
      <Button onClick={cancel}>
        {phase === 'preparing' || phase === 'preview' ? 'Annulla' : 'Chiudi'}
      </Button>
      {phase === 'preview' && (
        <Button variant="filled" onClick={() => void controller.confirm()}>
          Salva copertina
        </Button>
      )}
      {phase === 'uncertain' && (
        <Button
          data-retry
          variant="filled"
          disabled={running}
          onClick={() => void controller.retry()}
        >
          Verifica lo stesso tentativo
        </Button>
      )}
    </>
  );
  return (
    <Dialog
      title="Rigenera copertina"
      description="Controlla l’anteprima prima di salvare. Il video e le altre informazioni del Reel restano invariati."
      footer={footer}
      onClose={cancel}
    >
      <div className="flex flex-col items-center gap-3 text-center">
        {previewUrl && (
          <img
            src={previewUrl}
            alt="Anteprima della nuova copertina del Reel"
            className="aspect-9/16 h-72 rounded-lg object-cover"
          />
        )}
        {error && <p role={phase === 'error' ? 'alert' : 'status'}>{error}</p>}
        {running && (
          <p role="status" className="text-muted">
            {progressTexts[phase]}
          </p>
        )}
      </div>
    </Dialog>
  );
}
