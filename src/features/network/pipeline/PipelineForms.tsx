import { trimmedTexts } from '#core/data/textLength.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  isDecisionStage,
  maxNoteLength,
  pipelineReasonLabels,
  type PipelineStage,
  pipelineStageLabels,
  type TalentPipelineNote,
} from './pipeline.records.ts';
import type { TalentPipeline } from './useTalentPipeline.ts';

const optionsOf = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));

const undecided = { decision_reason_code: '', human_review_confirmed: false };

interface FormProps {
  pipeline: TalentPipeline;
}

export function PipelineStageForm({ current, pipeline }: FormProps & { current: PipelineStage }) {
  const base = { stage: current, decision_internal_note: '', ...undecided };
  const form = useKeptForm(pipeline.formKey('stage'), base);
  const { stage, decision_reason_code, human_review_confirmed } = form.values;
  const isDecision = isDecisionStage(stage) && stage !== current;
  const isComplete = !isDecision || (human_review_confirmed && decision_reason_code !== '');
  return (
    <Card>
      <KeptForm
        form={form}
        aria-label="Fase della selezione"
        busy={pipeline.saving}
        onSubmit={(values) => pipeline.mutate({ action: 'stage', ...trimmedTexts(values) })}
      >
        <SectionHeading level={3}>Fase della selezione</SectionHeading>
        <Select
          label="Nuova fase"
          hint="Le fasi sono annotazioni interne. Scegliere “Contattato” non invia messaggi; “Assunto” non crea accordi."
          value={stage}
          onChange={({ target }) =>
            form.change({ stage: target.value as PipelineStage, ...undecided })
          }
        >
          {optionsOf(pipelineStageLabels)}
        </Select>
        {isDecision && (
          <>
            <Select label="Motivazione" {...form.field('decision_reason_code')}>
              {optionsOf({ '': 'Scegli una motivazione', ...pipelineReasonLabels })}
            </Select>
            <TextArea
              label="Nota sulla decisione"
              maxLength={maxNoteLength}
              {...form.field('decision_internal_note')}
            />
            <Check
              label="Confermo di avere svolto una revisione umana"
              hint="Motivazione e nota della decisione sono visibili al team autorizzato, mai al lavoratore."
              {...form.check('human_review_confirmed')}
            />
          </>
        )}
        <Button type="submit" disabled={stage === current || !isComplete}>
          Conferma fase
        </Button>
      </KeptForm>
    </Card>
  );
}

const emptyNote: Pick<TalentPipelineNote, 'note' | 'visibility'> = {
  note: '',
  visibility: 'private',
};

export function PipelineNoteForm({ pipeline }: FormProps) {
  const form = useKeptForm(pipeline.formKey('note'), emptyNote);
  return (
    <Card>
      <KeptForm
        form={form}
        aria-label="Aggiungi una nota"
        busy={pipeline.saving}
        onSubmit={(values) => pipeline.mutate({ action: 'note', ...trimmedTexts(values) })}
      >
        <SectionHeading level={3}>Aggiungi una nota</SectionHeading>
        <TextArea label="Testo della nota" maxLength={maxNoteLength} {...form.field('note')} />
        <Select
          label="Visibilità della nota"
          hint="Le note non vengono condivise con il lavoratore. “Solo io” resta invisibile anche agli altri amministratori dell’azienda."
          {...form.field('visibility')}
        >
          {optionsOf({ private: 'Solo io', team: 'Team aziendale autorizzato' })}
        </Select>
        <Button type="submit" disabled={form.values.note.trim() === ''}>
          Salva nota
        </Button>
      </KeptForm>
    </Card>
  );
}
