/*
 * Lets a company write a practical test for one worker and send it as a proposal. The draft lives
 * in `useProofForm` under the proposal key, and `propose` sends it through `tests.mutate`. Only a
 * confirmed send closes the form and shows the toast. When an opportunity is at hand, a checkbox
 * decides whether the proposal is linked to it.
 */
import { useId } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { useProofForm } from '../workflow/useProofForm.ts';
import { blankProposal, type ProposalInput, type TestOpportunity } from './testCommands.records.ts';
import type { PracticalTests } from './usePracticalTests.ts';

const sourceNames = { need: 'la ricerca', job: 'l’annuncio', project: 'il progetto' };

interface ProposalFormProps {
  tests: PracticalTests;
  workerName: string | undefined;
  skills: readonly string[] | undefined;
  /**
   * Null or undefined leaves out the checkbox for linking.
   */
  source: TestOpportunity | null | undefined;
}

export function PracticalTestProposalForm({
  tests,
  workerName,
  skills,
  source,
}: ProposalFormProps) {
  // Ties the skill field to its own datalist, even if the form stands on the page twice. The list
  // only suggests: other names can be typed. Doubles are removed because each option uses the
  // skill as its key, and undefined `skills` give an empty list.
  const skillsId = useId();
  // `linked` keeps the id of the chosen opportunity and not a plain yes or no. A draft ticked for
  // opportunity 'a' and taken up under 'b' therefore shows an empty box. Without a source the
  // comparison is with undefined, which no string equals.
  const form = useProofForm(tests.proposalKey, { ...blankProposal, linked: '' });
  // The text may be taken up again under another opportunity, to which nobody chose to link it.
  const isLinked = form.values.linked === source?.id;

  async function propose(values: ProposalInput): Promise<void> {
    // The action and the link are set after the spread, so they win over any form value of the
    // same name.
    const isSent = await tests.mutate({ ...values, action: 'propose', link_source: isLinked });
    // Without confirmation the form stays open and keeps its text, so nothing has to be written
    // again.
    if (!isSent) return;
    form.close();
    toast.success('Prova proposta');
  }

  return (
    <Card>
      <KeptForm
        form={form}
        busy={tests.saving}
        locked={tests.isLocked}
        onSubmit={(values) => void propose(values)}
      >
        <SectionHeading level={3}>
          Proponi una prova a {workerName || 'questo lavoratore'}
        </SectionHeading>
        <Field
          required
          label="Competenza della prova"
          maxLength={120}
          list={skillsId}
          {...form.field('skill_name')}
        />
        <datalist id={skillsId}>
          {[...new Set(skills)].map((skill) => (
            <option key={skill}>{skill}</option>
          ))}
        </datalist>
        <Field required label="Titolo della prova" maxLength={180} {...form.field('title')} />
        <TextArea
          required
          label="Obiettivo della prova"
          rows={2}
          maxLength={1000}
          {...form.field('objective')}
        />
        <TextArea
          required
          label="Istruzioni della prova"
          maxLength={3000}
          {...form.field('instructions')}
        />
        <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
          <AmountField
            required
            whole
            label="Durata prevista in minuti"
            min={5}
            max={120}
            {...form.field('expected_duration_minutes')}
          />
          <Select
            label="Uso commerciale"
            aria-label="Uso commerciale della prova"
            {...form.field('commercial_use_policy')}
          >
            <option value="prohibited">Vietato</option>
            <option value="paid_use_proposed">Proposto con compenso</option>
          </Select>
        </div>
        {form.values.commercial_use_policy === 'paid_use_proposed' && (
          <AmountField
            required
            label="Compenso proposto in euro"
            end="€"
            {...form.field('commercial_use_compensation')}
          />
        )}
        {source && (
          <Check
            label={`Collega ${sourceNames[source.type]}: ${source.title}`}
            checked={isLinked}
            onCheckedChange={(checked) => form.change({ linked: checked ? source.id : '' })}
          />
        )}
        <p className="text-xs text-muted">
          La persona sceglie se accettare la prova e, separatamente, l’uso commerciale retribuito.
          Non sono previsti pagamenti automatici.
        </p>
        <Button type="submit" variant="filled" disabled={tests.isLocked}>
          Proponi prova
        </Button>
      </KeptForm>
    </Card>
  );
}
