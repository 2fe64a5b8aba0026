import { useRef } from 'react';
import { useHeldNavigation } from '#core/routing/heldNavigation.ts';
import { Button } from '#ui/commands/Button.tsx';
import { useHeldWindow } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { ExitChoice } from '../drafts/draftStorage.controller.ts';
import type { PostDraftSnapshot } from '../drafts/postDraft.records.ts';
import { DraftQuestion } from './DraftQuestion.tsx';

interface DraftExitGuardOptions {
  state: PostDraftSnapshot;
  /** What leaving means on this screen. */
  onExit?(): unknown;
  /** The whole screen is the composer. */
  page?: boolean;
}

const keepText =
  'Salva la bozza privata su questo dispositivo per riprenderla anche dopo aver chiuso l’app. È disponibile soltanto per questo account e profilo.';
const uncertainText =
  ' Un invio non è ancora confermato: conserva la bozza per verificarlo, senza duplicarlo.';

const sendingText = 'Invio della bozza in corso. Attendi un momento.';

/** Asks whether to keep the draft before anything takes the person away from it. */
export function useDraftExitGuard(binding: PostDraftBinding, options: DraftExitGuardOptions) {
  const { state, onExit = () => {}, page = false } = options;
  const waiting = useRef<() => unknown>(null);

  function isActive(): boolean {
    const { parked, open, hasContent } = binding.getSnapshot();
    return binding.canInteract() && !parked && (page || open || hasContent);
  }

  /** False when it is not this guard's to decide. */
  function leave(proceed: () => unknown): boolean {
    if (!isActive()) return false;
    const { exitPending, hasContent } = binding.getSnapshot();
    const answer = binding.requestExit();
    if (answer === 'prompt' && !exitPending) waiting.current = proceed;
    // An empty draft is blocked while its vault does not answer, which must not trap anybody here.
    if (answer === 'closed' || (answer === 'blocked' && !hasContent)) proceed();
    else if (answer === 'blocked') toast(sendingText);
    return answer !== 'unavailable';
  }

  async function choose(choice: ExitChoice): Promise<void> {
    if (!isActive() || !(await binding.resolveExit(choice))) return;
    const proceed = waiting.current;
    waiting.current = null;
    if (choice === 'save' && !binding.getSnapshot().parked) {
      toast('L’invio si è già concluso in un’altra scheda.');
    }
    if (choice !== 'continue') proceed?.();
  }

  useHeldNavigation(state.available, (proceed, path) => {
    // The composer's page shows the same draft.
    if (!page && path?.split('?')[0] === '/CreaPost') return false;
    if (binding.isPublishing()) {
      if (path) binding.requestExit();
      // Another profile has drafts of its own, and this one would be stopped halfway.
      else toast(sendingText);
      return !path;
    }
    if (binding.getSnapshot().hasContent) return leave(proceed);
    // An empty editor closes with its page, or it would lie over that one at the return.
    if (isActive()) binding.requestExit();
    return false;
  });
  useHeldWindow(state.available && state.hasContent && !state.parked);

  const prompt = state.available && state.exitPending && (
    <DraftQuestion
      state={state}
      title="Vuoi conservare la bozza?"
      text={keepText + (state.discardable ? '' : uncertainText)}
      onDismiss={() => choose('continue')}
    >
      <Button variant="filled" onClick={() => choose('save')}>
        Salva bozza
      </Button>
      <Button tone="red" disabled={!state.discardable} onClick={() => choose('discard')}>
        Elimina
      </Button>
      <Button variant="plain" onClick={() => choose('continue')}>
        Continua a scrivere
      </Button>
    </DraftQuestion>
  );

  return { requestClose: () => leave(onExit), prompt };
}
