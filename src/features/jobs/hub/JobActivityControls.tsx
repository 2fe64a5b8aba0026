/*
 * Puts the state of a JobActivity on screen and turns presses into its commands. The notice
 * reports on the last change, the error box on reading the saved jobs, and the buttons mark a job.
 * None of them keeps state of its own, so they can be shown in several places for the same
 * activity.
 */
import { Button } from '#ui/commands/Button.tsx';
import { SaveIcon, StarIcon } from '#ui/icons.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { JobActivity } from './useJobActivity.ts';

/** What became of the last command: in the open detail, and on the page once that is closed. */
export function JobActivityNotice({ activity }: { activity: JobActivity }) {
  // An unconfirmed change is handled before a conflict or a rejection: it offers to repeat the
  // same command, whereas those two reload the state.
  if (activity.isUncertain) {
    return (
      <CommandNotice retryLabel="Riprova modifica" onRetry={activity.retryMutation}>
        Modifica non confermata. Riprova lo stesso comando.
      </CommandNotice>
    );
  }
  if (!activity.hasConflict && !activity.isRejected) return null;
  return (
    <ErrorBox retryLabel="Ricarica stato" onRetry={() => void activity.resetMutation()}>
      {activity.hasConflict
        ? 'Lo stato è cambiato. Ricarica prima di scegliere di nuovo.'
        : 'Modifica non riuscita.'}
    </ErrorBox>
  );
}

export function SavedJobsError({ activity }: { activity: JobActivity }) {
  if (!activity.hasFailed) return null;
  return (
    <ErrorBox
      unasked
      retryLabel="Riprova salvati"
      busy={activity.isReading}
      onRetry={() => void activity.refresh()}
    >
      Impossibile verificare gli annunci salvati.
    </ErrorBox>
  );
}

/**
 * Each press asks for a definite state, the opposite of the one shown, and not for a toggle: on a
 * saved job it calls setSaved(false).
 */
export function JobActivityButtons({ activity }: { activity: JobActivity }) {
  // Without an entry both marks count as unset, so the labels offer to save and to show interest;
  // canMark alone decides whether they can be pressed.
  const { isSaved = false, hasInterested = false } = activity.entry ?? {};
  const look = { size: 'sm', variant: 'outline', disabled: !activity.canMark } as const;
  return (
    <div className="grid grid-cols-2 gap-2">
      <Button {...look} icon={SaveIcon} onClick={() => activity.setSaved(!isSaved)}>
        {isSaved ? 'Rimuovi dai salvati' : 'Salva annuncio'}
      </Button>
      <Button {...look} icon={StarIcon} onClick={() => activity.setInterest(!hasInterested)}>
        {hasInterested ? 'Ritira interesse' : 'Mi interessa'}
      </Button>
    </div>
  );
}
