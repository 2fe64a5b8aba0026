import { formatDate } from '#core/display/format.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { PeopleIcon, PrivateIcon, SaveIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  pipelineReason,
  pipelineReasonLabels,
  pipelineStageLabels,
  type TalentPipelineNote,
  type TalentPipelinePage,
} from './pipeline.records.ts';
import { PipelineNoteForm, PipelineStageForm } from './PipelineForms.tsx';
import type { TalentPipeline } from './useTalentPipeline.ts';

interface SavedTalentProps {
  data: TalentPipelinePage;
  pipeline: TalentPipeline;
}

export function SavedTalent({ data, pipeline }: SavedTalentProps) {
  const [item] = data.items;
  const name = data.worker?.full_name;
  const mayChange = data.canManage && !pipeline.pendingIntent;
  return (
    <>
      <div className="flex items-center gap-3">
        <AvatarImage identity={data.worker} name={name} label="" size={48} />
        <SectionHeading
          level={3}
          text={
            item
              ? `Fase attuale: ${pipelineStageLabels[item.stage]}`
              : 'Il talento non è ancora salvato in questo percorso.'
          }
        >
          {name}
        </SectionHeading>
      </div>
      {!item && mayChange && (
        <Button
          variant="filled"
          icon={SaveIcon}
          busy={pipeline.saving}
          onClick={() => pipeline.mutate({ action: 'save' })}
        >
          Salva talento
        </Button>
      )}
      {item && pipelineReason(item.decision_reason_code) && (
        <Note
          title={`Decisione umana: ${pipelineReasonLabels[item.decision_reason_code]}`}
          className="wrap-break-word whitespace-pre-line"
        >
          {item.decision_internal_note}
        </Note>
      )}
      {item && mayChange && (
        <>
          <PipelineStageForm current={item.stage} pipeline={pipeline} />
          <PipelineNoteForm pipeline={pipeline} />
        </>
      )}
      {item && (
        <section aria-label="Note del talento" className="flex flex-col gap-2">
          <SectionHeading level={3}>Note interne visibili</SectionHeading>
          {data.notes.length === 0 && <p className="text-muted">Nessuna nota visibile.</p>}
          {data.notes.map((note) => (
            <TalentNote key={note.id} {...note} />
          ))}
          {data.notesMore && (
            <p className="text-xs text-muted">Sono mostrate le 100 note visibili più recenti.</p>
          )}
        </section>
      )}
    </>
  );
}

function TalentNote({ note, visibility, mine, created_date }: TalentPipelineNote) {
  const Icon = visibility === 'private' ? PrivateIcon : PeopleIcon;
  return (
    <article className="rounded-md bg-sunken p-3">
      <p className="mb-1 flex items-center gap-1.5 text-xs text-muted">
        <Icon className="size-4 shrink-0" />
        <span className="grow font-semibold">
          {visibility === 'private' ? 'Solo io' : 'Team aziendale'}
          {mine && ' · Scritta da te'}
        </span>
        {formatDate(created_date)}
      </p>
      <p className="wrap-break-word whitespace-pre-line">{note}</p>
    </article>
  );
}
