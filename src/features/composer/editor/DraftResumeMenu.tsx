/*
 * Offers a parked draft back through an icon button and a dialog with two steps: first resume or
 * delete, then a confirmation of the deletion. The binding carries out the answers and the
 * snapshot tells the outcome. No answer closes the dialog itself; it goes when the snapshot says
 * that the draft is no longer parked.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { DraftIcon } from '#ui/icons.ts';
import { Dot } from '#ui/marks/Dot.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { PostDraftSnapshot } from '../drafts/postDraft.records.ts';
import { DraftQuestion } from './DraftQuestion.tsx';

interface DraftResumeMenuProps {
  binding: PostDraftBinding;
  state: PostDraftSnapshot;
  /** Whether the draft comes back in the dialog or inline. */
  resumeOpen?: boolean;
}

/** The way back to a parked draft, or to deleting it. */
export function DraftResumeMenu({ binding, state, resumeOpen = true }: DraftResumeMenuProps) {
  // Both delete buttons need discardable, so the second step is blocked too if it turns false
  // after the first.
  const { uncertain, discardable } = state;
  const isParked = state.available && state.parked;
  // The two differ while the device is working: with a parked draft and storageLoading set,
  // isParked stays true and isEnabled is false. The icon is then disabled, but an open question
  // stays in place.
  const isEnabled = isParked && !state.storageLoading;
  const [mode, setMode] = useState<'asking' | 'confirming' | null>(null);
  // Closes the question after a resume or deletion has taken effect. If the deletion fails and the
  // draft stays parked, the mode is kept and the dialog can show the error. Clearing the mode also
  // keeps the question from reopening by itself when another draft is parked later.
  if (mode && !isParked) setMode(null);
  const close = () => setMode(null);
  const parkedLabel = uncertain ? 'Invio da verificare: apri bozza' : 'Bozza salvata: apri menu';
  // Shared by both steps, and it leaves the dialog altogether: cancelling the confirmation does
  // not go back to the first question.
  const cancel = (
    <Button variant="plain" onClick={close}>
      Annulla
    </Button>
  );

  return (
    <>
      <IconButton
        icon={DraftIcon}
        label={isEnabled ? parkedLabel : 'Nessuna bozza salvata'}
        aria-haspopup="dialog"
        disabled={!isEnabled}
        badge={isEnabled && <Dot tone={uncertain ? 'amber' : 'sky'} className="m-1" />}
        onClick={() => binding.canInteract() && setMode('asking')}
      />
      {mode && (
        <DraftQuestion state={state} onDismiss={close} {...words(mode, uncertain)}>
          {mode === 'asking' ? (
            <>
              <Button variant="filled" onClick={() => binding.resumeDraft(resumeOpen)}>
                Riprendi bozza
              </Button>
              <Button tone="red" disabled={!discardable} onClick={() => setMode('confirming')}>
                Elimina bozza
              </Button>
            </>
          ) : (
            <Button
              variant="filled"
              tone="red"
              disabled={!discardable}
              onClick={() => binding.discardParkedDraft()}
            >
              Elimina definitivamente
            </Button>
          )}
          {cancel}
        </DraftQuestion>
      )}
    </>
  );
}

/**
 * Gives the title and text that are spread into DraftQuestion. An uncertain sending changes only
 * the first question; the confirmation reads the same either way.
 */
function words(mode: 'asking' | 'confirming', isUncertain: boolean) {
  if (mode === 'confirming') {
    return {
      title: 'Eliminare la bozza salvata?',
      text: 'Questa azione elimina soltanto la bozza su questo dispositivo. I Post pubblicati non vengono modificati.',
    };
  }
  return {
    title: 'Vuoi riprendere la bozza?',
    text: isUncertain
      ? 'Un invio richiede una verifica. Riprendi per verificarlo con lo stesso identificativo, senza duplicarlo.'
      : 'La bozza privata è disponibile per questo account e profilo.',
  };
}
