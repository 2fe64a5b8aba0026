/*
 * Lets a worker pick a connection and ask for a reference, with an optional message. The choice
 * and the text live in a kept form, where the author is stored as a key and matched against the
 * current authors on each render. Sending goes through the shared proofs workflow, and only a
 * successful request closes the form and the sheet; after a failure both stay open with their
 * values.
 */
import { type ReactNode, useId } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Overlined } from '#ui/overlays/Overlined.tsx';
import type { ProofWorkflowState } from '../workflow/useProofWorkflow.ts';
import { authorKey, type EligibleAuthor, mayBeAsked } from './reference.records.ts';
import { ReferenceIdentityAvatar } from './ReferenceCard.tsx';
import type { ReferenceChoice } from './referenceCommands.records.ts';

interface ReferenceRequestDialogProps {
  authors: readonly EligibleAuthor[];
  proofs: ProofWorkflowState<unknown, ReferenceChoice>;
  notice: ReactNode;
  onClose(): void;
}

export function ReferenceRequestDialog(props: ReferenceRequestDialogProps) {
  const { authors, proofs, notice, onClose } = props;
  const formId = useId();
  // The suffix keeps this form's values apart from other forms that build on the same proofs key.
  const editor = useOpenForm(`${proofs.key} request`);
  const form = useKeptForm(editor.key, { author: '', message: '' });
  // An author who has left the list, or may no longer be asked, makes this undefined even though
  // the key is still in the form. That clears the radio button and blocks sending.
  const chosen = authors.find((one) => authorKey(one) === form.values.author && mayBeAsked(one));

  // Ends the kept form before the parent removes the dialog. Used after a sent request and when
  // leaving without a message.
  function close(): void {
    editor.close();
    onClose();
  }

  async function ask({ context_type, context_id }: EligibleAuthor): Promise<void> {
    // The message is trimmed, so one made only of spaces goes out as an empty string.
    const isAsked = await proofs.mutate({
      action: 'request',
      author_context_type: context_type,
      author_context_id: context_id,
      request_message: form.values.message.trim(),
    });
    if (!isAsked) return;
    close();
    toast.success('Richiesta inviata');
  }

  // Ignored while a request is being sent, so the dialog is still there for the outcome. Written
  // text goes through editor.leave, with onClose handed over to it; a chosen author alone does not
  // count as work to keep, and the dialog closes at once.
  function leave(): void {
    if (proofs.saving) return;
    if (form.values.message) editor.leave(onClose);
    else close();
  }

  // The submit button sits in the sheet's footer, outside the form, and reaches it through the
  // shared id. While saving it is marked busy instead of disabled, even if the workflow is locked;
  // otherwise a lock or a missing choice disables it. The submit handler tests the choice again,
  // which also gives ask a defined author.
  return (
    <Sheet
      editor
      title={<Overlined over="Nuova richiesta">Chiedi una referenza</Overlined>}
      description="Puoi richiederla a un collegamento accettato. Le referenze da accordi non sono ancora disponibili in questo percorso."
      onClose={leave}
      footer={
        <Button
          type="submit"
          form={formId}
          variant="filled"
          busy={proofs.saving}
          disabled={!proofs.saving && (proofs.isLocked || !chosen)}
        >
          {proofs.saving ? 'Invio…' : 'Invia richiesta'}
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        {notice}
        <KeptForm
          id={formId}
          form={form}
          busy={proofs.isBusy}
          locked={proofs.isLocked}
          onSubmit={() => chosen && void ask(chosen)}
        >
          {authors.length === 0 && (
            <Note actions={<Button to="/Network">Apri Network</Button>}>
              Non hai ancora collegamenti accettati.
            </Note>
          )}
          <div className="grid max-h-72 grid-cols-1 gap-2 overflow-y-auto empty:hidden sm:grid-cols-2">
            {authors.map((author) => (
              <label
                key={authorKey(author)}
                className="ql-choice flex cursor-pointer items-center gap-3 rounded-lg border bg-surface px-3 py-2 has-disabled:cursor-default has-disabled:opacity-50"
              >
                <ReferenceIdentityAvatar of={author} />
                <span className="min-w-0 grow">
                  <span className="block truncate font-semibold">{author.name}</span>
                  <span className="block text-xs text-muted">Collegamento accettato</span>
                </span>
                <input
                  type="radio"
                  name="author"
                  checked={author === chosen}
                  disabled={!mayBeAsked(author)}
                  onChange={() => form.change({ author: authorKey(author) })}
                  className="ql-check size-5.5 shrink-0 rounded-full"
                />
              </label>
            ))}
          </div>
          <TextArea
            label="Messaggio della richiesta"
            placeholder="Messaggio facoltativo…"
            maxLength={600}
            {...form.field('message')}
          />
        </KeptForm>
      </div>
    </Sheet>
  );
}
