import type { ReactNode } from 'react';
import { trimmedTexts } from '#core/data/textLength.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { useConsentSwitches, useProofForm } from '../workflow/useProofForm.ts';
import type { ProofWorkflowState } from '../workflow/useProofWorkflow.ts';
import { evidenceVisibilities, type EvidenceVisibility } from '../workflow/workflow.records.ts';
import { type EvidenceSource, isTestSource, type LinkValues } from './catalog.records.ts';
import type { EvidenceChoice } from './evidenceCommands.records.ts';

export type EvidenceWorkflow = ProofWorkflowState<unknown, EvidenceChoice>;

const visibilityLabels: Record<EvidenceVisibility, string> = {
  private: 'Privato',
  followers: 'Collegamenti',
  public: 'Pubblico',
};

interface EvidenceConsentEditorProps {
  proofs: EvidenceWorkflow;
  /** Tells this editor's notes from those of the others. */
  subject: string;
  label: string;
  read: LinkValues;
  withNotes?: boolean;
  /** What is linked. A test's own consent narrows what is chosen here. */
  source?: EvidenceSource | undefined;
  choiceOf(values: LinkValues): EvidenceChoice;
  /** Further commands, after the one that saves. */
  children?: ReactNode;
}

export function EvidenceConsentEditor(props: EvidenceConsentEditorProps) {
  const { proofs, subject, label, read, withNotes, source, choiceOf, children } = props;
  const { public_note, owner_note, visibility, use_for_matching } = read;
  const notes = useProofForm(`${proofs.key} ${subject}`, { public_note, owner_note });
  const [consent, change, restart] = useConsentSwitches(proofs.failures, {
    visibility,
    use_for_matching,
  });
  const test = source && isTestSource(source) ? source : null;
  const ceiling = test?.visibility_ceiling ?? 'public';

  async function save(): Promise<void> {
    if (!(await proofs.mutate(choiceOf({ ...consent, ...trimmedTexts(notes.values) })))) return;
    notes.close();
    restart();
  }

  return (
    <KeptForm
      form={notes}
      busy={proofs.isBusy}
      locked={proofs.isLocked}
      onSubmit={() => void save()}
    >
      <div>
        <Select
          label="Visibilità"
          aria-label={`Visibilità ${label}`}
          hint={
            ceiling !== 'public' &&
            `I consensi della prova la limitano a: ${visibilityLabels[ceiling]}.`
          }
          value={consent.visibility}
          onChange={({ target }) => change({ visibility: target.value as EvidenceVisibility })}
        >
          {evidenceVisibilities.map((value) => (
            <option key={value} value={value}>
              {visibilityLabels[value]}
            </option>
          ))}
        </Select>
        <Check
          label="Consenti l’uso nel Radar"
          aria-label={`Consenti l’uso nel Radar — ${label}`}
          hint={test?.matching_eligible === false && 'Vale solo se lo consenti anche per la prova.'}
          className="mt-2 -mb-2"
          checked={consent.use_for_matching}
          onCheckedChange={(checked) => change({ use_for_matching: checked })}
        />
      </div>
      {withNotes && (
        <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
          <Field
            label="Nota pubblica"
            aria-label={`Nota pubblica ${label}`}
            maxLength={400}
            {...notes.field('public_note')}
          />
          <Field
            label="Nota privata"
            aria-label={`Nota privata ${label}`}
            maxLength={1000}
            {...notes.field('owner_note')}
          />
        </div>
      )}
      <div className="flex flex-col gap-1 sm:flex-row">
        <Button type="submit" final disabled={proofs.isLocked}>
          Salva {label}
        </Button>
        {children}
      </div>
    </KeptForm>
  );
}
