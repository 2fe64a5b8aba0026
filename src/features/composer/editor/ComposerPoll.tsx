/*
 * Shows the poll in one of two forms: the editor, or a row that sums it up and can reopen or
 * remove it. All of its state is in the composer's settings, and each action is a change to them,
 * so the form follows from the flags. Below either form, a warning asks for consent when
 * votesAtStake returns a token for the settings and the edited post.
 */
import { isBlank } from '#core/data/visible.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { Check } from '#ui/forms/Check.tsx';
import { CloseIcon, PollIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { PollEditor } from '../pieces/PollEditor.tsx';
import { isPollUnfinished, votesAtStake } from './composer.records.ts';
import type { Composer } from './useComposer.ts';

/**
 * The settings of a draft without a poll, with two blank options for the editor to start from.
 * pollConsent is not among them, so a change to these values leaves the consent as it was.
 */
const noPoll = {
  pollConfirmed: false,
  pollEditing: false,
  pollQuestion: '',
  pollOptions: ['', ''],
};

/** The poll while it is written, once its editor is closed, and what changing it costs. */
export function ComposerPoll({ composer }: { composer: Composer }) {
  const { props, settings, isLocked, isAllowed, change } = composer;
  const { pollEditing, pollConfirmed, pollQuestion, pollOptions } = settings;
  // Consent is stored as the token it was given for, not as true. If the token changes from one
  // value to another, the stored one no longer matches and the box shows unticked again.
  const token = votesAtStake(settings, props.editPost);
  // The editor appears only in the modal composer. Inline, a poll with pollEditing set still
  // appears as the row, provided it is confirmed or unfinished.
  const isEditorShown = props.isModal && pollEditing;
  const isUnfinished = isPollUnfinished(settings);

  function reopen(): void {
    if (!isAllowed()) return;
    // The flag is set before the full editor is requested, so that the poll is already in editing
    // when the modal composer shows. In the modal itself the flag alone is enough.
    change({ pollEditing: true });
    if (!props.isModal) props.onOpenChange?.(true);
  }

  // Serves both the editor and the row. An earlier error may concern the poll, so it is cleared
  // along with it.
  function remove(): void {
    composer.setError(null);
    change(noPoll);
  }

  return (
    <>
      {isEditorShown && (
        <PollEditor
          pollQuestion={pollQuestion}
          setPollQuestion={(text) => change({ pollQuestion: text })}
          pollOptions={pollOptions}
          setPollOptions={(options) => change({ pollOptions: options })}
          disabled={isLocked}
          canEdit={isAllowed}
          onRemove={remove}
          onConfirm={({ question, options }) => {
            composer.setError(null);
            // The question and options are taken from the editor's answer, not from the settings.
            // Confirming and ending the editing go in one change, so the editor gives way to the
            // row without a state between in which the poll is neither.
            change({
              pollQuestion: question,
              pollOptions: options,
              pollConfirmed: true,
              pollEditing: false,
            });
          }}
        />
      )}
      {(pollConfirmed || isUnfinished) && !isEditorShown && (
        <div
          className={cx(
            'flex items-center rounded-md',
            isUnfinished ? 'bg-amber-tint text-amber-ink' : 'bg-sky-tint text-sky-ink',
          )}
        >
          <button
            type="button"
            aria-label="Modifica sondaggio"
            disabled={isLocked}
            className="flex min-h-11 min-w-0 grow items-center gap-2 rounded-md px-3 text-left font-semibold"
            onClick={reopen}
          >
            <PollIcon className="shrink-0" />
            <span className="truncate">
              {isUnfinished && 'Sondaggio da confermare'}
              {isUnfinished && !isBlank(pollQuestion) && ': '}
              {pollQuestion}
            </span>
          </button>
          <IconButton
            icon={CloseIcon}
            label="Rimuovi sondaggio"
            disabled={isLocked}
            onClick={remove}
          />
        </div>
      )}
      {token && (
        <Note tone="amber">
          Cambiare la domanda, le opzioni o il loro ordine, oppure rimuovere il sondaggio, elimina
          tutti i voti al salvataggio. Modificare solo testo o immagini conserva i voti.
          <Check
            label="Confermo l’eliminazione dei voti del sondaggio."
            className="font-semibold"
            checked={settings.pollConsent === token}
            disabled={isLocked}
            onCheckedChange={(isTicked) => change({ pollConsent: isTicked ? token : null })}
          />
        </Note>
      )}
    </>
  );
}
