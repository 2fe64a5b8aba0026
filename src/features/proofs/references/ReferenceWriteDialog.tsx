/*
 * Lets the author of a requested reference fill it in and send it. The key from `writingKey` opens
 * an editor, and the editor's key opens the form that holds the typed values. Submitting turns
 * these values into a `submit` choice for `proofs.mutate`. A truthy result closes the editor,
 * tells the page and shows a toast; a falsy one leaves the sheet open, with the text still in it.
 */
import { type ReactNode, useId } from 'react';
import { splitWords } from '#core/data/writtenLists.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { WordsField } from '#ui/forms/WordsField.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Overlined } from '#ui/overlays/Overlined.tsx';
import type { ProofWorkflowState } from '../workflow/useProofWorkflow.ts';
import {
  type ProfessionalReference,
  referenceLength,
  referenceText,
  relationshipTypes,
} from './reference.records.ts';
import type { ReferenceChoice } from './referenceCommands.records.ts';

/**
 * Members are the form's field names and all hold strings. `skills` too stays one string while it
 * is edited and becomes a list at sending. `type` must be a key of `relationshipTypes`, whose
 * entries fill the select.
 */
const blank = {
  type: 'collaborator',
  label: '',
  role: '',
  organization: '',
  text: '',
  skills: '',
};

/**
 * ReferencesPage builds the same key to ask `keptForms` whether a text is unsent, so both sides
 * must go through this function. A workflow key `p` and the id `r1` give `p write r1`.
 */
export const writingKey = (proofs: { key: string }, { id }: { id: string }) =>
  `${proofs.key} write ${id}`;

interface ReferenceWriteDialogProps {
  reference: ProfessionalReference;
  proofs: ProofWorkflowState<unknown, ReferenceChoice>;
  /**
   * Built by the page, which leaves it out of its own body while this sheet is open.
   */
  notice: ReactNode;
  onClose(): void;
}

export function ReferenceWriteDialog(props: ReferenceWriteDialogProps) {
  const { reference, proofs, notice, onClose } = props;
  const formId = useId();
  const editor = useOpenForm(writingKey(proofs, reference));
  const form = useKeptForm(editor.key, blank);
  const { text } = form.values;

  // No revision is passed here: `buildReferenceCommand` reads it from the loaded row with this id.
  // Trimming happens at this point, so the form itself keeps the spaces as typed.
  async function submit(values: typeof blank): Promise<void> {
    const isSent = await proofs.mutate({
      action: 'submit',
      reference_id: reference.id,
      relationship_type: values.type,
      relationship_label: values.label.trim(),
      role_at_time: values.role.trim(),
      organization_name: values.organization.trim(),
      reference_text: values.text.trim(),
      highlighted_skills: splitWords(values.skills),
    });
    if (!isSent) return;
    editor.close();
    onClose();
    toast.success('Referenza inviata');
  }

  // A press on close does nothing while a save runs. The button needs a text that passes
  // `referenceText`, whose minimum counts trimmed characters: 79 letters and a trailing space
  // leave it disabled. During a save `disabled` is false and `busy` marks the state instead. The
  // submit button stands in the footer, outside the form, and reaches it through `formId`.
  return (
    <Sheet
      editor
      title={
        <Overlined over="Referenza per">{reference.target_name || 'questo profilo'}</Overlined>
      }
      onClose={() => !proofs.saving && editor.leave(onClose)}
      footer={
        <Button
          type="submit"
          form={formId}
          variant="filled"
          busy={proofs.saving}
          disabled={!proofs.saving && (proofs.isLocked || !referenceText(text))}
        >
          {proofs.saving ? 'Invio…' : 'Invia referenza'}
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
          onSubmit={(values) => void submit(values)}
        >
          <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
            <Select label="Tipo di relazione" {...form.field('type')}>
              {Object.entries(relationshipTypes).map(([type, label]) => (
                <option key={type} value={type}>
                  {label}
                </option>
              ))}
            </Select>
            <Field
              label="Il tuo rapporto"
              placeholder="Relazione, es. Project Manager"
              maxLength={160}
              {...form.field('label')}
            />
            <Field
              label="Ruolo"
              placeholder="Ruolo nel periodo"
              maxLength={160}
              {...form.field('role')}
            />
            <Field
              label="Dove"
              placeholder="Organizzazione"
              maxLength={160}
              {...form.field('organization')}
            />
          </div>
          <TextArea
            label="Testo della referenza"
            placeholder="Descrivi il rapporto professionale, le responsabilità osservate e i punti di forza concreti…"
            rows={7}
            maxLength={referenceLength.max}
            hint={`${text.length}/2600 · minimo 80`}
            {...form.field('text')}
          />
          <WordsField
            label="Competenze"
            placeholder="Competenze separate da virgola"
            hint="Al massimo 8, di 80 caratteri ciascuna."
            longest={80}
            most={8}
            {...form.field('skills')}
          />
        </KeptForm>
      </div>
    </Sheet>
  );
}
