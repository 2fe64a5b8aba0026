/*
 * Edits one set of consents: who may see it, whether the Radar may use it and, where asked for,
 * two notes. The values come in through `read` and go out as the choice that `choiceOf` builds for
 * the workflow's `mutate`. Unsaved values sit in two places: the switches take every change, while
 * the form holds one only as long as a note differs from what was read. What is on screen comes
 * from the form while it has such a note, and from the switches otherwise. Both are reset here
 * only after a save that succeeds.
 */
import { type ReactNode, useState } from 'react';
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

/**
 * The data is `unknown`, so an editor can send choices through the workflow but has to be given
 * what it shows by its parent.
 */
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
  // Picked member by member because `read` may be a whole stored link. Its id, status and other
  // members would otherwise travel through `values` into the choice that is sent.
  const saved: LinkValues = { public_note, owner_note, visibility, use_for_matching };
  const form = useProofForm(`${proofs.key} ${subject}`, saved);
  const [unnoted, choose, restart] = useConsentSwitches(proofs.failures, saved);
  // Compared exactly as typed: a note that gained only a trailing space already counts as changed.
  const isNoted = (one: LinkValues) =>
    one.public_note !== public_note || one.owner_note !== owner_note;
  // A note comes back with the choice it was written for, or one for a private proof could be published.
  const values = isNoted(form.values) ? form.values : unnoted;
  // Until the form is closed: what the backend has narrowed would look like somebody else's change.
  const [isSaving, setSaving] = useState(false);
  const test = source && isTestSource(source) ? source : null;
  // Falls back to `public` for anything but a test, which leaves the hint out. With a ceiling of
  // `followers` the hint names "Collegamenti", yet every visibility stays on offer: the ceiling is
  // explained here, not enforced.
  const ceiling = test?.visibility_ceiling ?? 'public';

  // Works on the values shown, so that a patch of one member keeps the others. Typing "a" into an
  // empty note opens the form with all four values; deleting it again makes the notes equal to the
  // saved ones, closes the form and leaves the switches to supply the same visibility and matching
  // choice.
  function change(patch: Partial<LinkValues>): void {
    const next = { ...values, ...patch };
    choose(next);
    if (isNoted(next)) form.change(next);
    else form.close();
  }

  // `onChange` has to come after the spread, so that typing passes through `change` and reaches
  // the switches as well as the form.
  const note = (name: 'public_note' | 'owner_note') => ({
    ...form.field(name),
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  });

  // Texts are trimmed only on the way out, so spaces can be typed freely. A falsy result skips the
  // closing and the restart.
  async function save(): Promise<void> {
    setSaving(true);
    if (await proofs.mutate(choiceOf(trimmedTexts(values)))) {
      form.close();
      restart();
    }
    setSaving(false);
  }

  return (
    <KeptForm
      form={form}
      busy={proofs.isBusy || isSaving}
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
          value={values.visibility}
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
          checked={values.use_for_matching}
          onCheckedChange={(checked) => change({ use_for_matching: checked })}
        />
      </div>
      {withNotes && (
        <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
          <Field
            label="Nota pubblica"
            aria-label={`Nota pubblica ${label}`}
            maxLength={400}
            {...note('public_note')}
          />
          <Field
            label="Nota privata"
            aria-label={`Nota privata ${label}`}
            maxLength={1000}
            {...note('owner_note')}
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
