/*
 * Shows the saved drafts as a grid from which one can be resumed or deleted. The list belongs to
 * the parent; the sheet keeps only which draft was clicked and whether a deletion is under way.
 * Both footer buttons act on the same derived draft, the one the grid marks as pressed, so what is
 * marked is what gets opened or deleted.
 */
import { useState } from 'react';
import { StoryMedia } from '#features/ephemeral/stories/StoryMedia.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { CheckIcon, DraftIcon, PlayIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import type { StoryDraftRecord } from './story.records.ts';

interface StoryDraftsSheetProps {
  drafts: readonly StoryDraftRecord[];
  /**
   * The sheet does not close itself on resuming; the parent has to do that.
   */
  onResume(draft: StoryDraftRecord): void;
  /**
   * Must reject when the deletion fails, because the choice between the two toasts rests on it.
   * The parent also has to take the draft out of `drafts`, as the sheet does not do so.
   */
  onDelete(id: string): Promise<void>;
  onClose(): void;
}

export function StoryDraftsSheet({ drafts, onResume, onDelete, onClose }: StoryDraftsSheetProps) {
  // An id and not the draft itself, so that a reloaded list with new objects keeps the selection.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isDeleting, setDeleting] = useState(false);
  // Falls back to the first draft, so something is selected whenever there are drafts. With A, B
  // and C and B clicked, this is B; once B is deleted its id matches nothing and A takes its
  // place. With an empty list it is undefined, which disables both actions.
  const current = drafts.find(({ id }) => id === selectedId) ?? drafts[0];

  async function remove({ id }: StoryDraftRecord): Promise<void> {
    const isSure = await confirm({
      title: 'Eliminare la bozza?',
      text: 'La story in lavorazione verrà eliminata definitivamente. Non potrai recuperarla.',
      confirm: 'Elimina',
      tone: 'red',
    });
    // Nothing has changed up to here, so a "no" needs no undoing.
    if (!isSure) return;
    // From now until the end of the deletion the resume button is disabled, so that a draft on its
    // way out cannot be opened.
    setDeleting(true);
    // Both outcomes are handled in this one `then`, so a failed deletion does not throw and the
    // line that ends the busy state is reached either way.
    await onDelete(id).then(
      () => toast.success('Bozza eliminata'),
      () => toast.error('Impossibile eliminare la bozza'),
    );
    setDeleting(false);
  }

  // `current` is tested in the click handlers as well as in `disabled`, because only the test in
  // the handler tells TypeScript that there is a draft.
  const footer = (
    <>
      <Button
        variant="plain"
        tone="red"
        disabled={!current}
        busy={isDeleting}
        onClick={() => current && remove(current)}
      >
        Elimina
      </Button>
      <Button onClick={onClose}>Più tardi</Button>
      <Button
        variant="filled"
        className="grow"
        disabled={!current || isDeleting}
        onClick={() => current && onResume(current)}
      >
        Riprendi ora
      </Button>
    </>
  );
  // A click on the draft that was chosen by hand clears the choice, and the fallback marks the
  // first one again. With B chosen out of A and B, clicking B leads to A, not to an empty
  // selection.
  return (
    <Sheet
      title="Story in lavorazione"
      description="Riprendi una bozza salvata, continua più tardi oppure elimina quelle che non ti servono."
      closeLabel="Chiudi bozze"
      footer={footer}
      onClose={onClose}
    >
      {drafts.length === 0 ? (
        <Empty
          icon={DraftIcon}
          title="Nessuna bozza disponibile"
          text="Quando salvi una story come bozza, la ritroverai qui."
        />
      ) : (
        <Chip icon={DraftIcon}>Bozze story · {drafts.length}</Chip>
      )}
      <div className="mt-3 grid grid-cols-3 gap-3 md:grid-cols-4">
        {drafts.map((draft, index) => (
          <button
            key={draft.id}
            type="button"
            aria-label="Seleziona bozza"
            aria-pressed={draft === current}
            className="ql-press relative aspect-9/16 overflow-hidden rounded-lg text-xs font-semibold text-white outline-offset-2 outline-accent aria-pressed:outline-2"
            onClick={() => setSelectedId(draft.id === selectedId ? null : draft.id)}
          >
            <StoryMedia story={draft} alt="Bozza story" className="absolute inset-0" />
            <span className="ql-ephemeral-shade flex flex-col justify-between p-2">
              <span className="flex items-center">
                {index === 0 && 'Ultima'}
                {draft === current && (
                  <CheckIcon className="ml-auto size-6 rounded-full bg-accent p-1 text-on-accent" />
                )}
              </span>
              {draft.media_type === 'video' && <PlayIcon className="self-center fill-current" />}
              Bozza salvata
            </span>
          </button>
        ))}
      </div>
    </Sheet>
  );
}
